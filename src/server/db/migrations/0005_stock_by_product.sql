DROP INDEX `stocks_product`;--> statement-breakpoint
CREATE INDEX `stocks_product` ON `stocks` (`product_id`,`quantity`);