CREATE TABLE `turnovers` (
	`book_id` integer NOT NULL,
	`warehouse_id` integer PRIMARY KEY NOT NULL,
	`count` integer NOT NULL,
	`received` text DEFAULT '0' NOT NULL,
	`issued` text DEFAULT '0' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `turnovers_book` ON `turnovers` (`book_id`);--> statement-breakpoint
DROP INDEX `bills_due`;--> statement-breakpoint
CREATE INDEX `bills_due` ON `bills` (`book_id`,`flow_type`,`due_date`,`balance`,`deleted_at`,`part`,`effect`,`creator_id`,`handler_id`,`head_id`) WHERE "bills"."balance" <> 0;--> statement-breakpoint
CREATE INDEX `serials_entry` ON `serials` (`book_id`,"created_at" desc);--> statement-breakpoint
CREATE INDEX `audit_cases_kind` ON `audit_cases` (`book_id`,`kind`);--> statement-breakpoint
-- Units and fractions are added up apart and joined as text, so that no sum overflows.
INSERT INTO `turnovers` (`book_id`, `warehouse_id`, `count`, `received`, `issued`)
SELECT `book_id`, `warehouse_id`, count(*),
	printf('%d%08d', sum(`came` / 100000000) + sum(`came` % 100000000) / 100000000, sum(`came` % 100000000) % 100000000),
	printf('%d%08d', sum(`went` / 100000000) + sum(`went` % 100000000) / 100000000, sum(`went` % 100000000) % 100000000)
FROM (SELECT `book_id`, `warehouse_id`, max(0, 0 + `quantity`) AS `came`, max(0, 0 - `quantity`) AS `went` FROM `movements`)
GROUP BY `warehouse_id`;
