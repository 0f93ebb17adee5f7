-- What only one kind of business asks of its company, such as a university's campuses.
ALTER TABLE `LegalEntity` ADD COLUMN `businessConfig` JSON NULL;
