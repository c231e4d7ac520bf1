DROP INDEX `custom_field_values_value`;--> statement-breakpoint
CREATE INDEX `custom_field_values_value` ON `custom_field_values` (`field_id`,`value`,`channel`);