CREATE INDEX `sms_codes_address` ON `sms_codes` (`address`);--> statement-breakpoint
CREATE INDEX `sms_codes_sent` ON `sms_codes` (`sent_at`);