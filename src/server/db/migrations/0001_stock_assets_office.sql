CREATE TABLE `goods_classes` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`kind` text NOT NULL,
	`template_id` integer,
	`parent_id` integer,
	`name` text NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`parent_id`) REFERENCES `goods_classes`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `goods_classes_book` ON `goods_classes` (`book_id`,`kind`);--> statement-breakpoint
CREATE INDEX `goods_classes_parent` ON `goods_classes` (`parent_id`);--> statement-breakpoint
CREATE TABLE `offers` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`slot` integer NOT NULL,
	`barcode` text,
	`is_barcode_auto` integer DEFAULT true NOT NULL,
	`sale_price` text,
	`sale_tax_rate` text,
	`purchase_price` text,
	`purchase_tax_rate` text,
	`preset_prices` text DEFAULT '[]' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE UNIQUE INDEX `offers_variant` ON `offers` (`variant_id`,`slot`);--> statement-breakpoint
CREATE INDEX `offers_barcode` ON `offers` (`book_id`,`barcode`) WHERE "offers"."barcode" is not null;--> statement-breakpoint
CREATE TABLE `products` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`type` text NOT NULL,
	`name` text NOT NULL,
	`code` text DEFAULT '' NOT NULL,
	`class_id` integer,
	`unit_id` integer,
	`unit_since` integer DEFAULT 0 NOT NULL,
	`has_serials` integer DEFAULT false NOT NULL,
	`is_multi_spec` integer DEFAULT false NOT NULL,
	`warns_of_stock` integer DEFAULT false NOT NULL,
	`is_on_sale` integer DEFAULT true NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`supplier_id` integer,
	`picture` text DEFAULT '' NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text DEFAULT '' NOT NULL,
	`deleted_at` text,
	`remark` text DEFAULT '' NOT NULL,
	`spec_groups` text DEFAULT '[]' NOT NULL,
	`description` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`class_id`) REFERENCES `goods_classes`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`unit_id`) REFERENCES `units`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`supplier_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE set null,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `products_book` ON `products` (`book_id`,`sort`);--> statement-breakpoint
CREATE INDEX `products_entry` ON `products` (`book_id`,`id`);--> statement-breakpoint
CREATE INDEX `products_class` ON `products` (`class_id`);--> statement-breakpoint
CREATE TABLE `units` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`allows_decimal` integer DEFAULT false NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `units_book` ON `units` (`book_id`);--> statement-breakpoint
CREATE TABLE `variants` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`spec_ids` text DEFAULT '' NOT NULL,
	`spec_names` text DEFAULT '' NOT NULL,
	`position` integer DEFAULT 0 NOT NULL,
	`is_retired` integer DEFAULT false NOT NULL,
	`stock_min` text DEFAULT '0' NOT NULL,
	`stock_max` text DEFAULT '0' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `variants_product` ON `variants` (`product_id`,`position`);--> statement-breakpoint
CREATE INDEX `variants_book` ON `variants` (`book_id`);--> statement-breakpoint
CREATE TABLE `vice_units` (
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`slot` integer NOT NULL,
	`unit_id` integer NOT NULL,
	`ratio` text DEFAULT '0' NOT NULL,
	`is_default` integer DEFAULT false NOT NULL,
	PRIMARY KEY(`product_id`, `slot`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`unit_id`) REFERENCES `units`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE TABLE `warehouses` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`sort` integer DEFAULT 99 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `warehouses_book` ON `warehouses` (`book_id`);--> statement-breakpoint
CREATE TABLE `commission_lines` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`order_id` integer NOT NULL,
	`employee_id` integer NOT NULL,
	`subject_id` integer,
	`sub_subject_id` integer,
	`amount` integer DEFAULT 0 NOT NULL,
	`is_proposed` integer DEFAULT false NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`sub_subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `commission_lines_order` ON `commission_lines` (`order_id`);--> statement-breakpoint
CREATE TABLE `order_bills` (
	`book_id` integer NOT NULL,
	`bill_id` integer PRIMARY KEY NOT NULL,
	`order_id` integer NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`bill_id`) REFERENCES `bills`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `order_bills_order` ON `order_bills` (`order_id`);--> statement-breakpoint
