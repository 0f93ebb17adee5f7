-- The tables of single features. An older database gets each of them from here on its first use.

-- Amounts billed in advance that become revenue in equal monthly slices.
CREATE TABLE IF NOT EXISTS revenue_recognition_schedule (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  description VARCHAR(255) NOT NULL,
  source_type VARCHAR(40) NULL,
  source_id INT NULL,
  total_amount DECIMAL(18,2) NOT NULL,
  currency_code VARCHAR(8) NULL,
  deferred_account_id INT NOT NULL,
  revenue_account_id INT NOT NULL,
  start_date DATE NOT NULL,
  periods INT NOT NULL,
  method VARCHAR(30) NOT NULL DEFAULT 'straight-line',
  status VARCHAR(20) NOT NULL DEFAULT 'active',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  book_id INT NULL,
  INDEX idx_revrec_entity (legal_entity_id, status)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Each slice of revenue with its day and journal, owned by either a schedule or an obligation.
CREATE TABLE IF NOT EXISTS revenue_recognition_entry (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  schedule_id INT NULL,
  period_index INT NOT NULL,
  recognition_date DATE NOT NULL,
  amount DECIMAL(18,2) NOT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'pending',
  journal_entry_id INT NULL,
  posted_at DATETIME(3) NULL,
  obligation_id INT NULL,
  INDEX idx_revrec_entry_schedule (schedule_id),
  INDEX idx_revrec_entry_due (status, recognition_date),
  INDEX idx_revrec_entry_obligation (obligation_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Customer contracts whose price is spread over several promises.
CREATE TABLE IF NOT EXISTS revenue_contract (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  book_id INT NULL,
  customer_id INT NULL,
  contract_number VARCHAR(60) NOT NULL,
  total_transaction_price DECIMAL(18,2) NOT NULL,
  currency_code VARCHAR(8) NULL,
  start_date DATE NOT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'active',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  UNIQUE KEY uniq_revcontract_entity_number (legal_entity_id, contract_number),
  INDEX idx_revcontract_entity_status (legal_entity_id, status)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The promises of a contract, each with its share of the price and what was billed for it.
CREATE TABLE IF NOT EXISTS revenue_obligation (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  contract_id INT NOT NULL,
  name VARCHAR(255) NOT NULL,
  ssp DECIMAL(18,2) NOT NULL DEFAULT 0,
  allocated_amount DECIMAL(18,2) NOT NULL DEFAULT 0,
  method VARCHAR(20) NOT NULL DEFAULT 'ratable',
  start_date DATE NULL,
  periods INT NULL,
  deferred_account_id INT NOT NULL,
  revenue_account_id INT NOT NULL,
  contract_asset_account_id INT NULL,
  billed_to_date DECIMAL(18,2) NOT NULL DEFAULT 0,
  status VARCHAR(20) NOT NULL DEFAULT 'active',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  INDEX idx_revobligation_contract (contract_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Rules that spread the balance of one account over departments, branches or projects.
CREATE TABLE IF NOT EXISTS allocation_rule (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  name VARCHAR(255) NOT NULL,
  source_account_id INT NOT NULL,
  basis VARCHAR(20) NOT NULL DEFAULT 'fixed_percent',
  statistical_account_id INT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'active',
  frequency VARCHAR(20) NOT NULL DEFAULT 'monthly',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_allocation_rule_name (legal_entity_id, name),
  INDEX idx_allocation_rule_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Who receives a share under a rule, and how much weight it has.
CREATE TABLE IF NOT EXISTS allocation_target (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  rule_id INT NOT NULL,
  dimension_type VARCHAR(20) NOT NULL,
  dimension_id INT NOT NULL,
  weight DECIMAL(18,4) NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_allocation_target_rule (rule_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Measures that are not money, such as head count or floor area.
CREATE TABLE IF NOT EXISTS statistical_account (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  name VARCHAR(255) NOT NULL,
  unit VARCHAR(40) NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_statistical_account_name (legal_entity_id, name),
  INDEX idx_statistical_account_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What such a measure was for one department, branch or project in one month.
CREATE TABLE IF NOT EXISTS statistical_value (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  statistical_account_id INT NOT NULL,
  period_name VARCHAR(60) NOT NULL,
  dimension_type VARCHAR(20) NOT NULL,
  dimension_id INT NOT NULL,
  value DECIMAL(18,4) NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_statistical_value (statistical_account_id, period_name, dimension_type, dimension_id),
  INDEX idx_statistical_value_lookup (statistical_account_id, period_name)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Each posting of a rule for one month, with its journal and the journal that undid it.
CREATE TABLE IF NOT EXISTS allocation_run (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  rule_id INT NOT NULL,
  period_id INT NULL,
  period_name VARCHAR(60) NOT NULL,
  pool_amount DECIMAL(18,2) NOT NULL DEFAULT 0,
  journal_entry_id INT NULL,
  reversed_journal_entry_id INT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'posted',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_allocation_run_rule (rule_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What each receiver got in a posting.
CREATE TABLE IF NOT EXISTS allocation_run_line (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  run_id INT NOT NULL,
  dimension_type VARCHAR(20) NOT NULL,
  dimension_id INT NOT NULL,
  weight DECIMAL(18,4) NOT NULL DEFAULT 0,
  amount DECIMAL(18,2) NOT NULL DEFAULT 0,
  INDEX idx_allocation_run_line_run (run_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The costing side of a project: budget, contract value and the accounts of its unfinished work.
CREATE TABLE IF NOT EXISTS job (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  project_id INT NOT NULL,
  legal_entity_id INT NOT NULL,
  budget_cost DECIMAL(18,2) NOT NULL DEFAULT 0,
  budget_revenue DECIMAL(18,2) NOT NULL DEFAULT 0,
  contract_value DECIMAL(18,2) NOT NULL DEFAULT 0,
  status VARCHAR(20) NOT NULL DEFAULT 'active',
  start_date DATE NULL,
  end_date DATE NULL,
  wip_account_id INT NULL,
  revenue_account_id INT NULL,
  recognized_revenue_to_date DECIMAL(18,2) NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_job_project (project_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The budget of a job, task by task.
CREATE TABLE IF NOT EXISTS job_task (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  project_id INT NOT NULL,
  name VARCHAR(255) NOT NULL,
  budget_cost DECIMAL(18,2) NOT NULL DEFAULT 0,
  budget_revenue DECIMAL(18,2) NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_job_task_project (project_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Cost promised to others for a job but not booked yet.
CREATE TABLE IF NOT EXISTS job_commitment (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  project_id INT NOT NULL,
  description VARCHAR(255) NULL,
  reference VARCHAR(120) NULL,
  amount DECIMAL(18,2) NOT NULL DEFAULT 0,
  status VARCHAR(20) NOT NULL DEFAULT 'open',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_job_commitment_project (project_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Revenue booked for unfinished work, run by run.
CREATE TABLE IF NOT EXISTS job_wip_run (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  project_id INT NOT NULL,
  journal_entry_id INT NULL,
  reversed_journal_entry_id INT NULL,
  amount DECIMAL(18,2) NOT NULL DEFAULT 0,
  percent_complete DECIMAL(9,6) NOT NULL DEFAULT 0,
  status VARCHAR(20) NOT NULL DEFAULT 'posted',
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_job_wip_run_project (project_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Copies of deleted customers, vendors, products and the like, from which they can be brought back.
CREATE TABLE IF NOT EXISTS recycle_bin (
  id INT NOT NULL AUTO_INCREMENT,
  entity_type VARCHAR(80) NOT NULL,
  entity_id VARCHAR(64) NOT NULL,
  display_name VARCHAR(255) NULL,
  legal_entity_id INT NULL,
  payload_json JSON NOT NULL,
  deleted_by_user_id INT NULL,
  deleted_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  restored_at DATETIME(3) NULL,
  restored_entity_id VARCHAR(64) NULL,
  purged_at DATETIME(3) NULL,
  PRIMARY KEY (id),
  KEY idx_rb_type (entity_type),
  KEY idx_rb_active (restored_at, purged_at, deleted_at)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Moments to which a tenant's database can be taken back by name; kept in the hosted service's control database.
CREATE TABLE IF NOT EXISTS tenant_restore_points (
  id INT NOT NULL AUTO_INCREMENT,
  tenant_slug VARCHAR(80) NOT NULL,
  tenant_database_name VARCHAR(80) NOT NULL,
  marker_name VARCHAR(160) NOT NULL,
  target_time DATETIME(3) NOT NULL,
  binlog_file VARCHAR(255) NULL,
  binlog_position BIGINT NULL,
  note TEXT NULL,
  created_by VARCHAR(120) NULL,
  metadata_json LONGTEXT NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  UNIQUE KEY uq_trp_tenant_marker (tenant_slug, marker_name),
  KEY idx_trp_tenant_time (tenant_slug, target_time)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Rehearsals of restoring a tenant, and whether its books came back whole; kept in the control database too.
CREATE TABLE IF NOT EXISTS tenant_restore_drills (
  id INT NOT NULL AUTO_INCREMENT,
  tenant_slug VARCHAR(80) NOT NULL,
  source_database_name VARCHAR(80) NOT NULL,
  sandbox_database_name VARCHAR(80) NOT NULL,
  restore_point_id INT NULL,
  restore_target_at DATETIME(3) NOT NULL,
  status VARCHAR(20) NOT NULL,
  checksum_ok TINYINT(1) NULL,
  trial_balance_ok TINYINT(1) NULL,
  row_count_ok TINYINT(1) NULL,
  row_counts_json LONGTEXT NULL,
  error_message TEXT NULL,
  started_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  completed_at DATETIME(3) NULL,
  duration_ms INT NULL,
  PRIMARY KEY (id),
  KEY idx_trd_tenant_started (tenant_slug, started_at),
  KEY idx_trd_status (status)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What people have to do before a month is closed, who signed it off and on what evidence.
CREATE TABLE IF NOT EXISTS close_task (
  id INT NOT NULL AUTO_INCREMENT,
  legal_entity_id INT NOT NULL,
  period_name VARCHAR(60) NOT NULL,
  title VARCHAR(255) NOT NULL,
  description TEXT NULL,
  assigned_to_user_id INT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'pending',
  signed_off_by_user_id INT NULL,
  signed_off_at DATETIME(3) NULL,
  evidence TEXT NULL,
  sort_order INT NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  KEY idx_close_task_period (legal_entity_id, period_name)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Rounds in which a company tests its internal controls and signs for the outcome.
CREATE TABLE IF NOT EXISTS control_test_cycle (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  name VARCHAR(120) NOT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'in_progress',
  assertion_text TEXT NULL,
  attested_by_user_id INT NULL,
  attested_at DATETIME(3) NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  INDEX idx_control_cycle_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What the test of each control found, by the program and by the reviewer.
CREATE TABLE IF NOT EXISTS control_test_result (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  cycle_id INT NOT NULL,
  control_id VARCHAR(60) NOT NULL,
  tsc VARCHAR(60) NOT NULL,
  title VARCHAR(255) NOT NULL,
  owner VARCHAR(80) NULL,
  frequency VARCHAR(20) NULL,
  automated_pass BOOLEAN NOT NULL DEFAULT FALSE,
  automated_detail TEXT NULL,
  disposition VARCHAR(20) NOT NULL DEFAULT 'not_tested',
  notes TEXT NULL,
  exception_reason TEXT NULL,
  tested_by_user_id INT NULL,
  tested_at DATETIME(3) NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_control_result (cycle_id, control_id),
  INDEX idx_control_result_cycle (cycle_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What a company counts as an unusual posting.
CREATE TABLE IF NOT EXISTS anomaly_policy (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL UNIQUE,
  out_of_policy_amount_threshold DECIMAL(18,2) NOT NULL DEFAULT 10000,
  duplicate_payment_window_days INT NOT NULL DEFAULT 3,
  business_hours_start INT NOT NULL DEFAULT 8,
  business_hours_end INT NOT NULL DEFAULT 18,
  flag_threshold INT NOT NULL DEFAULT 25,
  flagged_pairs_json JSON NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  flag_weekends BOOLEAN NOT NULL DEFAULT TRUE
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Posted journals that looked unusual, and what a reviewer made of them.
CREATE TABLE IF NOT EXISTS transaction_exception (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  journal_entry_id INT NOT NULL,
  reference_type VARCHAR(60) NULL,
  reference_id INT NULL,
  score INT NOT NULL,
  triggers_json JSON NOT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'open',
  disposition_notes TEXT NULL,
  disposition_by_user_id INT NULL,
  disposition_at DATETIME(3) NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  UNIQUE KEY uq_txn_exception_journal (journal_entry_id),
  INDEX idx_txn_exception_entity_status (legal_entity_id, status)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Evidence that the auditor asked the company for.
CREATE TABLE IF NOT EXISTS pbc_request (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  legal_entity_id INT NOT NULL,
  title VARCHAR(255) NOT NULL,
  description TEXT NULL,
  status VARCHAR(20) NOT NULL DEFAULT 'requested',
  requested_by_user_id INT NOT NULL,
  assigned_to_user_id INT NULL,
  due_date DATE NULL,
  accepted_by_user_id INT NULL,
  accepted_at DATETIME(3) NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  INDEX idx_pbc_request_entity_status (legal_entity_id, status)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The files handed in for such a request.
CREATE TABLE IF NOT EXISTS pbc_request_attachment (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  pbc_request_id INT NOT NULL,
  file_name VARCHAR(255) NOT NULL,
  mime_type VARCHAR(120) NOT NULL,
  size_bytes INT NOT NULL,
  content_base64 LONGTEXT NOT NULL,
  uploaded_by_user_id INT NOT NULL,
  uploaded_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  INDEX idx_pbc_attachment_request (pbc_request_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Sign-ins that are on their way to an outside provider; each may come back once within ten minutes.
CREATE TABLE IF NOT EXISTS pending_sso_auth (
  id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
  state VARCHAR(255) COLLATE utf8mb4_bin NOT NULL,
  code_verifier VARCHAR(255) NOT NULL,
  nonce VARCHAR(255) NOT NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  expires_at DATETIME(3) NOT NULL,
  consumed_at DATETIME(3) NULL,
  UNIQUE KEY uq_pending_sso_auth_state (state),
  INDEX idx_pending_sso_auth_expiry (expires_at)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- SAML sign-in requests that still wait for their one answer.
CREATE TABLE IF NOT EXISTS pending_saml_authn_request (
  request_id VARCHAR(255) COLLATE utf8mb4_bin NOT NULL PRIMARY KEY,
  issue_instant VARCHAR(255) NOT NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  expires_at DATETIME(3) NOT NULL,
  claim_token CHAR(64) COLLATE utf8mb4_bin NULL,
  claimed_at DATETIME(3) NULL,
  INDEX idx_pending_saml_authn_expiry (expires_at)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The end of the chain as it was fixed on a day.
CREATE TABLE IF NOT EXISTS `audit_anchor_log` (
  `id` INT AUTO_INCREMENT PRIMARY KEY,
  `anchor_date` DATE NOT NULL,
  `audit_head_hash` CHAR(64) NOT NULL,
  `anchor_hash` CHAR(64) NOT NULL,
  `external_ref` VARCHAR(255) NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  UNIQUE KEY `uq_audit_anchor_date` (`anchor_date`),
  KEY `idx_audit_anchor_created` (`created_at`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Failures of the program, for whoever keeps it running.
CREATE TABLE IF NOT EXISTS `error_log` (
  `id` BIGINT AUTO_INCREMENT PRIMARY KEY,
  `occurred_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `request_id` VARCHAR(64) NULL,
  `method` VARCHAR(10) NULL,
  `path` VARCHAR(512) NULL,
  `status` INT NULL,
  `code` VARCHAR(80) NULL,
  `message` VARCHAR(1024) NULL,
  `stack` TEXT NULL,
  `actor_id` INT NULL,
  KEY `idx_err_occurred` (`occurred_at`),
  KEY `idx_err_status` (`status`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What a browser must answer to prove a passkey. Each works once, within two minutes.
CREATE TABLE IF NOT EXISTS `webauthn_challenge` (
  `id` INT AUTO_INCREMENT PRIMARY KEY,
  `challenge` VARCHAR(255) COLLATE utf8mb4_bin NOT NULL,
  `type` VARCHAR(20) NOT NULL,
  `user_id` INT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `expires_at` DATETIME(3) NOT NULL,
  `consumed_at` DATETIME(3) NULL,
  UNIQUE KEY `uq_webauthn_challenge` (`challenge`),
  KEY `idx_webauthn_challenge_expiry` (`expires_at`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Journals that are written anew every day, week, month, quarter or year.
CREATE TABLE IF NOT EXISTS `recurring_transaction` (
  `id` INT AUTO_INCREMENT PRIMARY KEY,
  `legal_entity_id` INT NULL,
  `kind` VARCHAR(32) NOT NULL DEFAULT 'journal',
  `name` VARCHAR(200) NOT NULL,
  `payload_json` JSON NOT NULL,
  `frequency` VARCHAR(16) NOT NULL,
  `interval_count` INT NOT NULL DEFAULT 1,
  `start_date` DATE NOT NULL,
  `next_run_date` DATE NOT NULL,
  `end_date` DATE NULL,
  `auto_post` BOOLEAN NOT NULL DEFAULT 0,
  `status` VARCHAR(16) NOT NULL DEFAULT 'active',
  `run_count` INT NOT NULL DEFAULT 0,
  `last_run_at` DATETIME(3) NULL,
  `created_by_user_id` INT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `updated_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  KEY `idx_recurring_transaction_due` (`status`, `next_run_date`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Customers' WhatsApp numbers, and whether they agreed to get messages there.
CREATE TABLE IF NOT EXISTS customer_whatsapp_pref (
  id INT NOT NULL AUTO_INCREMENT,
  legal_entity_id INT NULL,
  customer_id INT NOT NULL,
  whatsapp_number VARCHAR(20) NULL,
  opted_in TINYINT(1) NOT NULL DEFAULT 0,
  opted_in_at DATETIME(3) NULL,
  opted_in_by_user_id INT NULL,
  opted_out_at DATETIME(3) NULL,
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  UNIQUE KEY uq_customer_whatsapp_pref_customer (customer_id),
  KEY idx_customer_whatsapp_pref_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Every account balance sent to a customer by WhatsApp, and every one that could not be sent.
CREATE TABLE IF NOT EXISTS customer_statement_delivery (
  id INT NOT NULL AUTO_INCREMENT,
  legal_entity_id INT NULL,
  customer_id INT NOT NULL,
  amount DECIMAL(18,2) NULL,
  currency_code VARCHAR(8) NULL,
  status VARCHAR(16) NOT NULL,
  error_message VARCHAR(500) NULL,
  sent_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  KEY idx_customer_statement_delivery_customer (customer_id, sent_at)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The company workspaces of the hosted service: address, database and where each stands between set-up and deletion.
CREATE TABLE IF NOT EXISTS `tenant_registry` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `slug` VARCHAR(80) COLLATE utf8mb4_bin NOT NULL,
  `display_name` VARCHAR(255) NOT NULL,
  `database_name` VARCHAR(80) COLLATE utf8mb4_bin NOT NULL,
  `status` VARCHAR(20) NOT NULL DEFAULT 'provisioning',
  `region` VARCHAR(40) NULL,
  `error_message` TEXT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `updated_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  `provisioned_at` DATETIME(3) NULL,
  `schema_version` VARCHAR(120) NULL,
  `last_migrated_at` DATETIME(3) NULL,
  `suspended_at` DATETIME(3) NULL,
  `deletion_requested_at` DATETIME(3) NULL,
  PRIMARY KEY (`id`),
  UNIQUE KEY `uq_tenant_slug` (`slug`),
  UNIQUE KEY `uq_tenant_database_name` (`database_name`),
  KEY `idx_tenant_status` (`status`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Further addresses under which a workspace is reached.
CREATE TABLE IF NOT EXISTS `tenant_domain_alias` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `alias_slug` VARCHAR(80) COLLATE utf8mb4_bin NOT NULL,
  `tenant_id` INT NOT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (`id`),
  UNIQUE KEY `uq_tenant_domain_alias_slug` (`alias_slug`),
  KEY `idx_tenant_domain_alias_tenant` (`tenant_id`),
  CONSTRAINT `fk_tenant_domain_alias_tenant` FOREIGN KEY (`tenant_id`) REFERENCES `tenant_registry` (`id`) ON DELETE CASCADE
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- What the owners of the hosted service changed on a workspace, and why.
CREATE TABLE IF NOT EXISTS `platform_admin_events` (
  `id` BIGINT UNSIGNED NOT NULL AUTO_INCREMENT,
  `actor_user_id` INT NOT NULL,
  `actor_name` VARCHAR(160) NOT NULL,
  `tenant_id` INT NOT NULL,
  `tenant_slug` VARCHAR(80) NOT NULL,
  `action` VARCHAR(40) NOT NULL,
  `reason` VARCHAR(500) NOT NULL,
  `before_json` JSON NOT NULL,
  `after_json` JSON NOT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (`id`),
  KEY `idx_platform_events_tenant` (`tenant_id`, `id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Every attempt to bring a workspace's database to a new release.
CREATE TABLE IF NOT EXISTS `fleet_migration_runs` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `run_id` VARCHAR(64) NOT NULL,
  `tenant_id` INT NOT NULL,
  `wave_percent` INT NOT NULL,
  `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
  `error_message` TEXT NULL,
  `started_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `finished_at` DATETIME(3) NULL,
  PRIMARY KEY (`id`),
  KEY `idx_fleet_run` (`run_id`),
  KEY `idx_fleet_tenant` (`tenant_id`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- How many workspaces there were at one moment, and in which state.
CREATE TABLE IF NOT EXISTS `tenant_metric_snapshot` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `taken_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `tenant_count` INT NOT NULL,
  `status_mix_json` JSON NOT NULL,
  PRIMARY KEY (`id`),
  KEY `idx_snapshot_taken_at` (`taken_at`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Reminders sent to customers who are overdue; they stay when the customer goes.
CREATE TABLE IF NOT EXISTS `dunning_reminder` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `legal_entity_id` INT NULL,
  `customer_id` INT NOT NULL,
  `invoice_id` INT NULL,
  `stage` VARCHAR(24) NOT NULL,
  `channel` VARCHAR(24) NOT NULL DEFAULT 'manual',
  `note` VARCHAR(500) NULL,
  `amount` DECIMAL(18, 2) NULL,
  `sent_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `sent_by_user_id` INT NULL,
  PRIMARY KEY (`id`),
  KEY `idx_dunning_reminder_customer` (`customer_id`, `sent_at`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Invoices that are issued again and again, with the day on which the next one is due.
CREATE TABLE IF NOT EXISTS `recurring_invoice` (
  `id` INT NOT NULL AUTO_INCREMENT,
  `legal_entity_id` INT NULL,
  `customer_id` INT NOT NULL,
  `name` VARCHAR(200) NOT NULL,
  `template_json` JSON NOT NULL,
  `frequency` VARCHAR(16) NOT NULL,
  `interval_count` INT NOT NULL DEFAULT 1,
  `start_date` DATE NOT NULL,
  `next_run_date` DATE NOT NULL,
  `end_date` DATE NULL,
  `status` VARCHAR(16) NOT NULL DEFAULT 'active',
  `run_count` INT NOT NULL DEFAULT 0,
  `last_run_at` DATETIME(3) NULL,
  `created_by_user_id` INT NULL,
  `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  `updated_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  PRIMARY KEY (`id`),
  KEY `idx_recurring_invoice_due` (`status`, `next_run_date`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- The numbered notes that explain a company's financial statements.
CREATE TABLE IF NOT EXISTS financial_statement_note (
  id INT NOT NULL AUTO_INCREMENT,
  legal_entity_id INT NOT NULL,
  note_number INT NOT NULL,
  title VARCHAR(255) NOT NULL,
  body TEXT NOT NULL,
  applies_to VARCHAR(60) NULL,
  sort_order INT NOT NULL DEFAULT 0,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  UNIQUE KEY uq_note_entity_number (legal_entity_id, note_number),
  KEY idx_note_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;

-- Accounts that a person has assigned to another line of the statutory filing than their name suggests.
CREATE TABLE IF NOT EXISTS account_statutory_tag (
  id INT NOT NULL AUTO_INCREMENT,
  legal_entity_id INT NOT NULL,
  account_id INT NOT NULL,
  taxonomy VARCHAR(40) NOT NULL DEFAULT 'us-gaap-2024',
  concept VARCHAR(120) NOT NULL,
  updated_by_user_id INT NULL,
  created_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  updated_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3) ON UPDATE CURRENT_TIMESTAMP(3),
  PRIMARY KEY (id),
  UNIQUE KEY uniq_account_statutory_tag (legal_entity_id, account_id, taxonomy),
  KEY idx_account_statutory_tag_entity (legal_entity_id)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_unicode_ci;
