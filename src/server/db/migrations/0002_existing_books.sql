-- What a new book starts with, for the books that exist already.

-- Their first warehouse. Its id comes from the one sequence.
INSERT INTO warehouses (id, book_id, name)
SELECT (SELECT last FROM id_sequence) + row_number() OVER (ORDER BY id), id, '默认仓库' FROM books;
UPDATE id_sequence SET last = last + (SELECT count(*) FROM books);

-- A role that sees only some of the income or the receivables sees as little of the sales; purchases likewise.
UPDATE roles
SET data_rights = json_set(data_rights, '$.sales', json(coalesce(data_rights -> 'income', data_rights -> 'receivable')))
WHERE coalesce(data_rights -> 'income', data_rights -> 'receivable') IS NOT NULL;
UPDATE roles
SET data_rights = json_set(data_rights, '$.purchase', json(coalesce(data_rights -> 'expenditure', data_rights -> 'payable')))
WHERE coalesce(data_rights -> 'expenditure', data_rights -> 'payable') IS NOT NULL;

-- Sign-ins count as used today.
UPDATE sign_in_keys SET used_at = unixepoch() * 1000;

-- A password or a key that opens every company can only have come from proof of the number.
UPDATE users SET is_proved = 1
WHERE (password_hash IS NOT NULL AND password_confined_to IS NULL)
  OR id IN (SELECT user_id FROM sign_in_keys WHERE confined_to IS NULL);

-- The demo's three people, where all of them are still there.
UPDATE users SET is_demo = 1
WHERE phone IN ('13800000001', '13800000002', '13800000003')
  AND (SELECT count(*) FROM users WHERE phone IN ('13800000001', '13800000002', '13800000003')) = 3;