CREATE TABLE `order_lines` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`order_id` integer NOT NULL,
	`type` text NOT NULL,
	`position` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`unit_name` text NOT NULL,
	`ratio` text DEFAULT '0' NOT NULL,
	`allows_decimal` integer DEFAULT false NOT NULL,
	`is_service` integer DEFAULT false NOT NULL,
	`source_line_id` integer,
	`quantity` text DEFAULT '0' NOT NULL,
	`moved` text DEFAULT '0' NOT NULL,
	`returned` text DEFAULT '0' NOT NULL,
	`main_quantity` text DEFAULT '0' NOT NULL,
	`price` text NOT NULL,
	`discount_rate` text,
	`discount` integer DEFAULT 0 NOT NULL,
	`tax_rate` text,
	`tax` integer DEFAULT 0 NOT NULL,
	`amount` integer DEFAULT 0 NOT NULL,
	`cost_price` text DEFAULT '0.00' NOT NULL,
	`cost` integer DEFAULT 0 NOT NULL,
	`is_cost_by_hand` integer DEFAULT false NOT NULL,
	`net_quantity` text DEFAULT '0' NOT NULL,
	`net_amount` integer DEFAULT 0 NOT NULL,
	`net_tax` integer DEFAULT 0 NOT NULL,
	`net_cost` integer DEFAULT 0 NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`source_line_id`) REFERENCES `order_lines`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `order_lines_order` ON `order_lines` (`order_id`,`position`);--> statement-breakpoint
CREATE INDEX `order_lines_variant` ON `order_lines` (`variant_id`,`type`);--> statement-breakpoint
CREATE INDEX `order_lines_product` ON `order_lines` (`product_id`);--> statement-breakpoint
CREATE INDEX `order_lines_source` ON `order_lines` (`source_line_id`) WHERE "order_lines"."source_line_id" is not null;--> statement-breakpoint
CREATE TABLE `order_links` (
	`book_id` integer NOT NULL,
	`sales_id` integer NOT NULL,
	`purchase_id` integer NOT NULL,
	PRIMARY KEY(`sales_id`, `purchase_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`sales_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`purchase_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `order_links_purchase` ON `order_links` (`purchase_id`);--> statement-breakpoint
CREATE TABLE `order_staff` (
	`book_id` integer NOT NULL,
	`order_id` integer NOT NULL,
	`employee_id` integer NOT NULL,
	`position` integer NOT NULL,
	PRIMARY KEY(`order_id`, `employee_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `order_staff_employee` ON `order_staff` (`employee_id`,`order_id`);--> statement-breakpoint
CREATE TABLE `orders` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`goods_book_id` integer NOT NULL,
	`type` text NOT NULL,
	`number` text NOT NULL,
	`name` text NOT NULL,
	`date` text NOT NULL,
	`counterparty_id` integer NOT NULL,
	`project_id` integer,
	`department_id` integer,
	`channel_id` integer,
	`warehouse_id` integer,
	`source_id` integer,
	`state` integer NOT NULL,
	`status` integer NOT NULL,
	`stock_flag` integer NOT NULL,
	`concluded_at` text,
	`mode` integer NOT NULL,
	`carriage` integer DEFAULT 0 NOT NULL,
	`typed_total` integer,
	`total` integer DEFAULT 0 NOT NULL,
	`tax` integer DEFAULT 0 NOT NULL,
	`balance` integer DEFAULT 0 NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`moved` text DEFAULT '0' NOT NULL,
	`returned_total` integer DEFAULT 0 NOT NULL,
	`returned_tax` integer DEFAULT 0 NOT NULL,
	`net_quantity` text DEFAULT '0' NOT NULL,
	`net_cost` integer DEFAULT 0 NOT NULL,
	`profit_includes_tax` integer DEFAULT true NOT NULL,
	`is_commission_checked` integer DEFAULT false NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`print_remark` text DEFAULT '' NOT NULL,
	`delivery` text NOT NULL,
	`contract` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`goods_book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`counterparty_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`project_id`) REFERENCES `projects`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`department_id`) REFERENCES `departments`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`channel_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`source_id`) REFERENCES `orders`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `orders_type_date` ON `orders` (`book_id`,`type`,`date`,`id`,`state`,`status`,`stock_flag`,`total`,`balance`,`quantity`,`moved`,`creator_id`);--> statement-breakpoint
CREATE INDEX `orders_type_entry` ON `orders` (`book_id`,`type`,`id`);--> statement-breakpoint
CREATE INDEX `orders_number` ON `orders` (`book_id`,`number`);--> statement-breakpoint
CREATE INDEX `orders_counterparty` ON `orders` (`counterparty_id`,`type`);--> statement-breakpoint
CREATE INDEX `orders_project` ON `orders` (`project_id`) WHERE "orders"."project_id" is not null;--> statement-breakpoint
CREATE INDEX `orders_source` ON `orders` (`source_id`) WHERE "orders"."source_id" is not null;--> statement-breakpoint
CREATE TABLE `custom_products` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`template_id` integer NOT NULL,
	`class_id` integer,
	`picture` text DEFAULT '' NOT NULL,
	`fields` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`template_id`) REFERENCES `product_templates`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`class_id`) REFERENCES `goods_classes`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `custom_products_template` ON `custom_products` (`template_id`);--> statement-breakpoint
CREATE INDEX `custom_products_class` ON `custom_products` (`class_id`);--> statement-breakpoint
CREATE TABLE `library_fields` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`control_type` text NOT NULL,
	`modules` text NOT NULL,
	`is_deleted` integer DEFAULT false NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `library_fields_book` ON `library_fields` (`book_id`);--> statement-breakpoint
CREATE TABLE `product_templates` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`has_picture` integer DEFAULT false NOT NULL,
	`version` integer NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `product_templates_book` ON `product_templates` (`book_id`);--> statement-breakpoint
CREATE TABLE `template_versions` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`template_id` integer NOT NULL,
	`version` integer NOT NULL,
	`columns` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`template_id`) REFERENCES `product_templates`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE UNIQUE INDEX `template_versions_template` ON `template_versions` (`template_id`,`version`);--> statement-breakpoint
CREATE TABLE `settlements` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`document_id` integer NOT NULL,
	`side` text NOT NULL,
	`date` text NOT NULL,
	`amount` integer DEFAULT 0 NOT NULL,
	`status` integer NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `settlements_document` ON `settlements` (`document_id`);--> statement-breakpoint
CREATE TABLE `levels` (
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`value` integer DEFAULT 0 NOT NULL,
	PRIMARY KEY(`variant_id`, `warehouse_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `levels_product` ON `levels` (`product_id`);--> statement-breakpoint
