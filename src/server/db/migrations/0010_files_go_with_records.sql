CREATE TABLE `shown_uploads` (
	`book_id` integer,
	`owner_id` integer NOT NULL,
	`stored_name` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`stored_name`) REFERENCES `uploads`(`stored_name`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `shown_uploads_owner` ON `shown_uploads` (`book_id`,`owner_id`);--> statement-breakpoint
CREATE INDEX `shown_uploads_upload` ON `shown_uploads` (`stored_name`);--> statement-breakpoint
DROP INDEX `uploads_company`;--> statement-breakpoint
CREATE INDEX `uploads_company` ON `uploads` (`company_id`,`size`);--> statement-breakpoint
CREATE INDEX `employees_picture` ON `employees` (`payment_image_path`) WHERE "employees"."payment_image_path" <> '';--> statement-breakpoint
CREATE INDEX `products_picture` ON `products` (`picture`) WHERE "products"."picture" <> '';--> statement-breakpoint
CREATE INDEX `custom_products_picture` ON `custom_products` (`picture`) WHERE "custom_products"."picture" <> '';--> statement-breakpoint
CREATE INDEX `custom_order_pictures_upload` ON `custom_order_pictures` (`stored_name`) WHERE "custom_order_pictures"."stored_name" <> '';--> statement-breakpoint
-- What contracts, descriptions and feedback show already.
INSERT INTO shown_uploads
SELECT orders.book_id, orders.id, stored_name
FROM orders JOIN books ON books.id = orders.book_id JOIN uploads USING (company_id)
WHERE instr(contract, '/files/') AND instr(contract, stored_name);--> statement-breakpoint
INSERT INTO shown_uploads
SELECT products.book_id, products.id, stored_name
FROM products JOIN books ON books.id = products.book_id JOIN uploads USING (company_id)
WHERE instr(description, '/files/') AND instr(description, stored_name);--> statement-breakpoint
INSERT INTO shown_uploads
SELECT NULL, feedback.id, stored_name
FROM feedback JOIN uploads USING (company_id)
WHERE pictures <> '[]' AND instr(pictures, stored_name);--> statement-breakpoint
INSERT INTO shown_uploads
SELECT NULL, feedback.id, stored_name
FROM feedback_replies AS replies JOIN feedback ON feedback.id = feedback_id JOIN uploads USING (company_id)
WHERE replies.pictures <> '[]' AND instr(replies.pictures, stored_name);
