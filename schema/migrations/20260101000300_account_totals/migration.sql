-- What statements and account pages read in place of all journal lines: each line's day, and the totals of each account by
-- month and by day. The database keeps both as lines are written, whoever writes them, so that they always agree with the lines.

-- Totals of the posted lines. Book 0 stands for journals without a book, currency 0 for lines without a currency. The base
-- amounts are those of lines with a rate of their own, each rounded to cents by itself, as its posting was.
CREATE TABLE `account_total` (
  `legalEntityId` INT NOT NULL,
  `span` ENUM('month', 'day') NOT NULL,
  `start` DATE NOT NULL,
  `accountId` INT NOT NULL,
  `bookId` INT NOT NULL,
  `currencyId` INT NOT NULL,
  `isRated` BOOLEAN NOT NULL,
  `lineCount` INT NOT NULL,
  `debit` DECIMAL(30, 2) NOT NULL,
  `credit` DECIMAL(30, 2) NOT NULL,
  `baseDebit` DECIMAL(38, 2) NOT NULL,
  `baseCredit` DECIMAL(38, 2) NOT NULL,
  -- The primary key, so that two companies that post at once never wait for each other.
  PRIMARY KEY (`legalEntityId`, `span`, `start`, `accountId`, `bookId`, `currencyId`, `isRated`),
  KEY `account_total_accountId_span_start_idx` (`accountId`, `span`, `start`),
  CONSTRAINT `account_total_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity` (`id`) ON DELETE CASCADE
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

CREATE TRIGGER `JournalLine_posting_date_insert` BEFORE INSERT ON `JournalLine` FOR EACH ROW
SET NEW.`postingDate` = (SELECT `postingDate` FROM `JournalEntry` WHERE `id` = NEW.`entryId`);

CREATE TRIGGER `JournalLine_posting_date_update` BEFORE UPDATE ON `JournalLine` FOR EACH ROW
SET NEW.`postingDate` = (SELECT `postingDate` FROM `JournalEntry` WHERE `id` = NEW.`entryId`);

-- By plain values, unlike the changes below: this runs for every line that is ever written.
CREATE TRIGGER `JournalLine_total_insert` AFTER INSERT ON `JournalLine` FOR EACH ROW
BEGIN
  DECLARE `company`, `book` INT;
  DECLARE `day` DATE;
  DECLARE `lineBaseDebit`, `lineBaseCredit` DECIMAL(38, 2) DEFAULT 0;
  SELECT `legalEntityId`, COALESCE(`bookId`, 0), DATE(`postingDate`) INTO `company`, `book`, `day`
    FROM `JournalEntry` WHERE `id` = NEW.`entryId` AND `status` = 'posted';
  IF `company` IS NOT NULL THEN
    IF NEW.`fxRate` IS NOT NULL THEN
      SET `lineBaseDebit` = ROUND(NEW.`debit` * NEW.`fxRate`, 2), `lineBaseCredit` = ROUND(NEW.`credit` * NEW.`fxRate`, 2);
    END IF;
    INSERT INTO `account_total` VALUES
      (`company`, 'month', DATE_FORMAT(`day`, '%Y-%m-01'), NEW.`accountId`, `book`, COALESCE(NEW.`currencyId`, 0),
        NEW.`fxRate` IS NOT NULL, 1, NEW.`debit`, NEW.`credit`, `lineBaseDebit`, `lineBaseCredit`),
      (`company`, 'day', `day`, NEW.`accountId`, `book`, COALESCE(NEW.`currencyId`, 0),
        NEW.`fxRate` IS NOT NULL, 1, NEW.`debit`, NEW.`credit`, `lineBaseDebit`, `lineBaseCredit`)
    AS `change` ON DUPLICATE KEY UPDATE
      `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
      `debit` = `account_total`.`debit` + `change`.`debit`,
      `credit` = `account_total`.`credit` + `change`.`credit`,
      `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
      `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;
  END IF;
END;

CREATE TRIGGER `JournalLine_total_update` AFTER UPDATE ON `JournalLine` FOR EACH ROW
BEGIN
  -- A new posting date alone comes from the entry, whose own trigger sees to the totals.
  IF NOT (OLD.`entryId` <=> NEW.`entryId` AND OLD.`accountId` <=> NEW.`accountId` AND OLD.`currencyId` <=> NEW.`currencyId`
    AND OLD.`fxRate` <=> NEW.`fxRate` AND OLD.`debit` <=> NEW.`debit` AND OLD.`credit` <=> NEW.`credit`)
  THEN
    INSERT INTO `account_total` SELECT * FROM (
      SELECT `entry`.`legalEntityId`, `span`, IF(`span` = 'month', DATE_FORMAT(`entry`.`postingDate`, '%Y-%m-01'), DATE(`entry`.`postingDate`)) AS `start`,
        OLD.`accountId`, COALESCE(`entry`.`bookId`, 0) AS `bookId`, COALESCE(OLD.`currencyId`, 0) AS `currencyId`,
        OLD.`fxRate` IS NOT NULL AS `isRated`, -1 AS `lineCount`, -OLD.`debit` AS `debit`, -OLD.`credit` AS `credit`,
        -ROUND(OLD.`debit` * COALESCE(OLD.`fxRate`, 0), 2) AS `baseDebit`,
        -ROUND(OLD.`credit` * COALESCE(OLD.`fxRate`, 0), 2) AS `baseCredit`
      FROM `JournalEntry` AS `entry` JOIN (SELECT 'month' AS `span` UNION ALL SELECT 'day') AS `spans`
      WHERE `entry`.`id` = OLD.`entryId` AND `entry`.`status` = 'posted'
    ) AS `change` ON DUPLICATE KEY UPDATE
      `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
      `debit` = `account_total`.`debit` + `change`.`debit`,
      `credit` = `account_total`.`credit` + `change`.`credit`,
      `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
      `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;
    INSERT INTO `account_total` SELECT * FROM (
      SELECT `entry`.`legalEntityId`, `span`, IF(`span` = 'month', DATE_FORMAT(`entry`.`postingDate`, '%Y-%m-01'), DATE(`entry`.`postingDate`)) AS `start`,
        NEW.`accountId`, COALESCE(`entry`.`bookId`, 0) AS `bookId`, COALESCE(NEW.`currencyId`, 0) AS `currencyId`,
        NEW.`fxRate` IS NOT NULL AS `isRated`, 1 AS `lineCount`, NEW.`debit` AS `debit`, NEW.`credit` AS `credit`,
        ROUND(NEW.`debit` * COALESCE(NEW.`fxRate`, 0), 2) AS `baseDebit`,
        ROUND(NEW.`credit` * COALESCE(NEW.`fxRate`, 0), 2) AS `baseCredit`
      FROM `JournalEntry` AS `entry` JOIN (SELECT 'month' AS `span` UNION ALL SELECT 'day') AS `spans`
      WHERE `entry`.`id` = NEW.`entryId` AND `entry`.`status` = 'posted'
    ) AS `change` ON DUPLICATE KEY UPDATE
      `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
      `debit` = `account_total`.`debit` + `change`.`debit`,
      `credit` = `account_total`.`credit` + `change`.`credit`,
      `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
      `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;
  END IF;
END;

CREATE TRIGGER `JournalLine_total_delete` AFTER DELETE ON `JournalLine` FOR EACH ROW
INSERT INTO `account_total` SELECT * FROM (
  SELECT `entry`.`legalEntityId`, `span`, IF(`span` = 'month', DATE_FORMAT(`entry`.`postingDate`, '%Y-%m-01'), DATE(`entry`.`postingDate`)) AS `start`,
    OLD.`accountId`, COALESCE(`entry`.`bookId`, 0) AS `bookId`, COALESCE(OLD.`currencyId`, 0) AS `currencyId`,
    OLD.`fxRate` IS NOT NULL AS `isRated`, -1 AS `lineCount`, -OLD.`debit` AS `debit`, -OLD.`credit` AS `credit`,
    -ROUND(OLD.`debit` * COALESCE(OLD.`fxRate`, 0), 2) AS `baseDebit`,
    -ROUND(OLD.`credit` * COALESCE(OLD.`fxRate`, 0), 2) AS `baseCredit`
  FROM `JournalEntry` AS `entry` JOIN (SELECT 'month' AS `span` UNION ALL SELECT 'day') AS `spans`
  WHERE `entry`.`id` = OLD.`entryId` AND `entry`.`status` = 'posted'
) AS `change` ON DUPLICATE KEY UPDATE
  `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
  `debit` = `account_total`.`debit` + `change`.`debit`,
  `credit` = `account_total`.`credit` + `change`.`credit`,
  `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
  `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;

CREATE TRIGGER `JournalEntry_total_update` AFTER UPDATE ON `JournalEntry` FOR EACH ROW
BEGIN
  IF NOT (OLD.`status` <=> NEW.`status` AND OLD.`postingDate` <=> NEW.`postingDate` AND OLD.`bookId` <=> NEW.`bookId`
    AND OLD.`legalEntityId` <=> NEW.`legalEntityId`)
  THEN
    INSERT INTO `account_total` SELECT * FROM (
      SELECT `version`.`legalEntityId`, `span`, IF(`span` = 'month', DATE_FORMAT(`version`.`postingDate`, '%Y-%m-01'), DATE(`version`.`postingDate`)) AS `start`,
        `line`.`accountId`, `version`.`bookId`, COALESCE(`line`.`currencyId`, 0) AS `currencyId`,
        `line`.`fxRate` IS NOT NULL AS `isRated`, SUM(`version`.`sign`) AS `lineCount`,
        SUM(`version`.`sign` * `line`.`debit`) AS `debit`, SUM(`version`.`sign` * `line`.`credit`) AS `credit`,
        SUM(`version`.`sign` * ROUND(`line`.`debit` * COALESCE(`line`.`fxRate`, 0), 2)) AS `baseDebit`,
        SUM(`version`.`sign` * ROUND(`line`.`credit` * COALESCE(`line`.`fxRate`, 0), 2)) AS `baseCredit`
      FROM (
        SELECT OLD.`legalEntityId` AS `legalEntityId`, COALESCE(OLD.`bookId`, 0) AS `bookId`,
          OLD.`postingDate` AS `postingDate`, OLD.`status` AS `status`, -1 AS `sign`
        UNION ALL
        SELECT NEW.`legalEntityId` AS `legalEntityId`, COALESCE(NEW.`bookId`, 0) AS `bookId`,
          NEW.`postingDate` AS `postingDate`, NEW.`status` AS `status`, 1 AS `sign`
      ) AS `version` JOIN `JournalLine` AS `line` ON `line`.`entryId` = OLD.`id` JOIN (SELECT 'month' AS `span` UNION ALL SELECT 'day') AS `spans`
      WHERE `version`.`status` = 'posted'
      GROUP BY 1, 2, 3, 4, 5, 6, 7
    ) AS `change` ON DUPLICATE KEY UPDATE
      `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
      `debit` = `account_total`.`debit` + `change`.`debit`,
      `credit` = `account_total`.`credit` + `change`.`credit`,
      `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
      `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;
  END IF;
  IF NOT (OLD.`postingDate` <=> NEW.`postingDate`) THEN
    UPDATE `JournalLine` SET `postingDate` = NEW.`postingDate` WHERE `entryId` = NEW.`id`;
  END IF;
END;

-- The lines go with their entry without firing their own triggers.
CREATE TRIGGER `JournalEntry_total_delete` BEFORE DELETE ON `JournalEntry` FOR EACH ROW
INSERT INTO `account_total` SELECT * FROM (
  SELECT `version`.`legalEntityId`, `span`, IF(`span` = 'month', DATE_FORMAT(`version`.`postingDate`, '%Y-%m-01'), DATE(`version`.`postingDate`)) AS `start`,
    `line`.`accountId`, `version`.`bookId`, COALESCE(`line`.`currencyId`, 0) AS `currencyId`,
    `line`.`fxRate` IS NOT NULL AS `isRated`, SUM(`version`.`sign`) AS `lineCount`,
    SUM(`version`.`sign` * `line`.`debit`) AS `debit`, SUM(`version`.`sign` * `line`.`credit`) AS `credit`,
    SUM(`version`.`sign` * ROUND(`line`.`debit` * COALESCE(`line`.`fxRate`, 0), 2)) AS `baseDebit`,
    SUM(`version`.`sign` * ROUND(`line`.`credit` * COALESCE(`line`.`fxRate`, 0), 2)) AS `baseCredit`
  FROM (
    SELECT OLD.`legalEntityId` AS `legalEntityId`, COALESCE(OLD.`bookId`, 0) AS `bookId`,
      OLD.`postingDate` AS `postingDate`, OLD.`status` AS `status`, -1 AS `sign`
  ) AS `version` JOIN `JournalLine` AS `line` ON `line`.`entryId` = OLD.`id` JOIN (SELECT 'month' AS `span` UNION ALL SELECT 'day') AS `spans`
  WHERE `version`.`status` = 'posted'
  GROUP BY 1, 2, 3, 4, 5, 6, 7
) AS `change` ON DUPLICATE KEY UPDATE
  `lineCount` = `account_total`.`lineCount` + `change`.`lineCount`,
  `debit` = `account_total`.`debit` + `change`.`debit`,
  `credit` = `account_total`.`credit` + `change`.`credit`,
  `baseDebit` = `account_total`.`baseDebit` + `change`.`baseDebit`,
  `baseCredit` = `account_total`.`baseCredit` + `change`.`baseCredit`;
