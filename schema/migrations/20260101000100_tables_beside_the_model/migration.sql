-- Tables that services reach by SQL alone.

-- The working state of each bank account's reconciliation: imported statement lines, matches and closed months.
CREATE TABLE IF NOT EXISTS `reconciliation_bucket` (
  `accountKey` VARCHAR(32) COLLATE utf8mb4_bin NOT NULL,
  `payload` JSON NOT NULL,
  `version` INT NOT NULL DEFAULT 1,
  PRIMARY KEY (`accountKey`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- One row: whether the older reconciliation file was taken over, and which text it had.
CREATE TABLE IF NOT EXISTS `reconciliation_store_migration` (
  `id` INT NOT NULL,
  `sourceDigest` VARCHAR(64) NULL,
  `migratedAt` DATETIME(3) NULL,
  PRIMARY KEY (`id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Sensitive actions that one user asks for, a second approves and that then run once.
CREATE TABLE IF NOT EXISTS control_approval (
  id VARCHAR(64) COLLATE utf8mb4_bin NOT NULL PRIMARY KEY,
  organization_id INT NOT NULL,
  action_key VARCHAR(191) NOT NULL,
  target_type VARCHAR(191) NOT NULL,
  target_id VARCHAR(191) NULL,
  payload_json LONGTEXT NOT NULL,
  payload_hash CHAR(64) COLLATE utf8mb4_bin NOT NULL,
  payload_hash_version INT NOT NULL DEFAULT 1,
  reason TEXT NOT NULL,
  requested_by INT NOT NULL,
  approved_by INT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'pending',
  requested_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  approved_at DATETIME(3) NULL,
  consumed_at DATETIME(3) NULL,
  expires_at DATETIME(3) NOT NULL,
  INDEX idx_control_approval_list (organization_id, status, requested_at)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What was done, by whom and when: one row for each event, chained by hashes. Rows are only added.
CREATE TABLE IF NOT EXISTS `audit_event_log` (
  `id` VARCHAR(128) COLLATE utf8mb4_bin NOT NULL,
  `occurred_at` DATETIME(3) NOT NULL,
  `action_key` VARCHAR(120) NOT NULL,
  `area_key` VARCHAR(120) NOT NULL,
  `is_success` BOOLEAN NOT NULL,
  `details_json` LONGTEXT NULL,
  `actor_id` INT NULL,
  `actor_name` VARCHAR(191) NULL,
  `ip_address` VARCHAR(64) NULL,
  `user_agent` VARCHAR(512) NULL,
  `entity_type` VARCHAR(80) NULL,
  `entity_id` VARCHAR(64) NULL,
  `previous_hash` CHAR(64) COLLATE utf8mb4_bin NULL,
  `hash` CHAR(64) COLLATE utf8mb4_bin NOT NULL,
  `witness_receipt` TEXT NULL,
  PRIMARY KEY (`id`),
  KEY `idx_audit_event_occurred` (`occurred_at`, `id`),
  KEY `idx_audit_event_area` (`area_key`, `occurred_at`),
  KEY `idx_audit_event_action` (`action_key`, `occurred_at`),
  KEY `idx_audit_event_entity` (`entity_type`, `entity_id`, `occurred_at`),
  KEY `idx_audit_event_actor` (`actor_id`, `occurred_at`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The end of the chain of events, in one row; whoever adds an event locks it first.
CREATE TABLE IF NOT EXISTS `audit_chain_head` (
  `id` INT NOT NULL,
  `hash` CHAR(64) COLLATE utf8mb4_bin NULL,
  `legacyImported` BOOLEAN NOT NULL DEFAULT FALSE,
  `fallbackOffset` BIGINT NOT NULL DEFAULT 0,
  `fallbackFile` CHAR(64) COLLATE utf8mb4_bin NULL,
  PRIMARY KEY (`id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The receivers that get a notice when something happens in a book: address and secret sealed, and the access they were set up with.
CREATE TABLE IF NOT EXISTS `webhook_subscription` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `public_id` VARCHAR(36) COLLATE utf8mb4_bin NOT NULL,
  `legal_entity_id` INT NULL,
  `name` VARCHAR(191) NOT NULL,
  `url` TEXT COLLATE utf8mb4_bin NOT NULL,
  `secret` VARCHAR(255) COLLATE utf8mb4_bin NOT NULL DEFAULT '',
  `events_json` JSON NOT NULL,
  `active` TINYINT(1) NOT NULL DEFAULT 0,
  `status` VARCHAR(20) NOT NULL DEFAULT 'disabled',
  `legacy_active` TINYINT(1) NULL,
  `version` INT NOT NULL DEFAULT 1,
  `generation` INT NOT NULL DEFAULT 1,
  `secret_version` INT NOT NULL DEFAULT 1,
  `application_id` INT NULL,
  `api_credential_id` INT NULL,
  `application_authorization_version` INT NULL,
  `connected_website_id` INT NULL,
  `website_revision` INT NULL,
  `config_ciphertext` TEXT COLLATE utf8mb4_bin NULL,
  `created_by_user_id` INT NULL,
  `creation_request_id` VARCHAR(36) COLLATE utf8mb4_bin NULL,
  `creation_request_hash` VARCHAR(64) COLLATE utf8mb4_bin NULL,
  `activation_event_id` INT NULL,
  `test_delivery_id` VARCHAR(36) NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT (UTC_TIMESTAMP(3)),
  `updated_at` DATETIME(3) NOT NULL DEFAULT (UTC_TIMESTAMP(3)),
  `disabled_at` DATETIME(3) NULL,
  `revoked_at` DATETIME(3) NULL,
  `last_delivery_at` DATETIME(3) NULL,
  `last_status` INT NULL,
  PRIMARY KEY (`id`),
  UNIQUE KEY `uq_webhook_subscription_public_id` (`public_id`),
  UNIQUE KEY `uq_webhook_subscription_request` (`legal_entity_id`, `created_by_user_id`, `creation_request_id`),
  KEY `idx_webhook_subscription_status` (`legal_entity_id`, `status`, `id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Journals to be reversed on a given day, and the reversals made. No foreign key: a restore takes journals out and puts them back, and the day must outlast that.
CREATE TABLE IF NOT EXISTS `journal_auto_reverse` (
  `journal_entry_id` INT NOT NULL,
  `auto_reverse_date` DATETIME(3) NOT NULL,
  `reversed_at` DATETIME(3) NULL,
  `reversal_entry_id` INT NULL,
  PRIMARY KEY (`journal_entry_id`),
  KEY `idx_journal_auto_reverse_due` (`reversed_at`, `auto_reverse_date`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;
