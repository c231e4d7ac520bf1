CREATE TABLE `secrets` (
	`id` integer PRIMARY KEY NOT NULL,
	`key` text NOT NULL
);

-- It makes the versions of records unguessable.
INSERT INTO `secrets` VALUES (1, hex(randomblob(32)));
