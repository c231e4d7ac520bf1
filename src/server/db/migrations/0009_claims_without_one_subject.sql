-- A reimbursement of several lines had the subject of its first. It now has one only where all lines agree.
UPDATE bills SET subject_id = NULL, sub_subject_id = NULL
WHERE flow_type = 55 AND part = 'sum'
  AND (SELECT count(DISTINCT line.subject_id) FROM bills AS line WHERE line.head_id = bills.id) > 1;

UPDATE bills SET sub_subject_id = NULL
WHERE flow_type = 55 AND part = 'sum'
  AND (SELECT count(DISTINCT coalesce(line.sub_subject_id, 0)) FROM bills AS line WHERE line.head_id = bills.id) > 1;
