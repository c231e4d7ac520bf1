-- What a new book starts with, for the books that exist already.

-- Their first warehouse. Its id comes from the one sequence.
INSERT INTO warehouses (id, book_id, name)
SELECT (SELECT last FROM id_sequence) + row_number() OVER (ORDER BY id), id, '默认仓库' FROM books;
UPDATE id_sequence SET last = last + (SELECT count(*) FROM books);