CREATE INDEX `levels_warehouse` ON `levels` (`warehouse_id`);--> statement-breakpoint
CREATE TABLE `movements` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`relation_type` integer NOT NULL,
	`document_id` integer NOT NULL,
	`document_book_id` integer NOT NULL,
	`line_id` integer,
	`source_line_id` integer,
	`date` text NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`own_price` text,
	`cost` text NOT NULL,
	`value` integer DEFAULT 0 NOT NULL,
	`warehouse_after` text DEFAULT '0' NOT NULL,
	`stock_after` text DEFAULT '0' NOT NULL,
	`average_after` text,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `movements_book` ON `movements` (`book_id`,`id`,`date`,`warehouse_id`,`variant_id`,`document_id`,`quantity`);--> statement-breakpoint
CREATE INDEX `movements_date` ON `movements` (`book_id`,`date`,`warehouse_id`,`quantity`);--> statement-breakpoint
CREATE INDEX `movements_variant` ON `movements` (`variant_id`);--> statement-breakpoint
CREATE INDEX `movements_place` ON `movements` (`variant_id`,`warehouse_id`,`id`,`quantity`);--> statement-breakpoint
CREATE INDEX `movements_product` ON `movements` (`product_id`);--> statement-breakpoint
CREATE INDEX `movements_document` ON `movements` (`document_id`);--> statement-breakpoint
CREATE INDEX `movements_initial` ON `movements` (`warehouse_id`) WHERE "movements"."relation_type" = 1;--> statement-breakpoint
CREATE INDEX `movements_line` ON `movements` (`line_id`) WHERE "movements"."line_id" is not null;--> statement-breakpoint
CREATE TABLE `serial_flows` (
	`book_id` integer NOT NULL,
	`serial_id` integer NOT NULL,
	`movement_id` integer NOT NULL,
	PRIMARY KEY(`serial_id`, `movement_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`serial_id`) REFERENCES `serials`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`movement_id`) REFERENCES `movements`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `serial_flows_movement` ON `serial_flows` (`movement_id`);--> statement-breakpoint
CREATE INDEX `serial_flows_book` ON `serial_flows` (`book_id`,`movement_id`);--> statement-breakpoint
CREATE TABLE `serials` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`code` text NOT NULL,
	`is_used` integer DEFAULT false NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `serials_code` ON `serials` (`book_id`,`code`);--> statement-breakpoint
CREATE INDEX `serials_place` ON `serials` (`variant_id`,`warehouse_id`,`is_used`);--> statement-breakpoint
CREATE INDEX `serials_product` ON `serials` (`product_id`);--> statement-breakpoint
CREATE TABLE `stocks` (
	`book_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer PRIMARY KEY NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`average` text,
	`value` integer DEFAULT 0 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `stocks_product` ON `stocks` (`product_id`);--> statement-breakpoint
CREATE INDEX `stocks_book` ON `stocks` (`book_id`);--> statement-breakpoint
CREATE TABLE `asset_log` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`asset_id` integer NOT NULL,
	`type` integer NOT NULL,
	`detail` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`asset_id`) REFERENCES `assets`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `asset_log_book` ON `asset_log` (`book_id`);--> statement-breakpoint
CREATE INDEX `asset_log_asset` ON `asset_log` (`asset_id`);--> statement-breakpoint
CREATE TABLE `assets` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`number` text NOT NULL,
	`name` text NOT NULL,
	`model` text DEFAULT '' NOT NULL,
	`category_id` integer NOT NULL,
	`department_id` integer,
	`remark` text DEFAULT '' NOT NULL,
	`status` integer DEFAULT 0 NOT NULL,
	`holder_id` integer,
	`disposed_at` text,
	`value` integer DEFAULT 0 NOT NULL,
	`depreciates` integer DEFAULT false NOT NULL,
	`residual_rate` text NOT NULL,
	`residual` integer DEFAULT 0 NOT NULL,
	`months` integer NOT NULL,
	`opening_months` integer NOT NULL,
	`opening_amount` integer DEFAULT 0 NOT NULL,
	`subject_id` integer,
	`begin_date` text,
	`entry_period` text,
	`posted_months` integer DEFAULT 0 NOT NULL,
	`posted_amount` integer DEFAULT 0 NOT NULL,
	`entered_by_id` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`category_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`department_id`) REFERENCES `departments`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`holder_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`entered_by_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE UNIQUE INDEX `assets_number` ON `assets` (`book_id`,`number`);--> statement-breakpoint
CREATE INDEX `assets_book` ON `assets` (`book_id`);--> statement-breakpoint
CREATE TABLE `depreciations` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`asset_id` integer NOT NULL,
	`month` text NOT NULL,
	`date` text NOT NULL,
	`amount` integer NOT NULL,
	`subject_id` integer NOT NULL,
	`net_value` integer NOT NULL,
	`period` integer NOT NULL,
	`periods_left` integer NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`asset_id`) REFERENCES `assets`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`subject_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE UNIQUE INDEX `depreciations_month` ON `depreciations` (`asset_id`,`month`);--> statement-breakpoint
CREATE INDEX `depreciations_date` ON `depreciations` (`book_id`,`date`);--> statement-breakpoint
CREATE TABLE `paperwork_answers` (
	`book_id` integer NOT NULL,
	`entry_id` integer NOT NULL,
	`position` integer NOT NULL,
	`field_id` integer NOT NULL,
	`title` text NOT NULL,
	`control_type` text NOT NULL,
	`texts` text NOT NULL,
	`files` text NOT NULL,
	`words` text NOT NULL,
	PRIMARY KEY(`entry_id`, `position`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`entry_id`) REFERENCES `paperwork_entries`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE TABLE `paperwork_comments` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`entry_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`user_name` text NOT NULL,
	`content` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`entry_id`) REFERENCES `paperwork_entries`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `paperwork_comments_entry` ON `paperwork_comments` (`entry_id`);--> statement-breakpoint
CREATE TABLE `paperwork_entries` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`kind` text NOT NULL,
	`template_id` integer NOT NULL,
	`author_id` integer NOT NULL,
	`status` integer DEFAULT 0 NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`template_id`) REFERENCES `paperwork_templates`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`author_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `paperwork_entries_template` ON `paperwork_entries` (`template_id`);--> statement-breakpoint
CREATE INDEX `paperwork_entries_author` ON `paperwork_entries` (`author_id`);--> statement-breakpoint
CREATE INDEX `paperwork_entries_book` ON `paperwork_entries` (`book_id`);--> statement-breakpoint
CREATE TABLE `report_read_marks` (
	`book_id` integer NOT NULL,
	`entry_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	`last_comment_id` integer NOT NULL,
	PRIMARY KEY(`entry_id`, `user_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`entry_id`) REFERENCES `paperwork_entries`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE TABLE `report_receivers` (
	`book_id` integer NOT NULL,
	`entry_id` integer NOT NULL,
	`user_id` integer NOT NULL,
	PRIMARY KEY(`entry_id`, `user_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`entry_id`) REFERENCES `paperwork_entries`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`user_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `report_receivers_user` ON `report_receivers` (`book_id`,`user_id`);--> statement-breakpoint
CREATE TABLE `paperwork_fields` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`template_id` integer NOT NULL,
	`title` text NOT NULL,
	`control_type` text NOT NULL,
	`options` text DEFAULT '' NOT NULL,
	`is_required` integer DEFAULT false NOT NULL,
	`is_enabled` integer DEFAULT true NOT NULL,
	`date_type` integer NOT NULL,
	`comment` text DEFAULT '' NOT NULL,
	`sort` integer NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`template_id`) REFERENCES `paperwork_templates`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `paperwork_fields_template` ON `paperwork_fields` (`template_id`);--> statement-breakpoint
CREATE TABLE `paperwork_templates` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`kind` text NOT NULL,
	`name` text NOT NULL,
	`icon` text NOT NULL,
	`is_on` integer DEFAULT true NOT NULL,
	`flow` text,
	`audience` text,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `paperwork_templates_book` ON `paperwork_templates` (`book_id`);--> statement-breakpoint
CREATE TABLE `custom_order_lines` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`order_id` integer NOT NULL,
	`fields` text NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `custom_orders`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `custom_order_lines_order` ON `custom_order_lines` (`order_id`);--> statement-breakpoint
CREATE TABLE `custom_order_pictures` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`line_id` integer NOT NULL,
	`stored_name` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`line_id`) REFERENCES `custom_order_lines`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `custom_order_pictures_line` ON `custom_order_pictures` (`line_id`);--> statement-breakpoint
CREATE TABLE `custom_order_staff` (
	`book_id` integer NOT NULL,
	`order_id` integer NOT NULL,
	`employee_id` integer NOT NULL,
	`position` integer NOT NULL,
	PRIMARY KEY(`order_id`, `employee_id`),
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`order_id`) REFERENCES `custom_orders`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `custom_order_staff_employee` ON `custom_order_staff` (`employee_id`,`order_id`);--> statement-breakpoint
CREATE TABLE `custom_orders` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`type` text NOT NULL,
	`template_id` integer NOT NULL,
	`template_version` integer NOT NULL,
	`number` text NOT NULL,
	`name` text NOT NULL,
	`date` text NOT NULL,
	`counterparty_id` integer NOT NULL,
	`project_id` integer,
	`department_id` integer,
	`channel_id` integer,
	`status` integer NOT NULL,
	`is_settled` integer DEFAULT false NOT NULL,
	`sales_total` integer DEFAULT 0 NOT NULL,
	`sales_balance` integer DEFAULT 0 NOT NULL,
	`purchase_total` integer DEFAULT 0 NOT NULL,
	`purchase_balance` integer DEFAULT 0 NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`template_id`) REFERENCES `product_templates`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`counterparty_id`) REFERENCES `counterparties`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`project_id`) REFERENCES `projects`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`department_id`) REFERENCES `departments`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`channel_id`) REFERENCES `categories`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `custom_orders_type_date` ON `custom_orders` (`book_id`,`type`,`date`,`id`);--> statement-breakpoint
