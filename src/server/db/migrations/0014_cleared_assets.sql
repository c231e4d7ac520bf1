-- Clearing the assets of a book left the bills of their disposals tied to them, and so never to be restored. Like today's
-- clearing, this makes ordinary bills of them. An asset that was deleted by itself has a log entry, and had been withdrawn
-- from its sale before.
UPDATE bills SET relation_id = NULL
WHERE flow_type IN (1, 12) AND relation_type = 14
  AND relation_id NOT IN (SELECT id FROM assets)
  AND relation_id NOT IN (SELECT record_id FROM log_entries WHERE operation = '删除' AND record_id IS NOT NULL);--> statement-breakpoint
UPDATE bills SET relation_type = NULL
WHERE flow_type IN (1, 12) AND relation_type = 14 AND relation_id IS NULL AND head_id IS NULL
  AND NOT EXISTS (SELECT 1 FROM bills AS member WHERE member.head_id = bills.id);
