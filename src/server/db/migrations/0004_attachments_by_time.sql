DROP INDEX `attachments_book`;--> statement-breakpoint
CREATE INDEX `attachments_entry` ON `attachments` (`book_id`,`created_at`,`id`,`owner_kind`,`owner_id`);