CREATE INDEX `custom_orders_number` ON `custom_orders` (`book_id`,`number`);--> statement-breakpoint
CREATE INDEX `custom_orders_template` ON `custom_orders` (`template_id`);--> statement-breakpoint
CREATE INDEX `custom_orders_counterparty` ON `custom_orders` (`counterparty_id`);--> statement-breakpoint
CREATE INDEX `custom_orders_project` ON `custom_orders` (`project_id`) WHERE "custom_orders"."project_id" is not null;--> statement-breakpoint
CREATE TABLE `initial_stock_notes` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`spec` text NOT NULL,
	`warehouse_id` integer NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`cost` text NOT NULL,
	`serials` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `initial_stock_notes_warehouse` ON `initial_stock_notes` (`warehouse_id`);--> statement-breakpoint
CREATE TABLE `library_specs` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`name` text NOT NULL,
	`items` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `library_specs_book` ON `library_specs` (`book_id`);--> statement-breakpoint
CREATE TABLE `components` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`assembly_id` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`unit_name` text NOT NULL,
	`ratio` text DEFAULT '0' NOT NULL,
	`allows_decimal` integer DEFAULT false NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`assembly_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `components_assembly` ON `components` (`assembly_id`);--> statement-breakpoint
CREATE INDEX `components_product` ON `components` (`product_id`);--> statement-breakpoint
CREATE INDEX `components_variant` ON `components` (`variant_id`);--> statement-breakpoint
CREATE TABLE `serial_notes` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`codes` text NOT NULL,
	`created_at` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `serial_notes_warehouse` ON `serial_notes` (`warehouse_id`);--> statement-breakpoint
CREATE TABLE `stock_take_lines` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`document_id` integer NOT NULL,
	`position` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`unit_name` text NOT NULL,
	`ratio` text DEFAULT '0' NOT NULL,
	`allows_decimal` integer DEFAULT false NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`booked` text DEFAULT '0' NOT NULL,
	`booked_serials` text NOT NULL,
	`booked_as_of` integer NOT NULL,
	`is_counted` integer DEFAULT false NOT NULL,
	`counted` text DEFAULT '0' NOT NULL,
	`found_serials` text NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`document_id`) REFERENCES `stock_takes`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `stock_take_lines_document` ON `stock_take_lines` (`document_id`);--> statement-breakpoint
CREATE INDEX `stock_take_lines_product` ON `stock_take_lines` (`product_id`);--> statement-breakpoint
CREATE TABLE `stock_takes` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`goods_book_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`date` text NOT NULL,
	`employee_id` integer NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`is_finished` integer DEFAULT false NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`booked` text DEFAULT '0' NOT NULL,
	`counted` text DEFAULT '0' NOT NULL,
	`surplus` text DEFAULT '0' NOT NULL,
	`loss` text DEFAULT '0' NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`goods_book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `stock_takes_book` ON `stock_takes` (`book_id`);--> statement-breakpoint
CREATE TABLE `stock_transfer_lines` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`document_id` integer NOT NULL,
	`position` integer NOT NULL,
	`product_id` integer NOT NULL,
	`variant_id` integer NOT NULL,
	`unit_name` text NOT NULL,
	`ratio` text DEFAULT '0' NOT NULL,
	`allows_decimal` integer DEFAULT false NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`moved` text DEFAULT '0' NOT NULL,
	`price` text NOT NULL,
	`amount` integer DEFAULT 0 NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`document_id`) REFERENCES `stock_transfers`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`product_id`) REFERENCES `products`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`variant_id`) REFERENCES `variants`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `stock_transfer_lines_document` ON `stock_transfer_lines` (`document_id`);--> statement-breakpoint
CREATE INDEX `stock_transfer_lines_product` ON `stock_transfer_lines` (`product_id`);--> statement-breakpoint
CREATE TABLE `stock_transfers` (
	`id` integer PRIMARY KEY NOT NULL,
	`book_id` integer NOT NULL,
	`goods_book_id` integer NOT NULL,
	`warehouse_id` integer NOT NULL,
	`date` text NOT NULL,
	`employee_id` integer NOT NULL,
	`remark` text DEFAULT '' NOT NULL,
	`is_finished` integer DEFAULT false NOT NULL,
	`creator_id` integer NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`number` text NOT NULL,
	`to_warehouse_id` integer NOT NULL,
	`quantity` text DEFAULT '0' NOT NULL,
	`amount` integer DEFAULT 0 NOT NULL,
	`has_moved` integer DEFAULT false NOT NULL,
	FOREIGN KEY (`book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE cascade,
	FOREIGN KEY (`goods_book_id`) REFERENCES `books`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`employee_id`) REFERENCES `employees`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`creator_id`) REFERENCES `users`(`id`) ON UPDATE no action ON DELETE no action,
	FOREIGN KEY (`to_warehouse_id`) REFERENCES `warehouses`(`id`) ON UPDATE no action ON DELETE no action
);
--> statement-breakpoint
CREATE INDEX `stock_transfers_book` ON `stock_transfers` (`book_id`);--> statement-breakpoint
ALTER TABLE `sign_in_keys` ADD `used_at` integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE `users` ADD `is_proved` integer DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE `users` ADD `is_demo` integer DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE `bills` ADD `settlement_id` integer REFERENCES settlements(id);--> statement-breakpoint
CREATE INDEX `bills_settlement` ON `bills` (`settlement_id`) WHERE "bills"."settlement_id" is not null;--> statement-breakpoint
ALTER TABLE `bill_origins` ADD `paid_for_trades` integer DEFAULT 0 NOT NULL;