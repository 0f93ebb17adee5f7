-- What an outside witness has yet to countersign of the audit trail.

-- Events that the outside witness has yet to sign.
CREATE TABLE IF NOT EXISTS `audit_witness_outbox` (
  `event_id` VARCHAR(128) COLLATE utf8mb4_bin NOT NULL,
  `checkpoint_json` TEXT NOT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (`event_id`),
  KEY `idx_audit_witness_created` (`created_at`, `event_id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;
