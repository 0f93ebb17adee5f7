-- What the database itself refuses or queues, whoever writes.

-- The closed fiscal years of a primary book: no posted journal goes in, changes or comes out. Parallel books may still post
-- there, and a validated restore may write anything: it says so in its connection's variable. The shared lock on the year
-- keeps it from being closed while a posting is under way.
CREATE TRIGGER `JournalEntry_closed_year_insert` BEFORE INSERT ON `JournalEntry` FOR EACH ROW
BEGIN
  IF NEW.`status` = 'posted'
    AND NOT (@kelo_validated_backup_restore <=> 1)
    AND COALESCE((SELECT `isPrimary` FROM `AccountingBook` WHERE `id` = NEW.`bookId`), TRUE)
    AND (SELECT MAX(`isClosed`) FROM `FiscalYear`
      WHERE `legalEntityId` = NEW.`legalEntityId` AND NEW.`postingDate` BETWEEN `startDate` AND `endDate` FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
  END IF;
END;

CREATE TRIGGER `JournalEntry_closed_year_update` BEFORE UPDATE ON `JournalEntry` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND COALESCE((SELECT `isPrimary` FROM `AccountingBook` WHERE `id` = NEW.`bookId`), TRUE)
    AND (SELECT MAX(`isClosed`) FROM `FiscalYear`
      WHERE `legalEntityId` = NEW.`legalEntityId` AND (
        (OLD.`status` = 'posted' AND OLD.`postingDate` BETWEEN `startDate` AND `endDate`)
        OR (NEW.`status` = 'posted' AND NEW.`postingDate` BETWEEN `startDate` AND `endDate`)) FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
  END IF;
END;

CREATE TRIGGER `JournalEntry_closed_year_delete` BEFORE DELETE ON `JournalEntry` FOR EACH ROW
BEGIN
  IF OLD.`status` = 'posted'
    AND NOT (@kelo_validated_backup_restore <=> 1)
    AND COALESCE((SELECT `isPrimary` FROM `AccountingBook` WHERE `id` = OLD.`bookId`), TRUE)
    AND (SELECT MAX(`isClosed`) FROM `FiscalYear`
      WHERE `legalEntityId` = OLD.`legalEntityId` AND OLD.`postingDate` BETWEEN `startDate` AND `endDate` FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
  END IF;
END;

-- A journal may have thousands of lines: the first of an entry in a statement is checked for all of them, since the year stays
-- locked and the time of a statement is one and the same for all its rows.
CREATE TRIGGER `JournalLine_closed_year_insert` BEFORE INSERT ON `JournalLine` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND NOT (@kelo_checked_entry <=> NEW.`entryId` AND @kelo_checked_at <=> NOW(6))
  THEN
    IF (SELECT MAX(`year`.`isClosed`) FROM `JournalEntry` AS `entry`
      LEFT JOIN `AccountingBook` AS `book` ON `book`.`id` = `entry`.`bookId`
      JOIN `FiscalYear` AS `year` ON `year`.`legalEntityId` = `entry`.`legalEntityId`
        AND `entry`.`postingDate` BETWEEN `year`.`startDate` AND `year`.`endDate`
      WHERE `entry`.`id` = NEW.`entryId` AND `entry`.`status` = 'posted' AND COALESCE(`book`.`isPrimary`, TRUE)
      FOR SHARE OF `year`)
    THEN
      SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
    END IF;
    SET @kelo_checked_entry = NEW.`entryId`, @kelo_checked_at = NOW(6);
  END IF;
END;

CREATE TRIGGER `JournalLine_closed_year_update` BEFORE UPDATE ON `JournalLine` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND (SELECT MAX(`year`.`isClosed`) FROM `JournalEntry` AS `entry`
      LEFT JOIN `AccountingBook` AS `book` ON `book`.`id` = `entry`.`bookId`
      JOIN `FiscalYear` AS `year` ON `year`.`legalEntityId` = `entry`.`legalEntityId`
        AND `entry`.`postingDate` BETWEEN `year`.`startDate` AND `year`.`endDate`
      WHERE `entry`.`id` IN (OLD.`entryId`, NEW.`entryId`) AND `entry`.`status` = 'posted' AND COALESCE(`book`.`isPrimary`, TRUE)
      FOR SHARE OF `year`)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
  END IF;
END;

CREATE TRIGGER `JournalLine_closed_year_delete` BEFORE DELETE ON `JournalLine` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND (SELECT MAX(`year`.`isClosed`) FROM `JournalEntry` AS `entry`
      LEFT JOIN `AccountingBook` AS `book` ON `book`.`id` = `entry`.`bookId`
      JOIN `FiscalYear` AS `year` ON `year`.`legalEntityId` = `entry`.`legalEntityId`
        AND `entry`.`postingDate` BETWEEN `year`.`startDate` AND `year`.`endDate`
      WHERE `entry`.`id` = OLD.`entryId` AND `entry`.`status` = 'posted' AND COALESCE(`book`.`isPrimary`, TRUE)
      FOR SHARE OF `year`)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'The fiscal year of this journal is closed';
  END IF;
END;

-- Deleting a company would take its journals along by a cascading key, past every check above; deleting a month would take
-- itself out of the entries that belong to it.
CREATE TRIGGER `LegalEntity_keep_posted_journals` BEFORE DELETE ON `LegalEntity` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND EXISTS (SELECT 1 FROM `JournalEntry` WHERE `legalEntityId` = OLD.`id` AND `status` = 'posted' FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'This company has posted journals';
  END IF;
END;

CREATE TRIGGER `AccountingPeriod_keep_posted_journals` BEFORE DELETE ON `AccountingPeriod` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND EXISTS (SELECT 1 FROM `JournalEntry` WHERE `periodId` = OLD.`id` AND `status` = 'posted' FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'This month has posted journals';
  END IF;
END;

CREATE TRIGGER `FiscalYear_keep_posted_journals` BEFORE DELETE ON `FiscalYear` FOR EACH ROW
BEGIN
  IF NOT (@kelo_validated_backup_restore <=> 1)
    AND EXISTS (SELECT 1 FROM `JournalEntry` AS `entry` JOIN `AccountingPeriod` AS `month` ON `month`.`id` = `entry`.`periodId`
      WHERE `month`.`fiscalYearId` = OLD.`id` AND `entry`.`status` = 'posted' FOR SHARE)
  THEN
    SIGNAL SQLSTATE '45000' SET MESSAGE_TEXT = 'This fiscal year has posted journals';
  END IF;
END;

-- Whoever removes a connection to Google Contacts also withdraws the consent: the same commit queues that, with the tokens it
-- takes. The key is new each time, since a withdrawal that succeeded deletes its connection once more.
CREATE TRIGGER `GoogleContactConnection_queue_revocation` AFTER DELETE ON `GoogleContactConnection` FOR EACH ROW
INSERT INTO `GoogleOAuthRevocation`
  (`id`, `connectionId`, `connectionAt`, `organizationId`, `legalEntityId`, `userId`, `credentialsCiphertext`, `attempts`, `nextAttemptAt`, `createdAt`)
VALUES
  (UUID(), OLD.`id`, OLD.`connectedAt`, OLD.`organizationId`, OLD.`legalEntityId`, OLD.`userId`, OLD.`credentialsCiphertext`, 0, UTC_TIMESTAMP(3), UTC_TIMESTAMP(3));

-- A cascading key would remove the connections without firing the trigger above, so they go here, ahead of their user.
CREATE TRIGGER `User_delete_google_connections` BEFORE DELETE ON `User` FOR EACH ROW
DELETE FROM `GoogleContactConnection` WHERE `userId` = OLD.`id`;

-- And ahead of their company.
CREATE TRIGGER `LegalEntity_delete_google_connections` BEFORE DELETE ON `LegalEntity` FOR EACH ROW
DELETE FROM `GoogleContactConnection` WHERE `legalEntityId` = OLD.`id`;
