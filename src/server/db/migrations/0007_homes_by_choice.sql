-- An account's home was the company that had enrolled it first. It is now the one that its user chose or founded.
UPDATE users SET home_company_id = coalesce(
  (SELECT company_id FROM books WHERE id = default_book_id),
  (SELECT id FROM companies WHERE owner_id = users.id)
);
