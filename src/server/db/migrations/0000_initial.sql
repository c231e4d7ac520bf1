CREATE TABLE `books` (
	`id` integer PRIMARY KEY NOT NULL,
	`company_id` integer NOT NULL,
	`name` text NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`settings` text DEFAULT '{}' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`company_id`) REFERENCES `companies`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `books_company` ON `books` (`company_id`);--> statement-breakpoint
CREATE TABLE `companies` (
	`id` integer PRIMARY KEY NOT NULL,
	`owner_id` integer NOT NULL,
	`name` text NOT NULL,
	`address` text DEFAULT '' NOT NULL,
	`link_man` text DEFAULT '' NOT NULL,
	`tel` text DEFAULT '' NOT NULL,
	`email` text DEFAULT '' NOT NULL,
	`invoice_title` text DEFAULT '' NOT NULL,
	`duty_paragraph` text DEFAULT '' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`owner_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE TABLE `employees` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`user_id` integer,
	`role_id` integer,
	`department_id` integer,
	`name` text NOT NULL,
	`mobile` text NOT NULL,
	`is_super_manager` integer DEFAULT false NOT NULL,
	`has_left` integer DEFAULT false NOT NULL,
	`allows_login` integer DEFAULT false NOT NULL,
	`allows_mini_program` integer DEFAULT false NOT NULL,
	`has_entered` integer DEFAULT false NOT NULL,
	`job_number` text DEFAULT '' NOT NULL,
	`sex` text DEFAULT '男' NOT NULL,
	`birthday` text DEFAULT '' NOT NULL,
	`is_lunar_birthday` integer DEFAULT false NOT NULL,
	`address` text DEFAULT '' NOT NULL,
	`education` text DEFAULT '' NOT NULL,
	`id_code` text DEFAULT '' NOT NULL,
	`entry_date` text DEFAULT '' NOT NULL,
	`urgent_contact` text DEFAULT '' NOT NULL,
	`urgent_mobile` text DEFAULT '' NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`bank` text DEFAULT '' NOT NULL,
	`bank_account` text DEFAULT '' NOT NULL,
	`payment_image_path` text DEFAULT '' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`role_id`) REFERENCES `roles`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `employees_book` ON `employees` (`book_id`);--> statement-breakpoint
CREATE UNIQUE INDEX `employees_user_book` ON `employees` (`user_id`,`book_id`);--> statement-breakpoint
CREATE TABLE `responsibilities` (
	`book_id` integer NOT NULL,
	`employee_id` integer NOT NULL,
	`kind` text NOT NULL,
	`target_id` integer NOT NULL,
	PRIMARY KEY(`employee_id`, `kind`, `target_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `roles` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`is_system` integer DEFAULT false NOT NULL,
	`grants` text DEFAULT '{}' NOT NULL,
	`data_rights` text DEFAULT '{}' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `roles_book` ON `roles` (`book_id`);--> statement-breakpoint
CREATE TABLE `sign_in_keys` (
	`key_hash` text PRIMARY KEY NOT NULL,
	`user_id` integer NOT NULL,
	`confined_to` integer,
	`created_at` text NOT NULL,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `sign_in_keys_user` ON `sign_in_keys` (`user_id`);--> statement-breakpoint
CREATE TABLE `users` (
	`id` integer PRIMARY KEY NOT NULL,
	`phone` text NOT NULL,
	`password_hash` text,
	`password_confined_to` integer,
	`command_password_hash` text,
	`uses_command_password` integer DEFAULT false NOT NULL,
	`uses_fingerprint` integer DEFAULT false NOT NULL,
	`home_company_id` integer,
	`default_book_id` integer,
	`cancelled_at` text,
	`created_at` text NOT NULL,
	FOREIGN KEY (`home_company_id`) REFERENCES `companies`(`id`) ON UPDATE no action ON DELETE set null,
	FOREIGN KEY (`default_book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE set null
);
--> statement-breakpoint
CREATE UNIQUE INDEX `users_phone_unique` ON `users` (`phone`);--> statement-breakpoint
CREATE TABLE `bill_counts` (
	`book_id` integer NOT NULL,
	`flow_type` integer NOT NULL,
	`count` integer NOT NULL,
	PRIMARY KEY(`book_id`, `flow_type`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `bills` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`flow_type` integer NOT NULL,
	`head_id` integer,
	`part` text NOT NULL,
	`voucher_no` text NOT NULL,
	`date` text NOT NULL,
	`amount` integer NOT NULL,
	`fee` integer DEFAULT 0 NOT NULL,
	`fee_rule_id` integer,
	`interest` integer DEFAULT 0 NOT NULL,
	`bad_amount` integer DEFAULT 0 NOT NULL,
	`account_id` integer,
	`movement` integer DEFAULT 0 NOT NULL,
	`currency_id` integer,
	`rate` integer DEFAULT 1000000 NOT NULL,
	`category` integer,
	`subject_id` integer,
	`sub_subject_id` integer,
	`counterparty_id` integer,
	`project_id` integer,
	`department_id` integer,
	`handler_id` integer,
	`employee_id` integer,
	`shareholder_id` integer,
	`relation_type` integer,
	`relation_id` integer,
	`is_on_account` integer DEFAULT false NOT NULL,
	`needs_invoice` integer DEFAULT false NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`item_kind` integer,
	`due_date` text,
	`balance` integer DEFAULT 0 NOT NULL,
	`held` integer DEFAULT 0 NOT NULL,
	`written_off` integer DEFAULT 0 NOT NULL,
	`status` integer NOT NULL,
	`effect` text NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted_at` text,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`head_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`fee_rule_id`) REFERENCES `fee_rules`(`id`) ON UPDATE no action ON DELETE set null,
	FOREIGN KEY (`account_id`) REFERENCES `accounts`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`sub_subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`counterparty_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`project_id`) REFERENCES `projects`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`department_id`) REFERENCES `departments`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`handler_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`shareholder_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `bills_kind_date` ON `bills` (`book_id`,`flow_type`,`date`,`id`,`deleted_at`,`part`,`effect`,`amount`,`fee`,`movement`,`currency_id`,`rate`,`item_kind`,`balance`,`written_off`,`creator_id`,`handler_id`,`status`,`category`,`head_id`);--> statement-breakpoint
CREATE INDEX `bills_date` ON `bills` (`book_id`,`date`,`id`,`flow_type`,`deleted_at`,`part`,`effect`,`amount`,`fee`,`movement`,`currency_id`,`rate`,`item_kind`,`balance`,`written_off`,`creator_id`,`handler_id`,`relation_type`);--> statement-breakpoint
CREATE INDEX `bills_kind_entry` ON `bills` (`book_id`,`flow_type`,`id`);--> statement-breakpoint
CREATE INDEX `bills_kind_amount` ON `bills` (`book_id`,`flow_type`,`amount`);--> statement-breakpoint
CREATE INDEX `bills_items` ON `bills` (`book_id`,`item_kind`,`counterparty_id`,`effect`,`part`,`balance`,`held`,`amount`,`written_off`,`rate`) WHERE "bills"."item_kind" is not null;--> statement-breakpoint
CREATE INDEX `bills_project_items` ON `bills` (`book_id`,`item_kind`,`project_id`,`effect`,`part`,`counterparty_id`,`balance`,`rate`) WHERE "bills"."item_kind" is not null and "bills"."project_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_entry` ON `bills` (`book_id`,`id`);--> statement-breakpoint
CREATE INDEX `bills_amount` ON `bills` (`book_id`,`amount`);--> statement-breakpoint
CREATE INDEX `bills_linked` ON `bills` (`book_id`,`flow_type`,`relation_type`) WHERE "bills"."relation_type" is not null;--> statement-breakpoint
CREATE INDEX `bills_due` ON `bills` (`book_id`,`flow_type`,`due_date`) WHERE "bills"."balance" <> 0;--> statement-breakpoint
CREATE INDEX `bills_fees` ON `bills` (`book_id`,`date`) WHERE "bills"."fee" <> 0;--> statement-breakpoint
CREATE INDEX `bills_deleted` ON `bills` (`book_id`,`deleted_at`) WHERE "bills"."deleted_at" is not null;--> statement-breakpoint
CREATE INDEX `bills_account` ON `bills` (`account_id`,`book_id`,`date`) WHERE "bills"."account_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_counterparty` ON `bills` (`counterparty_id`,`book_id`,`date`) WHERE "bills"."counterparty_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_project` ON `bills` (`project_id`,`book_id`,`date`) WHERE "bills"."project_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_employee` ON `bills` (`employee_id`) WHERE "bills"."employee_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_head` ON `bills` (`head_id`) WHERE "bills"."head_id" is not null;--> statement-breakpoint
CREATE INDEX `bills_relation` ON `bills` (`relation_id`) WHERE "bills"."relation_id" is not null;--> statement-breakpoint
CREATE TABLE `postings` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`account_id` integer NOT NULL,
	`bill_id` integer NOT NULL,
	`flow_type` integer NOT NULL,
	`category` integer,
	`change_type` integer NOT NULL,
	`amount` integer NOT NULL,
	`balance` integer NOT NULL,
	`total_balance` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`account_id`) REFERENCES `accounts`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `postings_book` ON `postings` (`book_id`);--> statement-breakpoint
CREATE INDEX `postings_account` ON `postings` (`account_id`);--> statement-breakpoint
CREATE TABLE `accounts` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`currency_id` integer DEFAULT 1 NOT NULL,
	`fee_rule_id` integer,
	`account_type` integer DEFAULT 1 NOT NULL,
	`is_hidden` integer DEFAULT false NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`bank` text DEFAULT '' NOT NULL,
	`holder_name` text DEFAULT '' NOT NULL,
	`account_number` text DEFAULT '' NOT NULL,
	`balance` integer DEFAULT 0 NOT NULL,
	`initial_balance` integer DEFAULT 0 NOT NULL,
	`inflow` integer DEFAULT 0 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`fee_rule_id`) REFERENCES `fee_rules`(`id`) ON UPDATE no action ON DELETE set null
);
--> statement-breakpoint
CREATE INDEX `accounts_book` ON `accounts` (`book_id`);--> statement-breakpoint
CREATE TABLE `categories` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`kind` text NOT NULL,
	`parent_id` integer,
	`name` text NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`is_system` integer DEFAULT false NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`parent_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `categories_book_kind` ON `categories` (`book_id`,`kind`);--> statement-breakpoint
CREATE INDEX `categories_parent` ON `categories` (`parent_id`);--> statement-breakpoint
CREATE TABLE `counterparties` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`label_id` integer NOT NULL,
	`group_id` integer,
	`contact` text DEFAULT '' NOT NULL,
	`mobile` text DEFAULT '' NOT NULL,
	`email` text DEFAULT '' NOT NULL,
	`price_type` integer DEFAULT 0 NOT NULL,
	`is_hidden` integer DEFAULT false NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`receivable_period` text NOT NULL,
	`payable_period` text NOT NULL,
	`receivable_warning` integer,
	`payable_warning` integer,
	`invoice_title` text DEFAULT '' NOT NULL,
	`tax_number` text DEFAULT '' NOT NULL,
	`address` text DEFAULT '' NOT NULL,
	`bank` text DEFAULT '' NOT NULL,
	`bank_account` text DEFAULT '' NOT NULL,
	`delivery_addresses` text DEFAULT '[]' NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`label_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`group_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `counterparties_book` ON `counterparties` (`book_id`,`sort`);--> statement-breakpoint
CREATE TABLE `currencies` (
	`id` integer NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`short_name` text NOT NULL,
	`symbol` text NOT NULL,
	`exchange_rate` text NOT NULL,
	PRIMARY KEY(`book_id`, `id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `departments` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `departments_book` ON `departments` (`book_id`);--> statement-breakpoint
CREATE TABLE `fee_rules` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`rate` text NOT NULL,
	`is_advanced` integer DEFAULT false NOT NULL,
	`fixed_amount` integer DEFAULT 0 NOT NULL,
	`max_amount` integer DEFAULT 0 NOT NULL,
	`min_amount` integer DEFAULT 0 NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `fee_rules_book` ON `fee_rules` (`book_id`);--> statement-breakpoint
CREATE TABLE `projects` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`begin_date` text,
	`end_date` text,
	`is_finished` integer DEFAULT false NOT NULL,
	`is_enabled` integer DEFAULT true NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`budget` integer DEFAULT 0 NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `projects_book` ON `projects` (`book_id`,`sort`);--> statement-breakpoint
CREATE TABLE `allocations` (
	`book_id` integer NOT NULL,
	`bill_id` integer NOT NULL,
	`item_id` integer NOT NULL,
	`amount` integer NOT NULL,
	PRIMARY KEY(`bill_id`, `item_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`item_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `allocations_item` ON `allocations` (`item_id`);--> statement-breakpoint
CREATE TABLE `item_changes` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`item_kind` integer NOT NULL,
	`counterparty_id` integer,
	`bill_id` integer NOT NULL,
	`flow_type` integer NOT NULL,
	`change_type` integer NOT NULL,
	`amount` integer NOT NULL,
	`balance` integer NOT NULL,
	`total_balance` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`counterparty_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE set null
);
--> statement-breakpoint
CREATE INDEX `item_changes_kind` ON `item_changes` (`book_id`,`item_kind`);--> statement-breakpoint
CREATE INDEX `item_changes_counterparty` ON `item_changes` (`counterparty_id`,`item_kind`);--> statement-breakpoint
CREATE TABLE `id_sequence` (
	`id` integer PRIMARY KEY NOT NULL,
	`last` integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE `kept_replies` (
	`fingerprint` text PRIMARY KEY NOT NULL,
	`reply` text NOT NULL,
	`expires_at` integer NOT NULL
);
--> statement-breakpoint
CREATE INDEX `kept_replies_expiry` ON `kept_replies` (`expires_at`);--> statement-breakpoint
CREATE TABLE `attachments` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`owner_kind` integer NOT NULL,
	`owner_id` integer NOT NULL,
	`position` integer NOT NULL,
	`name` text NOT NULL,
	`stored_name` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`stored_name`) REFERENCES `uploads`(`stored_name`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `attachments_owner` ON `attachments` (`book_id`,`owner_id`);--> statement-breakpoint
CREATE INDEX `attachments_book` ON `attachments` (`book_id`);--> statement-breakpoint
CREATE INDEX `attachments_upload` ON `attachments` (`stored_name`);--> statement-breakpoint
CREATE TABLE `uploads` (
	`stored_name` text PRIMARY KEY NOT NULL,
	`company_id` integer NOT NULL,
	`size` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`company_id`) REFERENCES `companies`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `uploads_company` ON `uploads` (`company_id`);--> statement-breakpoint
CREATE TABLE `audit_cases` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`kind` integer NOT NULL,
	`round` integer NOT NULL,
	`plan` text,
	`date` text NOT NULL,
	`amount` integer NOT NULL,
	`subject_name` text NOT NULL,
	`remark` text NOT NULL,
	`counterparty_id` integer,
	`project_id` integer,
	`department_id` integer,
	`handler_id` integer,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `audit_cases_book` ON `audit_cases` (`book_id`);--> statement-breakpoint
CREATE TABLE `audit_decisions` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`case_id` integer NOT NULL,
	`round` integer NOT NULL,
	`user_id` integer NOT NULL,
	`user_name` text NOT NULL,
	`represented_ids` text DEFAULT '[]' NOT NULL,
	`verdict` integer NOT NULL,
	`remark` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`case_id`) REFERENCES `audit_cases`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `audit_decisions_case` ON `audit_decisions` (`case_id`,`book_id`);--> statement-breakpoint
CREATE INDEX `audit_decisions_user` ON `audit_decisions` (`book_id`,`user_id`);--> statement-breakpoint
CREATE TABLE `audit_flows` (
	`book_id` integer NOT NULL,
	`kind` integer NOT NULL,
	`flow` text NOT NULL,
	PRIMARY KEY(`book_id`, `kind`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `audit_groups` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`member_ids` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `audit_groups_book` ON `audit_groups` (`book_id`);--> statement-breakpoint
CREATE TABLE `audit_tasks` (
	`book_id` integer NOT NULL,
	`case_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`is_open` integer NOT NULL,
	PRIMARY KEY(`case_id`, `user_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`case_id`) REFERENCES `audit_cases`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `audit_tasks_user` ON `audit_tasks` (`book_id`,`user_id`,`is_open`,`case_id`);--> statement-breakpoint
CREATE TABLE `bill_origins` (
	`bill_id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`original_id` integer NOT NULL,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE UNIQUE INDEX `bill_origins_original` ON `bill_origins` (`book_id`,`original_id`);--> statement-breakpoint
CREATE TABLE `custom_field_values` (
	`book_id` integer NOT NULL,
	`record_id` integer NOT NULL,
	`channel` integer NOT NULL,
	`field_id` integer NOT NULL,
	`value` text NOT NULL,
	PRIMARY KEY(`record_id`, `field_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`field_id`) REFERENCES `custom_fields`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `custom_field_values_value` ON `custom_field_values` (`field_id`,`value`);--> statement-breakpoint
CREATE TABLE `custom_fields` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`title` text NOT NULL,
	`control_type` text NOT NULL,
	`options` text NOT NULL,
	`channels` text NOT NULL,
	`is_required` integer NOT NULL,
	`is_shown_in_lists` integer NOT NULL,
	`is_numeric` integer NOT NULL,
	`is_unique` integer NOT NULL,
	`sort` integer NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `custom_fields_book` ON `custom_fields` (`book_id`);--> statement-breakpoint
CREATE TABLE `log_entries` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`record_id` integer,
	`user_name` text NOT NULL,
	`channel` text NOT NULL,
	`operation` text NOT NULL,
	`detail` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `log_entries_book` ON `log_entries` (`book_id`);--> statement-breakpoint
CREATE INDEX `log_entries_record` ON `log_entries` (`book_id`,`record_id`);--> statement-breakpoint
CREATE TABLE `notices` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`title` text NOT NULL,
	`text` text NOT NULL,
	`is_read` integer DEFAULT false NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `notices_reader` ON `notices` (`book_id`,`user_id`,`is_read`);--> statement-breakpoint
CREATE TABLE `number_counters` (
	`book_id` integer NOT NULL,
	`series` text NOT NULL,
	`prefix` text NOT NULL,
	`last` integer NOT NULL,
	PRIMARY KEY(`book_id`, `series`, `prefix`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `seals` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`before_date` text,
	`project_id` integer,
	`remark` text NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`project_id`) REFERENCES `projects`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `seals_book` ON `seals` (`book_id`);--> statement-breakpoint
CREATE TABLE `goods_shares` (
	`book_id` integer NOT NULL,
	`receiver_id` integer NOT NULL,
	`is_default` integer DEFAULT false NOT NULL,
	PRIMARY KEY(`book_id`, `receiver_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`receiver_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `user_defaults` (
	`book_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`saved` text NOT NULL,
	PRIMARY KEY(`book_id`, `user_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `sms_codes` (
	`id` integer PRIMARY KEY NOT NULL,
	`phone` text NOT NULL,
	`purpose` integer NOT NULL,
	`seal` text NOT NULL,
	`state` text NOT NULL,
	`address` text NOT NULL,
	`sent_at` integer NOT NULL
);
--> statement-breakpoint
CREATE INDEX `sms_codes_phone` ON `sms_codes` (`phone`);--> statement-breakpoint
CREATE TABLE `bill_goods_lines` (
	`book_id` integer NOT NULL,
	`bill_id` integer NOT NULL,
	`position` integer NOT NULL,
	`name` text NOT NULL,
	`unit` text NOT NULL,
	`quantity` text NOT NULL,
	`price` integer NOT NULL,
	`remark` text NOT NULL,
	PRIMARY KEY(`bill_id`, `position`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `feedback` (
	`id` integer PRIMARY KEY NOT NULL,
	`company_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`category` text NOT NULL,
	`contact` text NOT NULL,
	`is_resolved` integer DEFAULT false NOT NULL,
	`content` text NOT NULL,
	`pictures` text DEFAULT '[]' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`company_id`) REFERENCES `companies`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `feedback_user` ON `feedback` (`user_id`,`company_id`);--> statement-breakpoint
CREATE TABLE `feedback_replies` (
	`id` integer PRIMARY KEY NOT NULL,
	`feedback_id` integer NOT NULL,
	`is_from_staff` integer DEFAULT true NOT NULL,
	`is_read` integer DEFAULT false NOT NULL,
	`content` text NOT NULL,
	`pictures` text DEFAULT '[]' NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`feedback_id`) REFERENCES `feedback`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `feedback_replies_thread` ON `feedback_replies` (`feedback_id`);--> statement-breakpoint
CREATE TABLE `home_shortcuts` (
	`user_id` integer PRIMARY KEY NOT NULL,
	`shortcuts` text NOT NULL,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `bill_invoicing` (
	`bill_id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`type` integer NOT NULL,
	`waiting` integer NOT NULL,
	`is_counted` integer DEFAULT false NOT NULL,
	`is_unneeded` integer DEFAULT false NOT NULL,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `bill_invoicing_waiting` ON `bill_invoicing` (`book_id`,`type`,`is_counted`,`is_unneeded`,`bill_id`,`waiting`) WHERE "bill_invoicing"."waiting" <> 0;--> statement-breakpoint
CREATE TABLE `invoice_hedges` (
	`book_id` integer NOT NULL,
	`negative_id` integer NOT NULL,
	`positive_id` integer NOT NULL,
	`amount` integer NOT NULL,
	PRIMARY KEY(`negative_id`, `positive_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`negative_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`positive_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `invoice_hedges_positive` ON `invoice_hedges` (`positive_id`);--> statement-breakpoint
CREATE TABLE `invoice_lines` (
	`book_id` integer NOT NULL,
	`invoice_id` integer NOT NULL,
	`bill_id` integer NOT NULL,
	`amount` integer NOT NULL,
	PRIMARY KEY(`invoice_id`, `bill_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`invoice_id`) REFERENCES `invoices`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `invoice_lines_bill` ON `invoice_lines` (`bill_id`);--> statement-breakpoint
CREATE TABLE `invoices` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`type` integer NOT NULL,
	`status` integer NOT NULL,
	`amount` integer NOT NULL,
	`covered` integer DEFAULT 0 NOT NULL,
	`date` text NOT NULL,
	`category_id` integer NOT NULL,
	`title` text NOT NULL,
	`tax_number` text NOT NULL,
	`number` text NOT NULL,
	`counterparty_id` integer,
	`project_id` integer,
	`remark` text DEFAULT '' NOT NULL,
	`source_bill_id` integer,
	`is_void` integer DEFAULT false NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`category_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`counterparty_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`project_id`) REFERENCES `projects`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`source_bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `invoices_list` ON `invoices` (`book_id`,`type`,`status`,`date`);--> statement-breakpoint
CREATE INDEX `invoices_counterparty` ON `invoices` (`counterparty_id`);--> statement-breakpoint
CREATE INDEX `invoices_source` ON `invoices` (`source_bill_id`) WHERE "invoices"."source_bill_id" is not null;--> statement-breakpoint
CREATE TABLE `fund_receipts` (
	`issue_id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`issue_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `login_codes` (
	`code` text PRIMARY KEY NOT NULL,
	`state` text DEFAULT 'issued' NOT NULL,
	`user_id` integer,
	`book_id` integer,
	`expires_at` text NOT NULL,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `releases` (
	`id` integer PRIMARY KEY NOT NULL,
	`version` text NOT NULL,
	`name` text NOT NULL,
	`notes` text DEFAULT '' NOT NULL,
	`download_url` text DEFAULT '' NOT NULL,
	`package_kind` text DEFAULT 'pkg' NOT NULL,
	`is_forced` integer DEFAULT false NOT NULL,
	`prompts_at_login` integer DEFAULT true NOT NULL,
	`prompts_at_home` integer DEFAULT true NOT NULL,
	`created_at` text NOT NULL
);
--> statement-breakpoint
CREATE UNIQUE INDEX `releases_version_unique` ON `releases` (`version`);