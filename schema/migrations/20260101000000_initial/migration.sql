-- CreateTable
CREATE TABLE `FixedAsset` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `assetNumber` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `acquisitionDate` DATETIME(3) NULL,
    `acquisitionCost` DECIMAL(18, 2) NULL,
    `currencyId` INTEGER NULL,
    `method` VARCHAR(30) NOT NULL DEFAULT 'straightLine',
    `usefulLifeMonths` INTEGER NULL,
    `salvageValue` DECIMAL(18, 2) NULL,
    `disposedAt` DATETIME(3) NULL,
    `disposalProceeds` DECIMAL(18, 2) NULL,
    `disposalMethod` VARCHAR(20) NULL,
    `disposalNote` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `FixedAsset_legalEntityId_status_assetNumber_idx`(`legalEntityId`, `status`, `assetNumber`),
    UNIQUE INDEX `FixedAsset_legalEntityId_assetNumber_key`(`legalEntityId`, `assetNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `DepreciationEntry` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `fixedAssetId` INTEGER NOT NULL,
    `periodId` INTEGER NULL,
    `entryDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `journalEntryId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `DepreciationEntry_fixedAssetId_entryDate_idx`(`fixedAssetId`, `entryDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Lease` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `leaseNumber` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `lessor` VARCHAR(191) NULL,
    `classification` VARCHAR(20) NOT NULL DEFAULT 'operating',
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `commencementDate` DATETIME(3) NOT NULL,
    `endDate` DATETIME(3) NULL,
    `discountRate` DECIMAL(18, 12) NOT NULL,
    `currencyId` INTEGER NULL,
    `initialLiability` DECIMAL(18, 2) NULL,
    `initialRouAsset` DECIMAL(18, 2) NULL,
    `commencedAt` DATETIME(3) NULL,
    `terminatedAt` DATETIME(3) NULL,
    `terminationGainLoss` DECIMAL(18, 2) NULL,
    `note` TEXT NULL,

    INDEX `Lease_legalEntityId_status_leaseNumber_idx`(`legalEntityId`, `status`, `leaseNumber`),
    UNIQUE INDEX `Lease_legalEntityId_leaseNumber_key`(`legalEntityId`, `leaseNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `LeasePayment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `leaseId` INTEGER NOT NULL,
    `sequence` INTEGER NOT NULL,
    `dueDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `paymentType` VARCHAR(20) NOT NULL DEFAULT 'fixed',

    UNIQUE INDEX `LeasePayment_leaseId_sequence_key`(`leaseId`, `sequence`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `LeaseScheduleRow` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `leaseId` INTEGER NOT NULL,
    `periodIndex` INTEGER NOT NULL,
    `periodDate` DATETIME(3) NOT NULL,
    `openingLiability` DECIMAL(18, 2) NOT NULL,
    `interest` DECIMAL(18, 2) NOT NULL,
    `payment` DECIMAL(18, 2) NOT NULL,
    `principal` DECIMAL(18, 2) NOT NULL,
    `closingLiability` DECIMAL(18, 2) NOT NULL,
    `rouAmortization` DECIMAL(18, 2) NOT NULL,
    `rouCarrying` DECIMAL(18, 2) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `journalEntryId` INTEGER NULL,
    `postedAt` DATETIME(3) NULL,

    INDEX `LeaseScheduleRow_status_periodDate_idx`(`status`, `periodDate`),
    UNIQUE INDEX `LeaseScheduleRow_leaseId_periodIndex_key`(`leaseId`, `periodIndex`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Project` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Project_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Budget` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `projectId` INTEGER NULL,
    `name` VARCHAR(191) NOT NULL,
    `startDate` DATETIME(3) NOT NULL,
    `endDate` DATETIME(3) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Budget_legalEntityId_startDate_idx`(`legalEntityId`, `startDate`),
    UNIQUE INDEX `Budget_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BudgetLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `budgetId` INTEGER NOT NULL,
    `accountId` INTEGER NOT NULL,
    `periodId` INTEGER NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AiAgentTask` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `createdByUserId` INTEGER NULL,
    `title` VARCHAR(191) NOT NULL,
    `description` TEXT NOT NULL,
    `schedule` VARCHAR(60) NOT NULL DEFAULT 'daily',
    `active` BOOLEAN NOT NULL DEFAULT true,
    `lastRunAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AiAgentTask_organizationId_createdAt_id_idx`(`organizationId`, `createdAt`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankDeposit` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `depositNumber` VARCHAR(191) NOT NULL,
    `bankAccountId` INTEGER NOT NULL,
    `depositDate` DATETIME(3) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `totalAmount` DECIMAL(18, 2) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `BankDeposit_bankAccountId_depositDate_idx`(`bankAccountId`, `depositDate`),
    UNIQUE INDEX `BankDeposit_legalEntityId_depositNumber_key`(`legalEntityId`, `depositNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankDepositLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `bankDepositId` INTEGER NOT NULL,
    `arReceiptId` INTEGER NOT NULL,

    UNIQUE INDEX `BankDepositLine_arReceiptId_key`(`arReceiptId`),
    INDEX `BankDepositLine_bankDepositId_idx`(`bankDepositId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankTransfer` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `transferNumber` VARCHAR(191) NOT NULL,
    `fromBankAccountId` INTEGER NOT NULL,
    `toBankAccountId` INTEGER NOT NULL,
    `transferDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `BankTransfer_fromBankAccountId_transferDate_idx`(`fromBankAccountId`, `transferDate`),
    INDEX `BankTransfer_toBankAccountId_transferDate_idx`(`toBankAccountId`, `transferDate`),
    UNIQUE INDEX `BankTransfer_legalEntityId_transferNumber_key`(`legalEntityId`, `transferNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SafeCashExchange` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `exchangeNumber` VARCHAR(191) NOT NULL,
    `exchangeDate` DATETIME(3) NOT NULL,
    `fromCurrencyId` INTEGER NOT NULL,
    `toCurrencyId` INTEGER NOT NULL,
    `fromAmount` DECIMAL(18, 2) NOT NULL,
    `toAmount` DECIMAL(18, 2) NOT NULL,
    `bookAmountDefault` DECIMAL(18, 2) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `notes` VARCHAR(500) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SafeCashExchange_legalEntityId_exchangeDate_idx`(`legalEntityId`, `exchangeDate`),
    UNIQUE INDEX `SafeCashExchange_legalEntityId_exchangeNumber_key`(`legalEntityId`, `exchangeNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankCashMovement` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `movementNumber` VARCHAR(191) NOT NULL,
    `movementDate` DATETIME(3) NOT NULL,
    `bankAccountId` INTEGER NOT NULL,
    `direction` VARCHAR(20) NOT NULL DEFAULT 'inbound',
    `sourceKind` VARCHAR(20) NOT NULL DEFAULT 'safe',
    `glAccountId` INTEGER NULL,
    `currencyId` INTEGER NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `BankCashMovement_legalEntityId_movementDate_idx`(`legalEntityId`, `movementDate`),
    INDEX `BankCashMovement_bankAccountId_movementDate_idx`(`bankAccountId`, `movementDate`),
    UNIQUE INDEX `BankCashMovement_legalEntityId_movementNumber_key`(`legalEntityId`, `movementNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CashCount` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `countNumber` VARCHAR(191) NOT NULL,
    `countDate` DATETIME(3) NOT NULL,
    `kind` VARCHAR(20) NOT NULL DEFAULT 'count',
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `countedByName` VARCHAR(160) NULL,
    `countedById` INTEGER NULL,
    `approvedById` INTEGER NULL,
    `postedAt` DATETIME(3) NULL,
    `journalEntryId` INTEGER NULL,
    `notes` VARCHAR(500) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `CashCount_legalEntityId_countDate_idx`(`legalEntityId`, `countDate`),
    UNIQUE INDEX `CashCount_legalEntityId_countNumber_key`(`legalEntityId`, `countNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CashCountLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `cashCountId` INTEGER NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `expectedAmount` DECIMAL(18, 2) NOT NULL,
    `countedAmount` DECIMAL(18, 2) NOT NULL,
    `varianceAmount` DECIMAL(18, 2) NOT NULL,
    `denominations` JSON NULL,
    `notes` VARCHAR(300) NULL,

    UNIQUE INDEX `CashCountLine_cashCountId_currencyId_key`(`cashCountId`, `currencyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankFeedConnection` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `bankAccountId` INTEGER NOT NULL,
    `provider` VARCHAR(40) NOT NULL,
    `institutionName` VARCHAR(191) NULL,
    `externalAccountId` VARCHAR(191) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'connected',
    `lastSyncedAt` DATETIME(3) NULL,
    `lastSyncResult` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    UNIQUE INDEX `BankFeedConnection_bankAccountId_key`(`bankAccountId`),
    INDEX `BankFeedConnection_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SpendingPlan` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `category` VARCHAR(64) NULL,
    `notes` TEXT NULL,
    `estimatedCost` DECIMAL(18, 2) NOT NULL,
    `priority` INTEGER NOT NULL DEFAULT 100,
    `targetDate` DATETIME(3) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'planned',
    `decidedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `SpendingPlan_legalEntityId_priority_idx`(`legalEntityId`, `priority`),
    UNIQUE INDEX `SpendingPlan_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BookUnlockSession` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `bookId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `sessionId` VARCHAR(32) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `unlockedAt` DATETIME(3) NOT NULL,
    `lastActivityAt` DATETIME(3) NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `BookUnlockSession_bookId_userId_sessionId_key`(`bookId`, `userId`, `sessionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Contact` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `originKey` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `classificationId` INTEGER NULL,
    `kind` VARCHAR(20) NOT NULL DEFAULT 'unknown',
    `displayName` VARCHAR(191) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Contact_originKey_key`(`originKey`),
    INDEX `Contact_legalEntityId_displayName_idx`(`legalEntityId`, `displayName`),
    INDEX `Contact_classificationId_idx`(`classificationId`),
    INDEX `Contact_createdByUserId_idx`(`createdByUserId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ContactClassification` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `originKey` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `name` VARCHAR(100) CHARACTER SET utf8mb4 COLLATE utf8mb4_0900_as_ci NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `ContactClassification_legalEntityId_name_key`(`legalEntityId`, `name`),
    UNIQUE INDEX `ContactClassification_legalEntityId_originKey_key`(`legalEntityId`, `originKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ContactSourceIdentity` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `contactId` INTEGER NOT NULL,
    `sourceType` VARCHAR(32) NOT NULL,
    `issuer` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `externalSubject` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ContactSourceIdentity_contactId_idx`(`contactId`),
    INDEX `ContactSourceIdentity_createdByUserId_idx`(`createdByUserId`),
    UNIQUE INDEX `ContactSourceIdentity_source_key`(`legalEntityId`, `sourceType`, `issuer`, `externalSubject`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Party` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `contactId` INTEGER NULL,
    `mergedIntoId` INTEGER NULL,
    `kind` VARCHAR(20) NOT NULL DEFAULT 'person',
    `displayName` VARCHAR(200) NOT NULL,
    `legalName` VARCHAR(200) NULL,
    `industry` VARCHAR(191) NULL,
    `source` VARCHAR(191) NULL,
    `notes` MEDIUMTEXT NULL,
    `customFields` JSON NULL,
    `ownerUserId` INTEGER NULL,
    `marketerUserId` INTEGER NULL,
    `createdByUserId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Party_legalEntityId_displayName_idx`(`legalEntityId`, `displayName`),
    INDEX `Party_legalEntityId_mergedIntoId_displayName_idx`(`legalEntityId`, `mergedIntoId`, `displayName`),
    INDEX `Party_contactId_idx`(`contactId`),
    INDEX `Party_mergedIntoId_idx`(`mergedIntoId`),
    INDEX `Party_ownerUserId_idx`(`ownerUserId`),
    INDEX `Party_marketerUserId_idx`(`marketerUserId`),
    INDEX `Party_createdByUserId_idx`(`createdByUserId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartyRole` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `role` VARCHAR(20) NOT NULL,
    `effectiveUntil` DATETIME(3) NULL,

    INDEX `PartyRole_legalEntityId_role_effectiveUntil_idx`(`legalEntityId`, `role`, `effectiveUntil`),
    UNIQUE INDEX `PartyRole_partyId_role_key`(`partyId`, `role`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartyContactPoint` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `kind` VARCHAR(16) NOT NULL,
    `value` VARCHAR(320) NOT NULL,
    `normalizedValue` VARCHAR(750) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `label` VARCHAR(80) NULL,
    `isPrimary` BOOLEAN NOT NULL DEFAULT false,

    INDEX `PartyContactPoint_legalEntityId_kind_normalizedValue_idx`(`legalEntityId`, `kind`, `normalizedValue`(100)),
    UNIQUE INDEX `PartyContactPoint_partyId_kind_normalizedValue_key`(`partyId`, `kind`, `normalizedValue`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartyAddress` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `kind` VARCHAR(20) NOT NULL DEFAULT 'main',
    `label` VARCHAR(80) NULL,
    `line1` VARCHAR(1000) NOT NULL,
    `line2` VARCHAR(500) NULL,
    `city` VARCHAR(191) NULL,
    `province` VARCHAR(191) NULL,
    `country` VARCHAR(191) NULL,
    `postalCode` VARCHAR(191) NULL,
    `isPrimary` BOOLEAN NOT NULL DEFAULT false,

    INDEX `PartyAddress_partyId_idx`(`partyId`),
    INDEX `PartyAddress_legalEntityId_idx`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartyTag` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `tagId` INTEGER NOT NULL,

    INDEX `PartyTag_tagId_idx`(`tagId`),
    INDEX `PartyTag_legalEntityId_idx`(`legalEntityId`),
    UNIQUE INDEX `PartyTag_partyId_tagId_key`(`partyId`, `tagId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartyRelationship` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `fromPartyId` INTEGER NOT NULL,
    `toPartyId` INTEGER NOT NULL,
    `kind` VARCHAR(20) NOT NULL,
    `title` VARCHAR(120) NULL,

    INDEX `PartyRelationship_toPartyId_idx`(`toPartyId`),
    INDEX `PartyRelationship_legalEntityId_idx`(`legalEntityId`),
    UNIQUE INDEX `PartyRelationship_fromPartyId_toPartyId_kind_key`(`fromPartyId`, `toPartyId`, `kind`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartySourceIdentity` (
    `id` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `provider` VARCHAR(40) NOT NULL,
    `sourceKey` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `accountHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `sourceResourceName` VARCHAR(191) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lastSeenAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `PartySourceIdentity_partyId_idx`(`partyId`),
    UNIQUE INDEX `PartySourceIdentity_legalEntityId_provider_sourceKey_key`(`legalEntityId`, `provider`, `sourceKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GoogleContactConnection` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `googleSubject` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `email` VARCHAR(320) NOT NULL,
    `displayName` VARCHAR(191) NULL,
    `credentialsCiphertext` MEDIUMTEXT NOT NULL,
    `grantedScopes` TEXT NOT NULL,
    `connectedAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lastImportedAt` DATETIME(3) NULL,
    `lastExportedAt` DATETIME(3) NULL,
    `lastErrorAt` DATETIME(3) NULL,
    `lastErrorCode` VARCHAR(64) NULL,

    INDEX `GoogleContactConnection_userId_idx`(`userId`),
    UNIQUE INDEX `GoogleContactConnection_legalEntityId_userId_key`(`legalEntityId`, `userId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GoogleContactOAuthState` (
    `id` VARCHAR(36) NOT NULL,
    `stateHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `actorUserId` INTEGER NOT NULL,
    `googleSubjectHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `tenantSlug` VARCHAR(48) NULL,
    `redirectUri` TEXT NOT NULL,
    `codeVerifierCiphertext` TEXT NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `GoogleContactOAuthState_stateHash_key`(`stateHash`),
    INDEX `GoogleContactOAuthState_expiresAt_idx`(`expiresAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GoogleOAuthRevocation` (
    `id` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `connectionId` INTEGER NOT NULL,
    `connectionAt` DATETIME(3) NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `credentialsCiphertext` MEDIUMTEXT NOT NULL,
    `attempts` INTEGER NOT NULL DEFAULT 0,
    `nextAttemptAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `leaseToken` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `leaseUntil` DATETIME(3) NULL,
    `lastErrorCode` VARCHAR(64) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `GoogleOAuthRevocation_userId_legalEntityId_idx`(`userId`, `legalEntityId`),
    INDEX `GoogleOAuthRevocation_connectionId_connectionAt_idx`(`connectionId`, `connectionAt`),
    INDEX `GoogleOAuthRevocation_createdAt_idx`(`createdAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WorkflowPolicy` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(120) NOT NULL,
    `actionKey` VARCHAR(60) NOT NULL,
    `conditions` JSON NOT NULL,
    `steps` JSON NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,

    INDEX `WorkflowPolicy_legalEntityId_actionKey_isActive_idx`(`legalEntityId`, `actionKey`, `isActive`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WorkflowRequest` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `policyId` INTEGER NOT NULL,
    `policyVersion` INTEGER NOT NULL,
    `actionKey` VARCHAR(60) NOT NULL,
    `targetType` VARCHAR(40) NOT NULL,
    `targetId` INTEGER NOT NULL,
    `fingerprint` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `documentLabel` VARCHAR(191) NOT NULL,
    `snapshot` JSON NOT NULL,
    `steps` JSON NOT NULL,
    `requesterUserId` INTEGER NULL,
    `reason` VARCHAR(1000) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `currentStep` INTEGER NOT NULL DEFAULT 0,
    `delegatedToUserId` INTEGER NULL,
    `stepDueAt` DATETIME(3) NULL,
    `lastReminderAt` DATETIME(3) NULL,
    `approvedAt` DATETIME(3) NULL,
    `consumedAt` DATETIME(3) NULL,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `WorkflowRequest_legalEntityId_status_idx`(`legalEntityId`, `status`),
    INDEX `WorkflowRequest_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `WorkflowRequest_status_stepDueAt_idx`(`status`, `stepDueAt`),
    UNIQUE INDEX `WorkflowRequest_policyId_policyVersion_targetId_fingerprint_key`(`policyId`, `policyVersion`, `targetId`, `fingerprint`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WorkflowApprovalEvent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `requestId` INTEGER NOT NULL,
    `stepIndex` INTEGER NOT NULL,
    `kind` VARCHAR(20) NOT NULL,
    `actorUserId` INTEGER NULL,
    `reason` VARCHAR(1000) NULL,
    `details` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmPipeline` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(100) NOT NULL,
    `kind` VARCHAR(20) NOT NULL,
    `isDefault` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,

    INDEX `CrmPipeline_legalEntityId_kind_idx`(`legalEntityId`, `kind`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmPipelineStage` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `pipelineId` INTEGER NOT NULL,
    `key` VARCHAR(24) NOT NULL,
    `name` VARCHAR(100) NOT NULL,
    `position` INTEGER NOT NULL,
    `probability` INTEGER NOT NULL,
    `outcome` VARCHAR(20) NOT NULL DEFAULT 'open',
    `requiredFields` JSON NULL,
    `allowedFromKeys` JSON NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    UNIQUE INDEX `CrmPipelineStage_pipelineId_key_key`(`pipelineId`, `key`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `crm_lead` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legal_entity_id` INTEGER NOT NULL,
    `contact_id` INTEGER NULL,
    `party_id` INTEGER NULL,
    `pipeline_id` INTEGER NULL,
    `stage_id` INTEGER NULL,
    `stage` VARCHAR(24) NOT NULL DEFAULT 'new',
    `status` VARCHAR(20) NOT NULL DEFAULT 'new',
    `campaign_id` INTEGER NULL,
    `name` VARCHAR(200) NOT NULL,
    `company` VARCHAR(200) NULL,
    `email` VARCHAR(200) NULL,
    `phone` VARCHAR(64) NULL,
    `source` VARCHAR(64) NULL,
    `source_id` INTEGER NULL,
    `owner_user_id` INTEGER NULL,
    `score` INTEGER NOT NULL DEFAULT 0,
    `priority` VARCHAR(20) NOT NULL DEFAULT 'normal',
    `estimated_value` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `currency_id` INTEGER NULL,
    `follow_up_at` DATETIME(3) NULL,
    `expected_close_date` DATETIME(3) NULL,
    `notes` VARCHAR(1000) NULL,
    `custom_fields` JSON NOT NULL,
    `outcome_reason` VARCHAR(2000) NULL,
    `customer_id` INTEGER NULL,
    `converted_at` DATETIME(3) NULL,
    `created_by_user_id` INTEGER NULL,
    `is_active` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updated_at` DATETIME(3) NOT NULL,

    INDEX `crm_lead_legal_entity_id_is_active_updated_at_idx`(`legal_entity_id`, `is_active`, `updated_at`),
    INDEX `crm_lead_legal_entity_id_created_at_idx`(`legal_entity_id`, `created_at`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmOpportunity` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NULL,
    `customerId` INTEGER NOT NULL,
    `pipelineId` INTEGER NULL,
    `stageId` INTEGER NULL,
    `stage` VARCHAR(24) NOT NULL,
    `outcome` VARCHAR(20) NOT NULL DEFAULT 'open',
    `probability` INTEGER NOT NULL DEFAULT 0,
    `currencyId` INTEGER NOT NULL,
    `campaignId` INTEGER NULL,
    `name` VARCHAR(200) NOT NULL,
    `expectedAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `expectedCloseDate` DATETIME(3) NULL,
    `ownerUserId` INTEGER NULL,
    `priority` VARCHAR(20) NOT NULL DEFAULT 'normal',
    `notes` TEXT NULL,
    `nextStep` VARCHAR(1000) NULL,
    `customFields` JSON NOT NULL,
    `outcomeReason` VARCHAR(2000) NULL,
    `closedAt` DATETIME(3) NULL,
    `sourceLeadId` INTEGER NULL,
    `createdByUserId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `CrmOpportunity_sourceLeadId_key`(`sourceLeadId`),
    INDEX `CrmOpportunity_legalEntityId_isActive_updatedAt_idx`(`legalEntityId`, `isActive`, `updatedAt`),
    INDEX `CrmOpportunity_legalEntityId_outcome_expectedCloseDate_idx`(`legalEntityId`, `outcome`, `expectedCloseDate`),
    INDEX `CrmOpportunity_legalEntityId_outcome_closedAt_idx`(`legalEntityId`, `outcome`, `closedAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmOpportunityProduct` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `opportunityId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL DEFAULT 1,
    `unitPrice` DECIMAL(18, 2) NOT NULL,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmStageHistory` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `entityType` VARCHAR(20) NOT NULL,
    `entityId` INTEGER NOT NULL,
    `fromStageId` INTEGER NULL,
    `toStageId` INTEGER NOT NULL,
    `fromStageName` VARCHAR(100) NULL,
    `toStageName` VARCHAR(100) NOT NULL,
    `actorUserId` INTEGER NULL,
    `reason` VARCHAR(2000) NULL,
    `version` INTEGER NOT NULL,
    `occurredAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `CrmStageHistory_record_idx`(`legalEntityId`, `entityType`, `entityId`, `occurredAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Campaign` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(160) NOT NULL,
    `ownerUserId` INTEGER NULL,
    `startDate` DATETIME(3) NULL,
    `endDate` DATETIME(3) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `source` VARCHAR(100) NULL,
    `notes` TEXT NULL,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `Campaign_legalEntityId_status_idx`(`legalEntityId`, `status`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CampaignMember` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `campaignId` INTEGER NOT NULL,
    `partyId` INTEGER NOT NULL,
    `leadId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'targeted',
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `CampaignMember_partyId_createdAt_idx`(`partyId`, `createdAt`),
    UNIQUE INDEX `CampaignMember_campaignId_partyId_key`(`campaignId`, `partyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmTag` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(80) NOT NULL,
    `color` VARCHAR(7) NOT NULL DEFAULT '#64748b',
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `CrmTag_legalEntityId_isActive_idx`(`legalEntityId`, `isActive`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmSource` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(100) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `CrmSource_legalEntityId_isActive_idx`(`legalEntityId`, `isActive`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CrmCustomFieldDefinition` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `key` VARCHAR(64) NOT NULL,
    `entityType` VARCHAR(20) NOT NULL,
    `label` VARCHAR(120) NOT NULL,
    `valueType` VARCHAR(20) NOT NULL,
    `options` JSON NOT NULL,
    `required` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    UNIQUE INDEX `CrmCustomFieldDefinition_legalEntityId_entityType_key_key`(`legalEntityId`, `entityType`, `key`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesEstimate` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `currencyId` INTEGER NULL,
    `estimateNo` VARCHAR(191) NOT NULL,
    `validUntil` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `discountAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `priceListId` INTEGER NULL,
    `reference` VARCHAR(160) NULL,
    `salesRep` VARCHAR(191) NULL,
    `terms` TEXT NULL,
    `notes` TEXT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdByUserId` INTEGER NULL,
    `approvedByUserId` INTEGER NULL,
    `approvedAt` DATETIME(3) NULL,
    `sourceOpportunityId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `SalesEstimate_legalEntityId_validUntil_idx`(`legalEntityId`, `validUntil`),
    INDEX `SalesEstimate_customerId_createdAt_idx`(`customerId`, `createdAt`),
    INDEX `SalesEstimate_sourceOpportunityId_idx`(`sourceOpportunityId`),
    UNIQUE INDEX `SalesEstimate_id_legalEntityId_key`(`id`, `legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesEstimateLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `estimateId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL DEFAULT '',
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,
    `taxCodeId` INTEGER NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,

    INDEX `SalesEstimateLine_estimateId_position_idx`(`estimateId`, `position`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesOrderDoc` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `currencyId` INTEGER NULL,
    `orderNo` VARCHAR(191) NOT NULL,
    `shipDate` DATETIME(3) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `amount` DECIMAL(18, 2) NOT NULL,
    `discountAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `priceListId` INTEGER NULL,
    `reference` VARCHAR(160) NULL,
    `notes` TEXT NULL,
    `warehouse` VARCHAR(191) NULL,
    `fulfillment` VARCHAR(191) NULL,
    `sourceEstimateId` INTEGER NULL,
    `invoiceId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `approvedByUserId` INTEGER NULL,
    `approvedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `SalesOrderDoc_sourceEstimateId_key`(`sourceEstimateId`),
    INDEX `SalesOrderDoc_legalEntityId_shipDate_idx`(`legalEntityId`, `shipDate`),
    INDEX `SalesOrderDoc_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `SalesOrderDoc_customerId_createdAt_idx`(`customerId`, `createdAt`),
    INDEX `SalesOrderDoc_invoiceId_idx`(`invoiceId`),
    UNIQUE INDEX `SalesOrderDoc_id_legalEntityId_key`(`id`, `legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesOrderLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `orderId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL DEFAULT '',
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,
    `taxCodeId` INTEGER NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,

    INDEX `SalesOrderLine_orderId_position_idx`(`orderId`, `position`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesDelivery` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `orderId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `deliveryNo` VARCHAR(80) NOT NULL,
    `deliveryDate` DATETIME(3) NOT NULL,
    `discountAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `amount` DECIMAL(18, 2) NOT NULL,
    `notes` TEXT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `dispatchedAt` DATETIME(3) NULL,
    `dispatchedByUserId` INTEGER NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `invoiceId` INTEGER NULL,
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SalesDelivery_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `SalesDelivery_orderId_idx`(`orderId`),
    INDEX `SalesDelivery_invoiceId_idx`(`invoiceId`),
    UNIQUE INDEX `SalesDelivery_id_legalEntityId_orderId_key`(`id`, `legalEntityId`, `orderId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesDeliveryLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `orderId` INTEGER NOT NULL,
    `deliveryId` INTEGER NOT NULL,
    `sourceOrderLineId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL DEFAULT '',
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,
    `taxCodeId` INTEGER NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `inventoryTxnLineId` INTEGER NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,

    INDEX `SalesDeliveryLine_legalEntityId_orderId_idx`(`legalEntityId`, `orderId`),
    INDEX `SalesDeliveryLine_sourceOrderLineId_idx`(`sourceOrderLineId`),
    UNIQUE INDEX `SalesDeliveryLine_deliveryId_sourceOrderLineId_key`(`deliveryId`, `sourceOrderLineId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesReturn` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `invoiceId` INTEGER NOT NULL,
    `customerId` INTEGER NULL,
    `currencyId` INTEGER NOT NULL,
    `returnNo` VARCHAR(80) NOT NULL,
    `returnDate` DATETIME(3) NOT NULL,
    `reason` VARCHAR(1000) NOT NULL,
    `sourceUpdatedAt` DATETIME(3) NOT NULL,
    `subtotal` DECIMAL(18, 2) NOT NULL,
    `taxTotal` DECIMAL(18, 2) NOT NULL,
    `totalAmount` DECIMAL(18, 2) NOT NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `postedByUserId` INTEGER NULL,
    `postedAt` DATETIME(3) NULL,
    `voidedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SalesReturn_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `SalesReturn_legalEntityId_returnDate_idx`(`legalEntityId`, `returnDate`),
    INDEX `SalesReturn_invoiceId_idx`(`invoiceId`),
    UNIQUE INDEX `SalesReturn_id_invoiceId_key`(`id`, `invoiceId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesReturnLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `returnDocumentId` INTEGER NOT NULL,
    `invoiceId` INTEGER NOT NULL,
    `sourceInvoiceLineId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,
    `restock` BOOLEAN NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `sourceInventoryTxnLineId` INTEGER NULL,

    INDEX `SalesReturnLine_invoiceId_idx`(`invoiceId`),
    UNIQUE INDEX `SalesReturnLine_returnDocumentId_sourceInvoiceLineId_key`(`returnDocumentId`, `sourceInvoiceLineId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PurchaseReturn` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `billId` INTEGER NOT NULL,
    `vendorId` INTEGER NULL,
    `currencyId` INTEGER NOT NULL,
    `returnNo` VARCHAR(80) NOT NULL,
    `returnDate` DATETIME(3) NOT NULL,
    `reason` VARCHAR(1000) NOT NULL,
    `sourceUpdatedAt` DATETIME(3) NOT NULL,
    `subtotal` DECIMAL(18, 2) NOT NULL,
    `taxTotal` DECIMAL(18, 2) NOT NULL,
    `totalAmount` DECIMAL(18, 2) NOT NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `postedByUserId` INTEGER NULL,
    `postedAt` DATETIME(3) NULL,
    `voidedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PurchaseReturn_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `PurchaseReturn_billId_idx`(`billId`),
    UNIQUE INDEX `PurchaseReturn_id_billId_key`(`id`, `billId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PurchaseReturnLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `returnDocumentId` INTEGER NOT NULL,
    `billId` INTEGER NOT NULL,
    `sourceBillLineId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(20, 8) NOT NULL,
    `returnStock` BOOLEAN NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `sourceInventoryTxnLineId` INTEGER NULL,

    INDEX `PurchaseReturnLine_billId_idx`(`billId`),
    UNIQUE INDEX `PurchaseReturnLine_returnDocumentId_sourceBillLineId_key`(`returnDocumentId`, `sourceBillLineId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorPurchaseOrder` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `poNo` VARCHAR(191) NOT NULL,
    `reference` VARCHAR(160) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `expectedDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `currencyId` INTEGER NULL,
    `warehouse` VARCHAR(191) NULL,
    `buyer` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `sourceRequisitionId` INTEGER NULL,
    `createdByUserId` INTEGER NULL,
    `approvedByUserId` INTEGER NULL,
    `approvedAt` DATETIME(3) NULL,

    INDEX `VendorPurchaseOrder_legalEntityId_expectedDate_idx`(`legalEntityId`, `expectedDate`),
    INDEX `VendorPurchaseOrder_vendorId_expectedDate_idx`(`vendorId`, `expectedDate`),
    INDEX `VendorPurchaseOrder_sourceRequisitionId_idx`(`sourceRequisitionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorPurchaseOrderLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `purchaseOrderId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `taxCodeId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(18, 2) NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,

    INDEX `VendorPurchaseOrderLine_purchaseOrderId_position_idx`(`purchaseOrderId`, `position`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorItemReceipt` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `receiptNo` VARCHAR(191) NOT NULL,
    `purchaseOrderId` INTEGER NULL,
    `receivedDate` DATETIME(3) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pendingBill',
    `amount` DECIMAL(18, 2) NOT NULL,
    `currencyId` INTEGER NULL,
    `poReference` VARCHAR(191) NULL,
    `warehouse` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `billId` INTEGER NULL,
    `receiptFxRate` DECIMAL(24, 12) NULL,
    `stockPostedAt` DATETIME(3) NULL,
    `stockPostedByUserId` INTEGER NULL,
    `stockReversedAt` DATETIME(3) NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `VendorItemReceipt_legalEntityId_receivedDate_idx`(`legalEntityId`, `receivedDate`),
    INDEX `VendorItemReceipt_vendorId_receivedDate_idx`(`vendorId`, `receivedDate`),
    INDEX `VendorItemReceipt_purchaseOrderId_idx`(`purchaseOrderId`),
    INDEX `VendorItemReceipt_billId_idx`(`billId`),
    UNIQUE INDEX `VendorItemReceipt_id_legalEntityId_key`(`id`, `legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorItemReceiptLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `itemReceiptId` INTEGER NOT NULL,
    `sourcePurchaseOrderLineId` INTEGER NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `taxCodeId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(18, 2) NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `inventoryTxnLineId` INTEGER NULL,
    `baseCostAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,

    INDEX `VendorItemReceiptLine_itemReceiptId_position_idx`(`itemReceiptId`, `position`),
    INDEX `VendorItemReceiptLine_sourcePurchaseOrderLineId_idx`(`sourcePurchaseOrderLineId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesPriceList` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(120) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `validFrom` DATETIME(3) NOT NULL,
    `validUntil` DATETIME(3) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,

    INDEX `SalesPriceList_legalEntityId_name_idx`(`legalEntityId`, `name`),
    UNIQUE INDEX `SalesPriceList_id_legalEntityId_key`(`id`, `legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesPriceListLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `priceListId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `minimumQuantity` DECIMAL(18, 4) NOT NULL DEFAULT 1,
    `unitPrice` DECIMAL(18, 2) NOT NULL,

    UNIQUE INDEX `SalesPriceListLine_priceListId_productId_minimumQuantity_key`(`priceListId`, `productId`, `minimumQuantity`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesTarget` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `periodStart` DATETIME(3) NOT NULL,
    `periodEnd` DATETIME(3) NOT NULL,
    `targetAmount` DECIMAL(18, 2) NOT NULL,
    `createdByUserId` INTEGER NULL,

    INDEX `SalesTarget_legalEntityId_periodStart_idx`(`legalEntityId`, `periodStart`),
    UNIQUE INDEX `SalesTarget_salesperson_currency_period_key`(`legalEntityId`, `userId`, `currencyId`, `periodStart`, `periodEnd`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesCommissionRule` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(120) NOT NULL,
    `userId` INTEGER NOT NULL,
    `ratePercent` DECIMAL(20, 17) NOT NULL,
    `validFrom` DATETIME(3) NOT NULL,
    `validUntil` DATETIME(3) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdByUserId` INTEGER NULL,

    INDEX `SalesCommissionRule_legalEntityId_userId_idx`(`legalEntityId`, `userId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SalesCommissionAccrual` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `ruleId` INTEGER NOT NULL,
    `invoiceId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `currencyId` INTEGER NULL,
    `ratePercent` DECIMAL(20, 17) NOT NULL,
    `basisAmount` DECIMAL(18, 2) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'accrued',

    INDEX `SalesCommissionAccrual_legalEntityId_userId_idx`(`legalEntityId`, `userId`),
    UNIQUE INDEX `SalesCommissionAccrual_invoiceId_ruleId_key`(`invoiceId`, `ruleId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CustomerCreditMemo` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `memoNo` VARCHAR(191) NOT NULL,
    `reference` VARCHAR(160) NULL,
    `reason` TEXT NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'openCredit',
    `applyTo` TEXT NULL,
    `memoDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `CustomerCreditMemo_legalEntityId_memoDate_idx`(`legalEntityId`, `memoDate`),
    INDEX `CustomerCreditMemo_customerId_idx`(`customerId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CustomerStatement` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `statementNo` VARCHAR(191) NOT NULL,
    `basis` VARCHAR(191) NOT NULL,
    `periodEnd` DATETIME(3) NOT NULL,
    `balance` DECIMAL(18, 2) NOT NULL,
    `delivery` VARCHAR(191) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'ready',
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `CustomerStatement_legalEntityId_periodEnd_idx`(`legalEntityId`, `periodEnd`),
    INDEX `CustomerStatement_customerId_idx`(`customerId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentity` (
    `id` VARCHAR(36) NOT NULL,
    `username` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `alias` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `displayName` VARCHAR(160) NOT NULL,
    `phoneNumber` VARCHAR(191) NULL,
    `avatarDataUrl` MEDIUMTEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `GlobalIdentity_username_key`(`username`),
    UNIQUE INDEX `GlobalIdentity_alias_key`(`alias`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentityEmail` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `globalIdentityId` VARCHAR(36) NOT NULL,
    `normalizedEmail` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `kind` VARCHAR(20) NOT NULL DEFAULT 'mailbox',
    `verifiedAt` DATETIME(3) NULL,

    UNIQUE INDEX `GlobalIdentityEmail_normalizedEmail_key`(`normalizedEmail`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentityMembership` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `scopeKey` VARCHAR(80) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `localUserId` INTEGER NOT NULL,
    `globalIdentityId` VARCHAR(36) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `GlobalIdentityMembership_globalIdentityId_createdAt_idx`(`globalIdentityId`, `createdAt`),
    UNIQUE INDEX `GlobalIdentityMembership_localAccount_key`(`scopeKey`, `organizationId`, `localUserId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentityProvider` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `globalIdentityId` VARCHAR(36) NOT NULL,
    `provider` VARCHAR(20) NOT NULL,
    `subject` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `email` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,

    UNIQUE INDEX `GlobalIdentityProvider_provider_subject_key`(`provider`, `subject`),
    UNIQUE INDEX `GlobalIdentityProvider_globalIdentityId_provider_key`(`globalIdentityId`, `provider`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentityEvent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `globalIdentityId` VARCHAR(36) NOT NULL,
    `actorScopeKey` VARCHAR(80) NOT NULL,
    `actorUserId` INTEGER NULL,
    `action` VARCHAR(96) NOT NULL,
    `details` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `GlobalIdentityEvent_globalIdentityId_createdAt_idx`(`globalIdentityId`, `createdAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `GlobalIdentityLinkProof` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `tokenHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `sourceIdentityId` VARCHAR(36) NOT NULL,
    `sourceScopeKey` VARCHAR(80) NOT NULL,
    `sourceOrganizationId` INTEGER NOT NULL,
    `sourceUserId` INTEGER NOT NULL,
    `sourceSessionId` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,
    `consumedAt` DATETIME(3) NULL,

    UNIQUE INDEX `GlobalIdentityLinkProof_tokenHash_key`(`tokenHash`),
    INDEX `GlobalIdentityLinkProof_sourceIdentityId_sourceSessionId_idx`(`sourceIdentityId`, `sourceSessionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `NativeSsoHandoff` (
    `id` VARCHAR(36) NOT NULL,
    `state` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `purpose` VARCHAR(10) NOT NULL DEFAULT 'signin',
    `ticketHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `pollSecretHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `browserBindingHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `confirmationHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `actorUserId` INTEGER NULL,
    `actorSessionId` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `resultCiphertext` TEXT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `expiresAt` DATETIME(3) NOT NULL,
    `consumedAt` DATETIME(3) NULL,

    UNIQUE INDEX `NativeSsoHandoff_ticketHash_key`(`ticketHash`),
    INDEX `NativeSsoHandoff_expiresAt_idx`(`expiresAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Organization` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `name` VARCHAR(191) NOT NULL,
    `settingsJson` JSON NULL,

    UNIQUE INDEX `Organization_name_key`(`name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `LegalEntity` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `bookParentId` INTEGER NULL,
    `name` VARCHAR(191) NOT NULL,
    `tradeName` VARCHAR(191) NULL,
    `taxId` VARCHAR(1100) NULL,
    `registrationNumber` VARCHAR(191) NULL,
    `address` TEXT NULL,
    `city` VARCHAR(191) NULL,
    `province` VARCHAR(191) NULL,
    `country` VARCHAR(191) NULL,
    `phone` VARCHAR(191) NULL,
    `companyEmail` VARCHAR(320) NULL,
    `logoUrl` MEDIUMTEXT NULL,
    `businessType` VARCHAR(64) NOT NULL DEFAULT 'general',
    `baseCurrencyId` INTEGER NULL,
    `defaultSalesCurrencyId` INTEGER NULL,
    `fiscalYearStartMonth` INTEGER NOT NULL DEFAULT 3,
    `fiscalYearStartDay` INTEGER NOT NULL DEFAULT 21,
    `useCustomFiscalYear` BOOLEAN NOT NULL DEFAULT true,
    `numbering` JSON NULL,
    `glDefaults` JSON NULL,
    `documentPolicies` JSON NULL,
    `policySettings` JSON NULL,
    `uiTemplate` JSON NULL,
    `allowNegativeInventory` BOOLEAN NOT NULL DEFAULT false,
    `creditLimitEnabled` BOOLEAN NOT NULL DEFAULT false,
    `backupPasswordHash` VARCHAR(191) NULL,
    `onboardingCompletedAt` DATETIME(3) NULL,
    `zakatEnabled` BOOLEAN NOT NULL DEFAULT false,
    `zakatStartDate` DATETIME(3) NULL,
    `zakatCalendar` VARCHAR(16) NOT NULL DEFAULT 'lunar',
    `zakatNisabStandard` VARCHAR(16) NOT NULL DEFAULT 'silver',
    `zakatSettings` JSON NULL,
    `spendingCashReserve` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `LegalEntity_organizationId_idx`(`organizationId`),
    INDEX `LegalEntity_bookParentId_idx`(`bookParentId`),
    INDEX `LegalEntity_baseCurrencyId_idx`(`baseCurrencyId`),
    INDEX `LegalEntity_defaultSalesCurrencyId_idx`(`defaultSalesCurrencyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `User` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `email` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_0900_as_ci NOT NULL,
    `legacyLoginEmail` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_0900_as_ci NULL,
    `name` VARCHAR(255) NOT NULL,
    `passwordHash` VARCHAR(255) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `invitedAt` DATETIME(3) NULL,
    `activatedAt` DATETIME(3) NULL,
    `passwordChangedAt` DATETIME(3) NULL,
    `completedOwnerWizardAt` DATETIME(3) NULL,
    `externalId` VARCHAR(512) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `emailVerificationRequiredAt` DATETIME(3) NULL,
    `mfaEnabledAt` DATETIME(3) NULL,
    `mfaSecretCiphertext` VARCHAR(1100) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `mfaRecoveryCodes` JSON NULL,
    `mfaLastUsedStep` INTEGER NULL,
    `appLockPinHash` VARCHAR(255) NULL,
    `preferences` JSON NULL,
    `phoneNumber` VARCHAR(32) NULL,
    `avatarDataUrl` MEDIUMTEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `User_email_idx`(`email`),
    INDEX `User_legacyLoginEmail_idx`(`legacyLoginEmail`),
    UNIQUE INDEX `User_organizationId_email_key`(`organizationId`, `email`),
    UNIQUE INDEX `User_organizationId_externalId_key`(`organizationId`, `externalId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UserEmailAddress` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `email` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_0900_as_ci NOT NULL,
    `kind` VARCHAR(16) NOT NULL,
    `verifiedAt` DATETIME(3) NULL,

    INDEX `UserEmailAddress_organizationId_email_idx`(`organizationId`, `email`),
    UNIQUE INDEX `UserEmailAddress_userId_kind_key`(`userId`, `kind`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UserSession` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `sessionId` VARCHAR(32) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `sessionTokenHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lastSeenAt` DATETIME(3) NOT NULL,
    `revokedAt` DATETIME(3) NULL,
    `appLockedAt` DATETIME(3) NULL,
    `ipAddress` VARCHAR(64) NULL,
    `userAgent` VARCHAR(255) NULL,
    `deviceLabel` VARCHAR(191) NULL,
    `authenticationMethod` VARCHAR(32) NOT NULL DEFAULT 'unknown',
    `lastAuthenticatedAt` DATETIME(3) NULL,
    `trustedAt` DATETIME(3) NULL,
    `trustExpiresAt` DATETIME(3) NULL,

    UNIQUE INDEX `UserSession_sessionId_key`(`sessionId`),
    UNIQUE INDEX `UserSession_sessionTokenHash_key`(`sessionTokenHash`),
    INDEX `UserSession_userId_revokedAt_expiresAt_idx`(`userId`, `revokedAt`, `expiresAt`),
    INDEX `UserSession_userId_lastSeenAt_idx`(`userId`, `lastSeenAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UserSecurityToken` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `createdByUserId` INTEGER NULL,
    `kind` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `tokenHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,
    `consumedAt` DATETIME(3) NULL,
    `metadata` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    UNIQUE INDEX `UserSecurityToken_tokenHash_key`(`tokenHash`),
    INDEX `UserSecurityToken_userId_kind_createdAt_idx`(`userId`, `kind`, `createdAt`),
    INDEX `UserSecurityToken_createdByUserId_idx`(`createdByUserId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `LoginThrottle` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `scopeType` VARCHAR(32) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `scopeKey` VARCHAR(512) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `failureCount` INTEGER NOT NULL DEFAULT 0,
    `windowStartedAt` DATETIME(3) NOT NULL,
    `lastFailureAt` DATETIME(3) NOT NULL,
    `blockedUntil` DATETIME(3) NULL,

    UNIQUE INDEX `LoginThrottle_scopeType_scopeKey_key`(`scopeType`, `scopeKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WebauthnCredential` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `credentialId` VARCHAR(768) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `publicKey` TEXT NOT NULL,
    `counter` BIGINT NOT NULL DEFAULT 0,
    `transports` JSON NULL,
    `deviceType` VARCHAR(32) NOT NULL,
    `backedUp` BOOLEAN NOT NULL DEFAULT false,
    `label` VARCHAR(120) NOT NULL DEFAULT 'Passkey',
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lastUsedAt` DATETIME(3) NULL,

    UNIQUE INDEX `WebauthnCredential_credentialId_key`(`credentialId`),
    INDEX `WebauthnCredential_userId_createdAt_idx`(`userId`, `createdAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Permission` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `key` VARCHAR(96) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Permission_key_key`(`key`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Role` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Role_organizationId_name_key`(`organizationId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `RolePermission` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `roleId` INTEGER NOT NULL,
    `permissionId` INTEGER NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `RolePermission_permissionId_idx`(`permissionId`),
    UNIQUE INDEX `RolePermission_roleId_permissionId_key`(`roleId`, `permissionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UserRole` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `roleId` INTEGER NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `UserRole_roleId_idx`(`roleId`),
    UNIQUE INDEX `UserRole_userId_roleId_key`(`userId`, `roleId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ConnectedWebsite` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `url` VARCHAR(255) NOT NULL,
    `domain` VARCHAR(230) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `status` VARCHAR(30) NOT NULL DEFAULT 'pendingVerification',
    `revision` INTEGER NOT NULL DEFAULT 0,
    `verificationToken` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `verificationExpiresAt` DATETIME(3) NOT NULL,
    `verifiedAt` DATETIME(3) NULL,
    `activatedAt` DATETIME(3) NULL,
    `disconnectedAt` DATETIME(3) NULL,
    `lastVerificationAt` DATETIME(3) NULL,
    `lastVerificationError` VARCHAR(80) NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `ConnectedWebsite_legalEntityId_domain_key`(`legalEntityId`, `domain`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `DeveloperApplication` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `publicId` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `description` VARCHAR(2000) NULL,
    `environment` VARCHAR(20) NOT NULL DEFAULT 'development',
    `allowedScopes` JSON NOT NULL,
    `connectedWebsiteId` INTEGER NULL,
    `rateLimitPerMinute` INTEGER NOT NULL DEFAULT 120,
    `status` VARCHAR(20) NOT NULL DEFAULT 'active',
    `version` INTEGER NOT NULL DEFAULT 1,
    `authorizationVersion` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,
    `disabledAt` DATETIME(3) NULL,
    `archivedAt` DATETIME(3) NULL,
    `rateWindowStartedAt` DATETIME(3) NULL,
    `rateWindowCount` INTEGER NOT NULL DEFAULT 0,
    `requestSequence` BIGINT UNSIGNED NOT NULL DEFAULT 0,

    UNIQUE INDEX `DeveloperApplication_publicId_key`(`publicId`),
    INDEX `DeveloperApplication_legalEntityId_id_idx`(`legalEntityId`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `api_key` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legal_entity_id` INTEGER NULL,
    `name` VARCHAR(191) NOT NULL,
    `key_prefix` VARCHAR(24) NOT NULL,
    `key_hash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `scopes_json` JSON NOT NULL,
    `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `last_used_at` DATETIME(3) NULL,
    `revoked_at` DATETIME(3) NULL,
    `expires_at` DATETIME(3) NULL,
    `rotated_from_id` INTEGER NULL,
    `connected_website_id` INTEGER NULL,
    `application_id` INTEGER NULL,
    `application_authorization_version` INTEGER NULL,
    `connected_website_revision` INTEGER NULL,

    UNIQUE INDEX `uq_api_key_hash`(`key_hash`),
    INDEX `idx_api_key_legal_entity`(`legal_entity_id`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `DeveloperApplicationRequestLog` (
    `id` BIGINT UNSIGNED NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `applicationId` INTEGER NOT NULL,
    `apiCredentialId` INTEGER NOT NULL,
    `sequence` BIGINT UNSIGNED NOT NULL,
    `requestId` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `method` VARCHAR(10) NOT NULL,
    `routeTemplate` VARCHAR(191) NULL,
    `statusCode` INTEGER NULL,
    `durationMs` INTEGER NULL,
    `startedAt` DATETIME(3) NOT NULL,
    `finishedAt` DATETIME(3) NULL,

    UNIQUE INDEX `DeveloperApplicationRequestLog_requestId_key`(`requestId`),
    INDEX `DeveloperApplicationRequestLog_legalEntityId_applicationId_i_idx`(`legalEntityId`, `applicationId`, `id`),
    UNIQUE INDEX `DeveloperApplicationRequestLog_applicationId_sequence_key`(`applicationId`, `sequence`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WebhookDelivery` (
    `id` VARCHAR(36) NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `subscriptionId` INTEGER NOT NULL,
    `businessEventId` INTEGER NULL,
    `eventKey` VARCHAR(80) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `eventType` VARCHAR(64) NOT NULL,
    `body` TEXT NOT NULL,
    `bodyHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `generation` INTEGER NOT NULL,
    `applicationId` INTEGER NOT NULL,
    `apiCredentialId` INTEGER NOT NULL,
    `applicationAuthorizationVersion` INTEGER NOT NULL,
    `connectedWebsiteId` INTEGER NULL,
    `websiteRevision` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `version` INTEGER NOT NULL DEFAULT 1,
    `attemptCount` INTEGER NOT NULL DEFAULT 0,
    `nextAttemptAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lastHttpStatus` INTEGER NULL,
    `lastErrorCode` VARCHAR(80) NULL,
    `leaseToken` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `leaseUntil` DATETIME(3) NULL,
    `completedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `WebhookDelivery_legalEntityId_subscriptionId_id_idx`(`legalEntityId`, `subscriptionId`, `id`),
    INDEX `WebhookDelivery_subscriptionId_status_completedAt_idx`(`subscriptionId`, `status`, `completedAt`),
    INDEX `WebhookDelivery_status_nextAttemptAt_id_idx`(`status`, `nextAttemptAt`, `id`),
    INDEX `WebhookDelivery_status_leaseUntil_idx`(`status`, `leaseUntil`),
    UNIQUE INDEX `WebhookDelivery_subscriptionId_eventKey_key`(`subscriptionId`, `eventKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WebhookDeliveryAttempt` (
    `id` VARCHAR(36) NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `deliveryId` VARCHAR(36) NOT NULL,
    `number` INTEGER NOT NULL,
    `leaseToken` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'sending',
    `httpStatus` INTEGER NULL,
    `errorCode` VARCHAR(80) NULL,
    `durationMs` INTEGER NULL,
    `startedAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `completedAt` DATETIME(3) NULL,

    UNIQUE INDEX `WebhookDeliveryAttempt_deliveryId_number_key`(`deliveryId`, `number`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductCategory` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `sortOrder` INTEGER NOT NULL DEFAULT 0,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ProductCategory_legalEntityId_sortOrder_name_idx`(`legalEntityId`, `sortOrder`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Product` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(255) NOT NULL,
    `modelNumber` VARCHAR(191) NOT NULL DEFAULT '',
    `sku` VARCHAR(191) NULL,
    `barcode` VARCHAR(191) NULL,
    `categoryId` INTEGER NULL,
    `category` VARCHAR(191) NULL,
    `brand` VARCHAR(191) NULL,
    `unit` VARCHAR(80) NOT NULL DEFAULT 'pcs',
    `reorderLevel` DECIMAL(18, 4) NULL,
    `warehouseBin` VARCHAR(191) NULL,
    `weightKg` DECIMAL(18, 4) NULL,
    `dimensions` VARCHAR(191) NULL,
    `description` TEXT NULL,
    `notes` TEXT NULL,
    `costPrice` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `costCurrencyId` INTEGER NULL,
    `sellPrice` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `wholesalePrice` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `stockQuantity` DECIMAL(18, 4) NOT NULL DEFAULT 0,
    `costingMethod` VARCHAR(20) NOT NULL DEFAULT 'weightedAverage',
    `isStockItem` BOOLEAN NOT NULL DEFAULT true,
    `isPackage` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `taxCategory` VARCHAR(191) NULL,
    `trackingMode` VARCHAR(16) NOT NULL DEFAULT 'none',
    `parentProductId` INTEGER NULL,
    `variantAttributes` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Product_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `Product_legalEntityId_name_idx`(`legalEntityId`, `name`),
    INDEX `Product_categoryId_idx`(`categoryId`),
    INDEX `Product_costCurrencyId_idx`(`costCurrencyId`),
    INDEX `Product_parentProductId_idx`(`parentProductId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductUnit` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `name` VARCHAR(40) NOT NULL,
    `baseUnits` DECIMAL(18, 6) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `ProductUnit_productId_idx`(`productId`),
    INDEX `ProductUnit_legalEntityId_idx`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductComponent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `packageProductId` INTEGER NOT NULL,
    `componentProductId` INTEGER NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `sortOrder` INTEGER NOT NULL DEFAULT 0,

    INDEX `ProductComponent_componentProductId_idx`(`componentProductId`),
    INDEX `ProductComponent_legalEntityId_idx`(`legalEntityId`),
    UNIQUE INDEX `ProductComponent_packageProductId_componentProductId_key`(`packageProductId`, `componentProductId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PackageBuild` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `packageProductId` INTEGER NOT NULL,
    `warehouseId` INTEGER NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(18, 2) NOT NULL,
    `totalCost` DECIMAL(18, 2) NOT NULL,
    `buildNumber` VARCHAR(191) NOT NULL,
    `memo` VARCHAR(190) NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `PackageBuild_packageProductId_createdAt_idx`(`packageProductId`, `createdAt`),
    INDEX `PackageBuild_warehouseId_idx`(`warehouseId`),
    INDEX `PackageBuild_createdByUserId_idx`(`createdByUserId`),
    UNIQUE INDEX `PackageBuild_legalEntityId_buildNumber_key`(`legalEntityId`, `buildNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Warehouse` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `isDefault` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Warehouse_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WarehouseBin` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `warehouseId` INTEGER NOT NULL,
    `code` VARCHAR(60) NOT NULL,
    `name` VARCHAR(120) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `WarehouseBin_warehouseId_idx`(`warehouseId`),
    INDEX `WarehouseBin_legalEntityId_code_idx`(`legalEntityId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `InventoryTxn` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `warehouseId` INTEGER NULL,
    `txnNumber` VARCHAR(191) NOT NULL,
    `type` VARCHAR(24) NOT NULL,
    `txnDate` DATETIME(3) NOT NULL,
    `memo` TEXT NULL,
    `referenceType` VARCHAR(64) NULL,
    `referenceId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `InventoryTxn_legalEntityId_referenceType_referenceId_idx`(`legalEntityId`, `referenceType`, `referenceId`),
    INDEX `InventoryTxn_legalEntityId_type_txnDate_idx`(`legalEntityId`, `type`, `txnDate`),
    INDEX `InventoryTxn_legalEntityId_txnDate_idx`(`legalEntityId`, `txnDate`),
    INDEX `InventoryTxn_legalEntityId_txnNumber_idx`(`legalEntityId`, `txnNumber`),
    INDEX `InventoryTxn_warehouseId_txnDate_idx`(`warehouseId`, `txnDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `InventoryTxnLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `inventoryTxnId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(20, 8) NULL,
    `costAllocations` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `InventoryTxnLine_inventoryTxnId_idx`(`inventoryTxnId`),
    INDEX `InventoryTxnLine_productId_idx`(`productId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `InventoryCostLayer` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `warehouseId` INTEGER NULL,
    `txnId` INTEGER NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `remainingQty` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(20, 8) NOT NULL,
    `costCurrencyId` INTEGER NULL,
    `costingMethod` VARCHAR(20) NOT NULL,
    `receivedAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `InventoryCostLayer_legalEntityId_productId_remainingQty_idx`(`legalEntityId`, `productId`, `remainingQty`),
    INDEX `InventoryCostLayer_productId_receivedAt_idx`(`productId`, `receivedAt`),
    INDEX `InventoryCostLayer_warehouseId_idx`(`warehouseId`),
    INDEX `InventoryCostLayer_txnId_idx`(`txnId`),
    INDEX `InventoryCostLayer_costCurrencyId_idx`(`costCurrencyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `InventoryReservation` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `orderLineId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `warehouseId` INTEGER NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `consumedQuantity` DECIMAL(18, 4) NOT NULL DEFAULT 0,
    `releasedQuantity` DECIMAL(18, 4) NOT NULL DEFAULT 0,
    `status` VARCHAR(20) NOT NULL DEFAULT 'active',
    `expiresAt` DATETIME(3) NULL,
    `createdByUserId` INTEGER NULL,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `InventoryReservation_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `InventoryReservation_productId_warehouseId_status_idx`(`productId`, `warehouseId`, `status`),
    INDEX `InventoryReservation_orderLineId_idx`(`orderLineId`),
    INDEX `InventoryReservation_warehouseId_idx`(`warehouseId`),
    INDEX `InventoryReservation_createdByUserId_idx`(`createdByUserId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `StockLot` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `code` VARCHAR(120) NOT NULL,
    `kind` VARCHAR(16) NOT NULL,
    `expiryDate` DATETIME(3) NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `StockLot_legalEntityId_idx`(`legalEntityId`),
    INDEX `StockLot_createdByUserId_idx`(`createdByUserId`),
    UNIQUE INDEX `StockLot_productId_code_key`(`productId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `StockLotMovement` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `stockLotId` INTEGER NOT NULL,
    `warehouseId` INTEGER NOT NULL,
    `binId` INTEGER NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `inventoryTxnLineId` INTEGER NOT NULL,
    `originLineId` INTEGER NOT NULL,
    `sourceMovementId` INTEGER NULL,
    `sourceReference` VARCHAR(200) NOT NULL,
    `reversedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `StockLotMovement_stockLotId_warehouseId_binId_idx`(`stockLotId`, `warehouseId`, `binId`),
    INDEX `StockLotMovement_inventoryTxnLineId_idx`(`inventoryTxnLineId`),
    INDEX `StockLotMovement_sourceMovementId_idx`(`sourceMovementId`),
    INDEX `StockLotMovement_warehouseId_idx`(`warehouseId`),
    INDEX `StockLotMovement_binId_idx`(`binId`),
    INDEX `StockLotMovement_legalEntityId_idx`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Currency` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `code` VARCHAR(8) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `symbol` VARCHAR(191) NULL,
    `precision` INTEGER NOT NULL DEFAULT 2,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `Currency_organizationId_code_key`(`organizationId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ExchangeRate` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `baseCurrencyId` INTEGER NOT NULL,
    `quoteCurrencyId` INTEGER NOT NULL,
    `rateDate` DATETIME(3) NOT NULL,
    `rate` DECIMAL(24, 12) NOT NULL,
    `source` VARCHAR(120) NOT NULL DEFAULT 'manual',
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `ExchangeRate_organizationId_rateDate_idx`(`organizationId`, `rateDate`),
    INDEX `ExchangeRate_baseCurrencyId_idx`(`baseCurrencyId`),
    INDEX `ExchangeRate_quoteCurrencyId_idx`(`quoteCurrencyId`),
    UNIQUE INDEX `ExchangeRate_pair_rateDate_key`(`organizationId`, `baseCurrencyId`, `quoteCurrencyId`, `rateDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Account` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `reportingClass` VARCHAR(32) NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `type` VARCHAR(16) NOT NULL,
    `parentId` INTEGER NULL,
    `isPosting` BOOLEAN NOT NULL DEFAULT true,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `description` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Account_parentId_idx`(`parentId`),
    UNIQUE INDEX `Account_legalEntityId_code_key`(`legalEntityId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AccountingBook` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(64) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `basis` VARCHAR(8) NOT NULL DEFAULT 'gaap',
    `isPrimary` BOOLEAN NOT NULL DEFAULT false,
    `isStandalone` BOOLEAN NOT NULL DEFAULT false,
    `status` VARCHAR(20) NOT NULL DEFAULT 'active',
    `creationMode` VARCHAR(20) NOT NULL DEFAULT 'legacy',
    `sourceBookId` INTEGER NULL,
    `effectiveDate` DATETIME(3) NULL,
    `metadata` JSON NULL,
    `openingDraft` JSON NULL,
    `openingFinalizedAt` DATETIME(3) NULL,
    `closedAt` DATETIME(3) NULL,
    `archivedAt` DATETIME(3) NULL,
    `passwordHash` VARCHAR(191) NULL,
    `autoLockMinutes` INTEGER NOT NULL DEFAULT 15,
    `lastActivityAt` DATETIME(3) NULL,
    `deletionRequestedAt` DATETIME(3) NULL,
    `deletionRequestedByUserId` INTEGER NULL,
    `purgeEligibleAt` DATETIME(3) NULL,
    `deletionPreviousStatus` VARCHAR(20) NULL,
    `deletionSnapshot` JSON NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AccountingBook_sourceBookId_idx`(`sourceBookId`),
    INDEX `AccountingBook_createdByUserId_idx`(`createdByUserId`),
    INDEX `AccountingBook_deletionRequestedByUserId_idx`(`deletionRequestedByUserId`),
    UNIQUE INDEX `AccountingBook_legalEntityId_code_key`(`legalEntityId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `FiscalYear` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(64) NOT NULL,
    `startDate` DATETIME(3) NOT NULL,
    `endDate` DATETIME(3) NOT NULL,
    `isClosed` BOOLEAN NOT NULL DEFAULT false,
    `closedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `FiscalYear_legalEntityId_startDate_idx`(`legalEntityId`, `startDate`),
    UNIQUE INDEX `FiscalYear_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AccountingPeriod` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `fiscalYearId` INTEGER NOT NULL,
    `name` VARCHAR(64) NOT NULL,
    `startDate` DATETIME(3) NOT NULL,
    `endDate` DATETIME(3) NOT NULL,
    `isLocked` BOOLEAN NOT NULL DEFAULT false,
    `lockedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AccountingPeriod_legalEntityId_startDate_idx`(`legalEntityId`, `startDate`),
    INDEX `AccountingPeriod_fiscalYearId_idx`(`fiscalYearId`),
    UNIQUE INDEX `AccountingPeriod_legalEntityId_name_key`(`legalEntityId`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PeriodBookLock` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `periodId` INTEGER NOT NULL,
    `bookId` INTEGER NOT NULL,
    `isLocked` BOOLEAN NOT NULL DEFAULT false,
    `lockedAt` DATETIME(3) NULL,

    INDEX `PeriodBookLock_bookId_idx`(`bookId`),
    UNIQUE INDEX `PeriodBookLock_periodId_bookId_key`(`periodId`, `bookId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `JournalEntry` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `bookId` INTEGER NULL,
    `periodId` INTEGER NULL,
    `entryNumber` VARCHAR(191) NOT NULL,
    `status` VARCHAR(16) NOT NULL DEFAULT 'draft',
    `postingDate` DATETIME(3) NOT NULL,
    `description` TEXT NULL,
    `referenceType` VARCHAR(191) NULL,
    `referenceId` INTEGER NULL,
    `createdById` INTEGER NULL,
    `postedById` INTEGER NULL,
    `postedAt` DATETIME(3) NULL,
    `voidedById` INTEGER NULL,
    `voidedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `JournalEntry_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `JournalEntry_legalEntityId_status_postingDate_idx`(`legalEntityId`, `status`, `postingDate`),
    INDEX `JournalEntry_legalEntityId_referenceType_referenceId_idx`(`legalEntityId`, `referenceType`, `referenceId`),
    INDEX `JournalEntry_bookId_idx`(`bookId`),
    INDEX `JournalEntry_periodId_idx`(`periodId`),
    UNIQUE INDEX `JournalEntry_legalEntityId_entryNumber_key`(`legalEntityId`, `entryNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `JournalLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `entryId` INTEGER NOT NULL,
    `accountId` INTEGER NOT NULL,
    `currencyId` INTEGER NULL,
    `fxRate` DECIMAL(24, 12) NULL,
    `debit` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `credit` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `memo` TEXT NULL,
    `customerId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `productId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `locationId` INTEGER NULL,
    `projectId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `postingDate` DATETIME(3) NULL,

    INDEX `JournalLine_entryId_idx`(`entryId`),
    INDEX `JournalLine_accountId_postingDate_idx`(`accountId`, `postingDate`),
    INDEX `JournalLine_currencyId_idx`(`currencyId`),
    INDEX `JournalLine_customerId_idx`(`customerId`),
    INDEX `JournalLine_vendorId_idx`(`vendorId`),
    INDEX `JournalLine_productId_idx`(`productId`),
    INDEX `JournalLine_departmentId_idx`(`departmentId`),
    INDEX `JournalLine_locationId_idx`(`locationId`),
    INDEX `JournalLine_projectId_idx`(`projectId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BusinessCommand` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `commandKey` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `action` VARCHAR(96) NOT NULL,
    `sourceType` VARCHAR(40) NOT NULL,
    `sourceId` INTEGER NOT NULL,
    `actorUserId` INTEGER NULL,
    `requestHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `result` JSON NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `BusinessCommand_legalEntityId_sourceType_sourceId_idx`(`legalEntityId`, `sourceType`, `sourceId`),
    UNIQUE INDEX `BusinessCommand_legalEntityId_commandKey_key`(`legalEntityId`, `commandKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BusinessCommandRequest` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `commandId` INTEGER NOT NULL,
    `keyHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `requestHash` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,

    INDEX `BusinessCommandRequest_commandId_idx`(`commandId`),
    UNIQUE INDEX `BusinessCommandRequest_legalEntityId_keyHash_key`(`legalEntityId`, `keyHash`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BusinessEvent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `eventKey` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `actorUserId` INTEGER NULL,
    `commandId` INTEGER NULL,
    `action` VARCHAR(96) NOT NULL,
    `sourceType` VARCHAR(40) NOT NULL,
    `sourceId` INTEGER NOT NULL,
    `result` JSON NULL,
    `occurredAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `attempts` INTEGER NOT NULL DEFAULT 0,
    `nextAttemptAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `lockedUntil` DATETIME(3) NULL,
    `leaseToken` VARCHAR(36) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `deliveredAt` DATETIME(3) NULL,
    `lastError` VARCHAR(1000) NULL,
    `webhookEnqueuedAt` DATETIME(3) NULL,
    `webhookQuarantinedAt` DATETIME(3) NULL,
    `webhookQuarantineReason` VARCHAR(64) NULL,

    UNIQUE INDEX `BusinessEvent_eventKey_key`(`eventKey`),
    INDEX `BusinessEvent_legalEntityId_sourceType_sourceId_idx`(`legalEntityId`, `sourceType`, `sourceId`),
    INDEX `BusinessEvent_deliveredAt_nextAttemptAt_idx`(`deliveredAt`, `nextAttemptAt`),
    INDEX `BusinessEvent_commandId_idx`(`commandId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TransactionComment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `documentType` VARCHAR(32) NOT NULL,
    `documentId` INTEGER NOT NULL,
    `authorId` INTEGER NULL,
    `authorName` VARCHAR(254) NOT NULL,
    `body` VARCHAR(2000) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `TransactionComment_document_idx`(`legalEntityId`, `documentType`, `documentId`, `createdAt`),
    INDEX `TransactionComment_authorId_idx`(`authorId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailMessage` (
    `id` VARCHAR(36) NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NULL,
    `recipientEmail` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `recipientRefType` VARCHAR(20) NOT NULL,
    `recipientRefId` INTEGER NOT NULL,
    `identityKind` VARCHAR(20) NOT NULL,
    `identityId` INTEGER NULL,
    `category` VARCHAR(40) NOT NULL,
    `template` VARCHAR(80) NOT NULL,
    `payloadCiphertext` MEDIUMTEXT NOT NULL,
    `idempotencyKey` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `status` VARCHAR(20) NOT NULL,
    `attemptCount` INTEGER NOT NULL DEFAULT 0,
    `maxAttempts` INTEGER NOT NULL DEFAULT 6,
    `nextAttemptAt` DATETIME(3) NOT NULL,
    `leaseUntil` DATETIME(3) NULL,
    `workerId` VARCHAR(80) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `errorCategory` VARCHAR(80) NULL,
    `providerMessageId` VARCHAR(255) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `sentAt` DATETIME(3) NULL,
    `deliveredAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `EmailMessage_status_nextAttemptAt_idx`(`status`, `nextAttemptAt`),
    INDEX `EmailMessage_status_leaseUntil_idx`(`status`, `leaseUntil`),
    INDEX `EmailMessage_providerMessageId_recipientEmail_idx`(`providerMessageId`, `recipientEmail`),
    INDEX `EmailMessage_organizationId_createdAt_idx`(`organizationId`, `createdAt`),
    INDEX `EmailMessage_organizationId_recipientEmail_createdAt_idx`(`organizationId`, `recipientEmail`, `createdAt`),
    INDEX `EmailMessage_recipient_history_idx`(`legalEntityId`, `recipientRefType`, `recipientRefId`, `createdAt`),
    UNIQUE INDEX `EmailMessage_organizationId_idempotencyKey_key`(`organizationId`, `idempotencyKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailDeliveryEvent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `messageId` VARCHAR(36) NOT NULL,
    `status` VARCHAR(20) NOT NULL,
    `errorCategory` VARCHAR(80) NULL,
    `providerCode` VARCHAR(80) NULL,
    `at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `EmailDeliveryEvent_messageId_at_idx`(`messageId`, `at`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailSuppression` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `email` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `reason` VARCHAR(40) NOT NULL,

    UNIQUE INDEX `EmailSuppression_organizationId_email_key`(`organizationId`, `email`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailSendingIdentity` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `address` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `displayName` VARCHAR(160) NOT NULL,
    `provider` VARCHAR(20) NOT NULL,
    `configCiphertext` MEDIUMTEXT NULL,
    `verificationTokenHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `verificationExpiresAt` DATETIME(3) NULL,
    `connectionCheckedAt` DATETIME(3) NULL,
    `verifiedAt` DATETIME(3) NULL,
    `isDefault` BOOLEAN NOT NULL DEFAULT false,
    `disabledAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `EmailSendingIdentity_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `EmailSendingIdentity_verificationTokenHash_idx`(`verificationTokenHash`),
    UNIQUE INDEX `EmailSendingIdentity_legalEntityId_address_key`(`legalEntityId`, `address`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailSenderGrant` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `identityId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `grantedByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `EmailSenderGrant_legalEntityId_identityId_userId_idx`(`legalEntityId`, `identityId`, `userId`),
    UNIQUE INDEX `EmailSenderGrant_identityId_userId_key`(`identityId`, `userId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailOAuthState` (
    `id` VARCHAR(36) NOT NULL,
    `stateHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `provider` VARCHAR(20) NOT NULL,
    `organizationId` INTEGER NOT NULL,
    `companyId` INTEGER NOT NULL,
    `actorUserId` INTEGER NOT NULL,
    `tenantSlug` VARCHAR(80) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `displayName` VARCHAR(160) NOT NULL,
    `redirectUri` VARCHAR(2048) NOT NULL,
    `codeVerifierCiphertext` TEXT NOT NULL,
    `expiresAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `EmailOAuthState_stateHash_key`(`stateHash`),
    INDEX `EmailOAuthState_expiresAt_idx`(`expiresAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `CustomerEmailPreference` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `customerId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `email` VARCHAR(254) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `invoiceEnabled` BOOLEAN NOT NULL DEFAULT false,
    `paymentEnabled` BOOLEAN NOT NULL DEFAULT false,
    `statementEnabled` BOOLEAN NOT NULL DEFAULT false,
    `reminderEnabled` BOOLEAN NOT NULL DEFAULT false,
    `balanceEnabled` BOOLEAN NOT NULL DEFAULT false,
    `balanceFrequency` VARCHAR(20) NOT NULL DEFAULT 'manual',
    `statementFrequency` VARCHAR(20) NOT NULL DEFAULT 'manual',
    `timezone` VARCHAR(64) NOT NULL DEFAULT 'UTC',
    `language` VARCHAR(16) NOT NULL DEFAULT 'en',
    `confirmedAt` DATETIME(3) NULL,
    `unsubscribedAt` DATETIME(3) NULL,
    `confirmationTokenHash` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `confirmationExpiresAt` DATETIME(3) NULL,
    `confirmationRequestedAt` DATETIME(3) NULL,
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `CustomerEmailPreference_customerId_key`(`customerId`),
    INDEX `CustomerEmailPreference_legalEntityId_idx`(`legalEntityId`),
    INDEX `CustomerEmailPreference_confirmationTokenHash_idx`(`confirmationTokenHash`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmailSchedule` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `customerId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `kind` VARCHAR(20) NOT NULL,
    `frequency` VARCHAR(20) NOT NULL,
    `timezone` VARCHAR(64) NOT NULL,
    `localHour` INTEGER NOT NULL DEFAULT 9,
    `enabled` BOOLEAN NOT NULL DEFAULT false,
    `nextRunAt` DATETIME(3) NOT NULL,
    `lastRunAt` DATETIME(3) NULL,

    INDEX `EmailSchedule_legalEntityId_kind_enabled_nextRunAt_idx`(`legalEntityId`, `kind`, `enabled`, `nextRunAt`),
    UNIQUE INDEX `EmailSchedule_customerId_kind_key`(`customerId`, `kind`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UserEmailPreference` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `userId` INTEGER NOT NULL,
    `productUpdates` BOOLEAN NOT NULL DEFAULT false,
    `financialSummaries` BOOLEAN NOT NULL DEFAULT false,
    `paymentNotifications` BOOLEAN NOT NULL DEFAULT false,
    `invoiceNotifications` BOOLEAN NOT NULL DEFAULT false,
    `accountActivity` BOOLEAN NOT NULL DEFAULT false,
    `businessAnnouncements` BOOLEAN NOT NULL DEFAULT false,

    UNIQUE INDEX `UserEmailPreference_userId_key`(`userId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BusinessNotification` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `kind` VARCHAR(40) NOT NULL,
    `title` VARCHAR(191) NOT NULL,
    `sourceType` VARCHAR(60) NULL,
    `sourceId` INTEGER NULL,
    `dedupeKey` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `readAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `BusinessNotification_legalEntityId_userId_createdAt_idx`(`legalEntityId`, `userId`, `createdAt`),
    INDEX `BusinessNotification_legalEntityId_userId_readAt_createdAt_idx`(`legalEntityId`, `userId`, `readAt`, `createdAt`),
    INDEX `BusinessNotification_legalEntityId_userId_kind_createdAt_idx`(`legalEntityId`, `userId`, `kind`, `createdAt`),
    UNIQUE INDEX `BusinessNotification_legalEntityId_userId_dedupeKey_key`(`legalEntityId`, `userId`, `dedupeKey`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Employee` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeNo` VARCHAR(191) NOT NULL,
    `displayName` VARCHAR(191) NOT NULL,
    `phone` VARCHAR(191) NULL,
    `email` VARCHAR(191) NULL,
    `employmentStartDate` DATETIME(3) NULL,
    `department` VARCHAR(191) NULL,
    `jobTitle` VARCHAR(191) NULL,
    `payType` VARCHAR(191) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'active',
    `nextPayDate` DATETIME(3) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `suspendedAt` DATETIME(3) NULL,
    `terminatedAt` DATETIME(3) NULL,
    `removedAt` DATETIME(3) NULL,
    `accountKind` VARCHAR(20) NULL,
    `accountCustomerId` INTEGER NULL,
    `accountVendorId` INTEGER NULL,
    `partyId` INTEGER NULL,
    `contactId` INTEGER NULL,
    `userId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `locationId` INTEGER NULL,
    `managerEmployeeId` INTEGER NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Employee_legalEntityId_isActive_displayName_idx`(`legalEntityId`, `isActive`, `displayName`),
    INDEX `Employee_userId_idx`(`userId`),
    INDEX `Employee_departmentId_idx`(`departmentId`),
    INDEX `Employee_managerEmployeeId_idx`(`managerEmployeeId`),
    INDEX `Employee_accountCustomerId_idx`(`accountCustomerId`),
    INDEX `Employee_accountVendorId_idx`(`accountVendorId`),
    UNIQUE INDEX `Employee_legalEntityId_employeeNo_key`(`legalEntityId`, `employeeNo`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `EmployeeCompensation` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,
    `payMode` VARCHAR(20) NOT NULL,
    `payrollCycle` VARCHAR(20) NOT NULL DEFAULT 'monthly',
    `rateAmount` DECIMAL(18, 4) NOT NULL,
    `currencyId` INTEGER NULL,
    `standardHoursPerDay` DECIMAL(10, 6) NOT NULL DEFAULT 8,
    `monthlyDivisorDays` DECIMAL(10, 6) NOT NULL DEFAULT 26,
    `activeFrom` DATETIME(3) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `workingSchedule` JSON NULL,
    `attendancePolicy` JSON NULL,
    `revisions` JSON NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    UNIQUE INDEX `EmployeeCompensation_employeeId_key`(`employeeId`),
    INDEX `EmployeeCompensation_legalEntityId_idx`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AttendanceDay` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,
    `workDate` DATETIME(3) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'present',
    `approvalStatus` VARCHAR(20) NOT NULL DEFAULT 'approved',
    `paidLeave` BOOLEAN NOT NULL DEFAULT false,
    `hours` DECIMAL(18, 4) NULL,
    `overtimeHours` DECIMAL(18, 4) NULL,
    `lateMinutes` INTEGER NOT NULL DEFAULT 0,
    `earlyDepartureMinutes` INTEGER NOT NULL DEFAULT 0,
    `note` VARCHAR(300) NULL,
    `source` VARCHAR(20) NOT NULL DEFAULT 'signInModal',
    `enteredByUserId` INTEGER NULL,
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AttendanceDay_legalEntityId_workDate_idx`(`legalEntityId`, `workDate`),
    UNIQUE INDEX `AttendanceDay_employeeId_workDate_key`(`employeeId`, `workDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AttendanceRegisterDay` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `workDate` DATETIME(3) NOT NULL,
    `state` VARCHAR(20) NOT NULL,
    `decidedAt` DATETIME(3) NOT NULL,
    `decidedByUserId` INTEGER NULL,

    UNIQUE INDEX `AttendanceRegisterDay_legalEntityId_workDate_key`(`legalEntityId`, `workDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PayrollRun` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `runType` VARCHAR(20) NOT NULL DEFAULT 'manual',
    `runLabel` VARCHAR(191) NOT NULL,
    `payDate` DATETIME(3) NOT NULL,
    `status` VARCHAR(20) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `employeeCount` INTEGER NOT NULL DEFAULT 0,
    `grossTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `netTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `postedAt` DATETIME(3) NULL,
    `periodStart` DATETIME(3) NULL,
    `periodEnd` DATETIME(3) NULL,
    `accrualBatch` INTEGER NOT NULL DEFAULT 1,
    `postingError` VARCHAR(1000) NULL,
    `autoPostAttemptedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PayrollRun_legalEntityId_payDate_idx`(`legalEntityId`, `payDate`),
    INDEX `PayrollRun_legalEntityId_status_payDate_idx`(`legalEntityId`, `status`, `payDate`),
    UNIQUE INDEX `PayrollRun_period_batch_key`(`legalEntityId`, `runType`, `periodStart`, `periodEnd`, `accrualBatch`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PayrollPayLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `payrollRunId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,
    `hours` DECIMAL(18, 4) NOT NULL DEFAULT 0,
    `gross` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `deductions` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `net` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `attendanceDeductions` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `overtimePay` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `adjustmentAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `paidDays` DECIMAL(10, 2) NULL,
    `unpaidAbsentDays` DECIMAL(10, 2) NULL,
    `incompleteDays` INTEGER NULL,
    `lineStatus` VARCHAR(20) NOT NULL DEFAULT 'ready',
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `computedBreakdown` JSON NULL,
    `statutoryBreakdown` JSON NULL,
    `accrualBillId` INTEGER NULL,

    INDEX `PayrollPayLine_legalEntityId_accrualBillId_idx`(`legalEntityId`, `accrualBillId`),
    INDEX `PayrollPayLine_employeeId_accrualBillId_idx`(`employeeId`, `accrualBillId`),
    UNIQUE INDEX `PayrollPayLine_payrollRunId_employeeId_key`(`payrollRunId`, `employeeId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PayrollAdjustment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,
    `sourcePayrollRunId` INTEGER NOT NULL,
    `sourceAttendanceDayId` INTEGER NOT NULL,
    `idempotencyKey` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reason` VARCHAR(191) NOT NULL,
    `calculation` JSON NOT NULL,
    `createdByUserId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `appliedPayrollRunId` INTEGER NULL,
    `appliedAt` DATETIME(3) NULL,

    UNIQUE INDEX `PayrollAdjustment_idempotencyKey_key`(`idempotencyKey`),
    INDEX `PayrollAdjustment_legalEntityId_status_idx`(`legalEntityId`, `status`),
    INDEX `PayrollAdjustment_employeeId_status_idx`(`employeeId`, `status`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PayrollItem` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `category` VARCHAR(20) NOT NULL DEFAULT 'earning',
    `postingAccount` VARCHAR(191) NOT NULL,
    `defaultRate` DECIMAL(18, 6) NOT NULL DEFAULT 0,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `PayrollItem_legalEntityId_code_idx`(`legalEntityId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PayrollCompanySettings` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `payFrequency` VARCHAR(191) NOT NULL DEFAULT 'Semi-monthly',
    `defaultPayDate` DATETIME(3) NULL,
    `salaryExpenseAccount` VARCHAR(191) NULL DEFAULT 'Payroll expense',
    `wageExpenseAccount` VARCHAR(191) NULL DEFAULT 'Wage expense',
    `payrollPayableAccount` VARCHAR(191) NULL DEFAULT 'Payroll payable',
    `taxLiabilityAccount` VARCHAR(191) NULL DEFAULT 'Payroll tax payable',
    `autoAccrualEnabled` BOOLEAN NOT NULL DEFAULT true,
    `autoPostEnabled` BOOLEAN NOT NULL DEFAULT true,
    `workingSchedule` JSON NULL,
    `attendancePolicy` JSON NULL,
    `accrualStartMonth` DATETIME(3) NULL,

    UNIQUE INDEX `PayrollCompanySettings_legalEntityId_key`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductRelease` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `version` VARCHAR(40) NOT NULL,
    `channel` VARCHAR(20) NOT NULL,
    `state` VARCHAR(20) NOT NULL,
    `publishedAt` DATETIME(3) NULL,
    `releaseType` VARCHAR(20) NOT NULL,
    `releaseNotes` TEXT NOT NULL,
    `mandatory` BOOLEAN NOT NULL DEFAULT false,
    `minimumSupportedVersion` VARCHAR(40) NOT NULL,
    `manifest` JSON NOT NULL,
    `manifestSignature` VARCHAR(191) NOT NULL,

    INDEX `ProductRelease_channel_state_publishedAt_id_idx`(`channel`, `state`, `publishedAt`, `id`),
    INDEX `ProductRelease_version_idx`(`version`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductReleaseArtifact` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `releaseId` INTEGER NOT NULL,
    `platform` VARCHAR(20) NOT NULL,
    `architecture` VARCHAR(20) NOT NULL,
    `filename` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `url` VARCHAR(2048) NOT NULL,
    `size` BIGINT NOT NULL,
    `sha256` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `format` VARCHAR(40) NOT NULL,

    INDEX `ProductReleaseArtifact_filename_idx`(`filename`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProductReleaseAudit` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `releaseId` INTEGER NOT NULL,
    `fromState` VARCHAR(20) NULL,
    `toState` VARCHAR(20) NOT NULL,
    `changedBy` VARCHAR(191) NULL,
    `changedAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `ProductReleaseAudit_releaseId_changedAt_idx`(`releaseId`, `changedAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Vendor` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `contactId` INTEGER NULL,
    `partyId` INTEGER NULL,
    `name` VARCHAR(200) NOT NULL,
    `code` VARCHAR(191) NULL,
    `taxId` VARCHAR(1100) NULL,
    `phone` VARCHAR(320) NULL,
    `whatsapp` VARCHAR(320) NULL,
    `email` VARCHAR(320) NULL,
    `address` VARCHAR(1000) NULL,
    `businessType` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdByUserId` INTEGER NULL,
    `updatedByUserId` INTEGER NULL,
    `createdByName` VARCHAR(191) NULL,
    `updatedByName` VARCHAR(191) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Vendor_legalEntityId_name_idx`(`legalEntityId`, `name`),
    INDEX `Vendor_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `Vendor_legalEntityId_createdByUserId_createdAt_idx`(`legalEntityId`, `createdByUserId`, `createdAt`),
    INDEX `Vendor_contactId_idx`(`contactId`),
    INDEX `Vendor_partyId_idx`(`partyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorBankAccount` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `vendorId` INTEGER NOT NULL,
    `label` VARCHAR(191) NULL,
    `bankName` VARCHAR(191) NULL,
    `accountNumberEnc` VARCHAR(1100) NULL,
    `last4` VARCHAR(4) NULL,
    `routingNumberEnc` VARCHAR(1100) NULL,
    `ibanEnc` VARCHAR(1100) NULL,
    `swiftEnc` VARCHAR(1100) NULL,
    `isDefault` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdByUserId` INTEGER NULL,
    `updatedByUserId` INTEGER NULL,
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `VendorBankAccount_vendorId_idx`(`vendorId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `APBill` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `billNumber` VARCHAR(191) NOT NULL,
    `sourceType` VARCHAR(40) NULL,
    `sourceId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `customerId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'received',
    `issueDate` DATETIME(3) NOT NULL,
    `dueDate` DATETIME(3) NULL,
    `currencyId` INTEGER NULL,
    `subtotal` DECIMAL(18, 2) NOT NULL,
    `taxTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `freightAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `totalAmount` DECIMAL(18, 2) NOT NULL,
    `cashPaidAtBill` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `creditTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `receiptWarehouseId` INTEGER NULL,
    `payrollRunId` INTEGER NULL,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `APBill_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `APBill_legalEntityId_issueDate_idx`(`legalEntityId`, `issueDate`),
    INDEX `APBill_legalEntityId_status_issueDate_idx`(`legalEntityId`, `status`, `issueDate`),
    INDEX `APBill_vendorId_issueDate_idx`(`vendorId`, `issueDate`),
    INDEX `APBill_customerId_issueDate_idx`(`customerId`, `issueDate`),
    INDEX `APBill_receiptWarehouseId_idx`(`receiptWarehouseId`),
    INDEX `APBill_payrollRunId_idx`(`payrollRunId`),
    UNIQUE INDEX `APBill_legalEntityId_billNumber_key`(`legalEntityId`, `billNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `APBillLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `apBillId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(20, 8) NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxCodeId` INTEGER NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `APBillLine_apBillId_idx`(`apBillId`),
    INDEX `APBillLine_productId_idx`(`productId`),
    INDEX `APBillLine_warehouseId_idx`(`warehouseId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `APPayment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `paymentNumber` VARCHAR(191) NOT NULL,
    `vendorId` INTEGER NULL,
    `customerId` INTEGER NULL,
    `employeeId` INTEGER NULL,
    `direction` VARCHAR(20) NOT NULL DEFAULT 'outbound',
    `method` VARCHAR(191) NOT NULL,
    `bankAccountId` INTEGER NULL,
    `paymentDate` DATETIME(3) NOT NULL,
    `currencyId` INTEGER NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `APPayment_legalEntityId_paymentDate_idx`(`legalEntityId`, `paymentDate`),
    INDEX `APPayment_vendorId_paymentDate_idx`(`vendorId`, `paymentDate`),
    INDEX `APPayment_customerId_paymentDate_idx`(`customerId`, `paymentDate`),
    INDEX `APPayment_employeeId_paymentDate_idx`(`employeeId`, `paymentDate`),
    INDEX `APPayment_bankAccountId_paymentDate_idx`(`bankAccountId`, `paymentDate`),
    UNIQUE INDEX `APPayment_legalEntityId_paymentNumber_key`(`legalEntityId`, `paymentNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BankAccount` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `accountNumber` VARCHAR(1100) NULL,
    `bankName` VARCHAR(191) NULL,
    `currencyId` INTEGER NULL,
    `balance` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `BankAccount_legalEntityId_idx`(`legalEntityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PettyCashExpense` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `expenseDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `category` VARCHAR(160) NOT NULL,
    `notes` VARCHAR(500) NULL,
    `currencyId` INTEGER NULL,
    `deletedAt` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PettyCashExpense_legalEntityId_expenseDate_idx`(`legalEntityId`, `expenseDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `purchase_requisition` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legal_entity_id` INTEGER NOT NULL,
    `title` VARCHAR(200) NOT NULL,
    `vendor_id` INTEGER NULL,
    `currency_id` INTEGER NULL,
    `need_by_date` DATETIME(3) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `lines_json` JSON NOT NULL,
    `notes` VARCHAR(1000) NULL,
    `po_id` INTEGER NULL,
    `requested_by_user_id` INTEGER NULL,
    `decided_by_user_id` INTEGER NULL,
    `decided_at` DATETIME(3) NULL,
    `created_at` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updated_at` DATETIME(3) NOT NULL,

    INDEX `purchase_requisition_legal_entity_id_created_at_idx`(`legal_entity_id`, `created_at`),
    INDEX `purchase_requisition_po_id_idx`(`po_id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProcurementRfq` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `rfqNo` VARCHAR(80) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `sourceRequisitionId` INTEGER NULL,
    `requestedByUserId` INTEGER NULL,
    `issuedByUserId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `dueDate` DATETIME(3) NOT NULL,
    `notes` TEXT NULL,

    INDEX `ProcurementRfq_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `ProcurementRfq_sourceRequisitionId_idx`(`sourceRequisitionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProcurementRfqLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `rfqId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,

    INDEX `ProcurementRfqLine_rfqId_position_idx`(`rfqId`, `position`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ProcurementInvitation` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `rfqId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `invitedByUserId` INTEGER NULL,

    UNIQUE INDEX `ProcurementInvitation_rfqId_vendorId_key`(`rfqId`, `vendorId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupplierQuotation` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `rfqId` INTEGER NOT NULL,
    `invitationId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `quoteNo` VARCHAR(80) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `quoteDate` DATETIME(3) NOT NULL,
    `validUntil` DATETIME(3) NOT NULL,
    `leadTimeDays` INTEGER NULL,
    `notes` TEXT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `createdByUserId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'submitted',
    `awardedByUserId` INTEGER NULL,
    `awardedAt` DATETIME(3) NULL,
    `awardReason` VARCHAR(2000) NULL,
    `purchaseOrderId` INTEGER NULL,

    INDEX `SupplierQuotation_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `SupplierQuotation_rfqId_idx`(`rfqId`),
    INDEX `SupplierQuotation_vendorId_idx`(`vendorId`),
    INDEX `SupplierQuotation_purchaseOrderId_idx`(`purchaseOrderId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupplierQuotationLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `quotationId` INTEGER NOT NULL,
    `rfqLineId` INTEGER NOT NULL,
    `position` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `taxCodeId` INTEGER NULL,
    `description` VARCHAR(1000) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitCost` DECIMAL(18, 2) NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL,
    `lineTotal` DECIMAL(18, 2) NOT NULL,

    UNIQUE INDEX `SupplierQuotationLine_quotationId_rfqLineId_key`(`quotationId`, `rfqLineId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupplierPriceAgreement` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `unitCost` DECIMAL(18, 2) NOT NULL,
    `minQuantity` DECIMAL(18, 4) NOT NULL DEFAULT 1,
    `validFrom` DATETIME(3) NOT NULL,
    `validUntil` DATETIME(3) NULL,
    `leadTimeDays` INTEGER NULL,
    `notes` TEXT NULL,
    `createdByUserId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `SupplierPriceAgreement_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `SupplierPriceAgreement_vendorId_productId_currencyId_idx`(`vendorId`, `productId`, `currencyId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupplierReceiptInspection` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `itemReceiptId` INTEGER NOT NULL,
    `receiptLineId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `receivedQuantity` DECIMAL(18, 4) NOT NULL,
    `acceptedQuantity` DECIMAL(18, 4) NOT NULL,
    `rejectedQuantity` DECIMAL(18, 4) NOT NULL,
    `inspectedAt` DATETIME(3) NOT NULL,
    `inspectedByUserId` INTEGER NULL,
    `reference` VARCHAR(160) NOT NULL,
    `notes` TEXT NULL,
    `voidedAt` DATETIME(3) NULL,
    `voidedByUserId` INTEGER NULL,
    `voidReason` VARCHAR(1000) NULL,

    INDEX `SupplierReceiptInspection_legalEntityId_inspectedAt_idx`(`legalEntityId`, `inspectedAt`),
    INDEX `SupplierReceiptInspection_itemReceiptId_idx`(`itemReceiptId`),
    INDEX `SupplierReceiptInspection_receiptLineId_reference_idx`(`receiptLineId`, `reference`),
    INDEX `SupplierReceiptInspection_vendorId_idx`(`vendorId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `VendorCreditDoc` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `creditNo` VARCHAR(191) NOT NULL,
    `reference` VARCHAR(160) NULL,
    `reason` TEXT NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'openCredit',
    `applyTo` TEXT NULL,
    `creditDate` DATETIME(3) NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    INDEX `VendorCreditDoc_legalEntityId_creditDate_idx`(`legalEntityId`, `creditDate`),
    INDEX `VendorCreditDoc_vendorId_idx`(`vendorId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PaymentRun` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `title` VARCHAR(191) NOT NULL,
    `paymentRail` VARCHAR(20) NOT NULL DEFAULT 'bankTransfer',
    `bankAccountId` INTEGER NULL,
    `paymentDate` DATETIME(3) NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `totalAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `createdByUserId` INTEGER NULL,
    `submittedAt` DATETIME(3) NULL,
    `decidedByUserId` INTEGER NULL,
    `decidedAt` DATETIME(3) NULL,
    `decisionNote` TEXT NULL,
    `completedAt` DATETIME(3) NULL,
    `journalId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `PaymentRun_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `PaymentRun_bankAccountId_idx`(`bankAccountId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PaymentRunLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `paymentRunId` INTEGER NOT NULL,
    `vendorId` INTEGER NOT NULL,
    `apBillId` INTEGER NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `apPaymentId` INTEGER NULL,

    INDEX `PaymentRunLine_apBillId_idx`(`apBillId`),
    INDEX `PaymentRunLine_apPaymentId_idx`(`apPaymentId`),
    UNIQUE INDEX `PaymentRunLine_paymentRunId_apBillId_key`(`paymentRunId`, `apBillId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ExpenseReport` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,
    `title` VARCHAR(191) NOT NULL,
    `currencyId` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `totalAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `createdByUserId` INTEGER NULL,
    `submittedAt` DATETIME(3) NULL,
    `decidedByUserId` INTEGER NULL,
    `decidedAt` DATETIME(3) NULL,
    `decisionNote` TEXT NULL,
    `accrualJournalId` INTEGER NULL,
    `paidAt` DATETIME(3) NULL,
    `paymentJournalId` INTEGER NULL,
    `bankAccountId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `ExpenseReport_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `ExpenseReport_employeeId_idx`(`employeeId`),
    INDEX `ExpenseReport_bankAccountId_idx`(`bankAccountId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ExpenseReportLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `expenseReportId` INTEGER NOT NULL,
    `lineDate` DATETIME(3) NOT NULL,
    `category` VARCHAR(30) NOT NULL,
    `description` TEXT NULL,
    `accountId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `projectId` INTEGER NULL,
    `quantity` DECIMAL(20, 8) NULL,
    `unitAmount` DECIMAL(20, 8) NULL,
    `mileageDistance` DECIMAL(20, 8) NULL,
    `mileageRatePerUnit` DECIMAL(20, 8) NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `merchantName` VARCHAR(191) NULL,
    `receiptFileName` VARCHAR(255) NULL,
    `receiptMimeType` VARCHAR(100) NULL,
    `receiptContentBase64` MEDIUMTEXT NULL,

    INDEX `ExpenseReportLine_expenseReportId_lineDate_idx`(`expenseReportId`, `lineDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ManagementReport` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `ownerUserId` INTEGER NULL,
    `name` VARCHAR(160) NOT NULL,
    `dataset` VARCHAR(60) NOT NULL,
    `filters` JSON NOT NULL,
    `columns` JSON NOT NULL,
    `visibility` VARCHAR(20) NOT NULL DEFAULT 'private',
    `sharedRoleNames` JSON NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ManagementReport_legalEntityId_isActive_updatedAt_idx`(`legalEntityId`, `isActive`, `updatedAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `report_schedule` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legal_entity_id` INTEGER NOT NULL,
    `book_id` INTEGER NULL,
    `report` VARCHAR(40) NOT NULL,
    `frequency` VARCHAR(20) NOT NULL,
    `interval_count` INTEGER NOT NULL DEFAULT 1,
    `recipients_json` JSON NOT NULL,
    `next_run_date` DATETIME(3) NOT NULL,
    `last_run_at` DATETIME(3) NULL,
    `created_by_user_id` INTEGER NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'active',
    `management_report_id` INTEGER NULL,

    INDEX `report_schedule_legal_entity_id_next_run_date_idx`(`legal_entity_id`, `next_run_date`),
    INDEX `report_schedule_status_next_run_date_idx`(`status`, `next_run_date`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ReportScheduleOccurrence` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `scheduleId` INTEGER NOT NULL,
    `legalEntityId` INTEGER NOT NULL,
    `bookId` INTEGER NULL,
    `report` VARCHAR(40) NOT NULL,
    `recipients` JSON NOT NULL,
    `createdByUserId` INTEGER NULL,
    `dueDate` DATETIME(3) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'pending',
    `attemptCount` INTEGER NOT NULL DEFAULT 0,
    `maxAttempts` INTEGER NOT NULL DEFAULT 5,
    `nextAttemptAt` DATETIME(3) NOT NULL,
    `workerToken` VARCHAR(36) NULL,
    `leaseUntil` DATETIME(3) NULL,
    `emailMessageIds` JSON NULL,
    `errorCode` VARCHAR(80) NULL,
    `completedAt` DATETIME(3) NULL,
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ReportScheduleOccurrence_legalEntityId_idx`(`legalEntityId`),
    INDEX `ReportScheduleOccurrence_status_nextAttemptAt_idx`(`status`, `nextAttemptAt`),
    UNIQUE INDEX `ReportScheduleOccurrence_scheduleId_dueDate_key`(`scheduleId`, `dueDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Customer` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `partyId` INTEGER NULL,
    `contactId` INTEGER NULL,
    `code` VARCHAR(191) NULL,
    `companyName` VARCHAR(200) NOT NULL,
    `name` VARCHAR(200) NOT NULL,
    `fatherName` VARCHAR(191) NULL,
    `nationalId` VARCHAR(1100) NULL,
    `taxId` VARCHAR(1100) NULL,
    `phone1` VARCHAR(320) NULL,
    `phone2` VARCHAR(320) NULL,
    `phone3` VARCHAR(320) NULL,
    `phone4` VARCHAR(320) NULL,
    `whatsapp` VARCHAR(320) NULL,
    `email` VARCHAR(320) NULL,
    `address` VARCHAR(1000) NULL,
    `city` VARCHAR(191) NULL,
    `province` VARCHAR(191) NULL,
    `country` VARCHAR(191) NULL,
    `postalCode` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `businessType` VARCHAR(191) NULL,
    `defaultCurrencyId` INTEGER NOT NULL,
    `creditLimit` DECIMAL(18, 2) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdByUserId` INTEGER NULL,
    `updatedByUserId` INTEGER NULL,
    `createdByName` VARCHAR(191) NULL,
    `updatedByName` VARCHAR(191) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Customer_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `Customer_legalEntityId_name_idx`(`legalEntityId`, `name`),
    INDEX `Customer_legalEntityId_companyName_idx`(`legalEntityId`, `companyName`),
    INDEX `Customer_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `Customer_legalEntityId_createdByUserId_createdAt_idx`(`legalEntityId`, `createdByUserId`, `createdAt`),
    INDEX `Customer_partyId_idx`(`partyId`),
    INDEX `Customer_contactId_idx`(`contactId`),
    INDEX `Customer_defaultCurrencyId_idx`(`defaultCurrencyId`),
    UNIQUE INDEX `Customer_legalEntityId_contactId_key`(`legalEntityId`, `contactId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ARInvoice` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `invoiceNumber` VARCHAR(191) NOT NULL,
    `sourceType` VARCHAR(40) NULL,
    `sourceId` INTEGER NULL,
    `customerId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `walkInName` VARCHAR(200) NULL,
    `partnerName` VARCHAR(200) NULL,
    `salespersonUserId` INTEGER NULL,
    `reference` VARCHAR(160) NULL,
    `status` VARCHAR(20) NOT NULL,
    `issueDate` DATETIME(3) NOT NULL,
    `dueDate` DATETIME(3) NULL,
    `currencyId` INTEGER NOT NULL,
    `subtotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `taxTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `totalAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `creditTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ARInvoice_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `ARInvoice_legalEntityId_issueDate_idx`(`legalEntityId`, `issueDate`),
    INDEX `ARInvoice_legalEntityId_status_issueDate_idx`(`legalEntityId`, `status`, `issueDate`),
    INDEX `ARInvoice_customerId_issueDate_idx`(`customerId`, `issueDate`),
    INDEX `ARInvoice_vendorId_issueDate_idx`(`vendorId`, `issueDate`),
    INDEX `ARInvoice_salespersonUserId_idx`(`salespersonUserId`),
    INDEX `ARInvoice_currencyId_idx`(`currencyId`),
    UNIQUE INDEX `ARInvoice_sourceType_sourceId_key`(`sourceType`, `sourceId`),
    UNIQUE INDEX `ARInvoice_legalEntityId_invoiceNumber_key`(`legalEntityId`, `invoiceNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ARInvoiceLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `arInvoiceId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `description` VARCHAR(1000) NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,
    `lineSubtotal` DECIMAL(18, 2) NOT NULL,
    `taxCodeId` INTEGER NULL,
    `taxAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `lineTotal` DECIMAL(18, 2) NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `ARInvoiceLine_arInvoiceId_idx`(`arInvoiceId`),
    INDEX `ARInvoiceLine_productId_idx`(`productId`),
    INDEX `ARInvoiceLine_warehouseId_idx`(`warehouseId`),
    INDEX `ARInvoiceLine_taxCodeId_idx`(`taxCodeId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ARReceipt` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `receiptNumber` VARCHAR(191) NOT NULL,
    `customerId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `employeeId` INTEGER NULL,
    `direction` VARCHAR(16) NOT NULL DEFAULT 'inbound',
    `method` VARCHAR(191) NOT NULL DEFAULT 'cash',
    `bankAccountId` INTEGER NULL,
    `receiptDate` DATETIME(3) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reference` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ARReceipt_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `ARReceipt_legalEntityId_receiptDate_idx`(`legalEntityId`, `receiptDate`),
    INDEX `ARReceipt_customerId_receiptDate_idx`(`customerId`, `receiptDate`),
    INDEX `ARReceipt_vendorId_receiptDate_idx`(`vendorId`, `receiptDate`),
    INDEX `ARReceipt_employeeId_idx`(`employeeId`),
    INDEX `ARReceipt_bankAccountId_receiptDate_idx`(`bankAccountId`, `receiptDate`),
    INDEX `ARReceipt_currencyId_idx`(`currencyId`),
    UNIQUE INDEX `ARReceipt_legalEntityId_receiptNumber_key`(`legalEntityId`, `receiptNumber`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PaymentAllocation` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `arReceiptId` INTEGER NULL,
    `apPaymentId` INTEGER NULL,
    `arInvoiceId` INTEGER NULL,
    `apBillId` INTEGER NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `reversedAmount` DECIMAL(18, 2) NULL,
    `reversedAt` DATETIME(3) NULL,
    `reversalReason` VARCHAR(500) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `PaymentAllocation_arReceiptId_idx`(`arReceiptId`),
    INDEX `PaymentAllocation_apPaymentId_idx`(`apPaymentId`),
    INDEX `PaymentAllocation_arInvoiceId_idx`(`arInvoiceId`),
    INDEX `PaymentAllocation_apBillId_idx`(`apBillId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PrintLayoutState` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `ownerKey` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `documentType` VARCHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NOT NULL,
    `revision` INTEGER NOT NULL,
    `library` JSON NOT NULL,

    UNIQUE INDEX `PrintLayoutState_legalEntityId_ownerKey_documentType_key`(`legalEntityId`, `ownerKey`, `documentType`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TaxCode` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `jurisdictionId` INTEGER NULL,
    `productTaxCategory` VARCHAR(191) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `TaxCode_legalEntityId_code_idx`(`legalEntityId`, `code`),
    INDEX `TaxCode_jurisdictionId_idx`(`jurisdictionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TaxRate` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `taxCodeId` INTEGER NOT NULL,
    `rate` DECIMAL(18, 8) NOT NULL,
    `startDate` DATETIME(3) NOT NULL,
    `endDate` DATETIME(3) NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `TaxRate_taxCodeId_startDate_idx`(`taxCodeId`, `startDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TaxJurisdiction` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `organizationId` INTEGER NOT NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `country` VARCHAR(191) NOT NULL,
    `region` VARCHAR(191) NULL,

    UNIQUE INDEX `TaxJurisdiction_organizationId_code_key`(`organizationId`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TaxNexus` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `jurisdictionId` INTEGER NOT NULL,
    `registrationId` VARCHAR(191) NULL,
    `effectiveFrom` DATETIME(3) NOT NULL,
    `effectiveTo` DATETIME(3) NULL,

    UNIQUE INDEX `TaxNexus_legalEntityId_jurisdictionId_key`(`legalEntityId`, `jurisdictionId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ZakatMetalPrice` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `metal` VARCHAR(10) NOT NULL,
    `pricePerGram` DECIMAL(20, 8) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `effectiveDate` DATETIME(3) NOT NULL,
    `source` VARCHAR(191) NULL,

    INDEX `ZakatMetalPrice_legalEntityId_effectiveDate_idx`(`legalEntityId`, `effectiveDate`),
    UNIQUE INDEX `ZakatMetalPrice_legalEntityId_metal_effectiveDate_key`(`legalEntityId`, `metal`, `effectiveDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ZakatHolding` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `kind` VARCHAR(191) NOT NULL,
    `label` VARCHAR(191) NOT NULL,
    `weightGrams` DECIMAL(18, 4) NULL,
    `purityCarat` DECIMAL(10, 4) NULL,
    `value` DECIMAL(18, 2) NULL,
    `quantity` DECIMAL(18, 4) NULL,
    `currencyId` INTEGER NOT NULL,
    `details` JSON NULL,
    `excluded` BOOLEAN NOT NULL DEFAULT false,
    `exclusionReason` TEXT NULL,
    `acquiredOn` DATETIME(3) NULL,

    INDEX `ZakatHolding_legalEntityId_kind_label_idx`(`legalEntityId`, `kind`, `label`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ZakatAssessment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `kind` VARCHAR(20) NOT NULL,
    `hawlIndex` INTEGER NOT NULL,
    `assessmentDate` DATETIME(3) NOT NULL,
    `hijriYear` INTEGER NOT NULL,
    `hijriMonth` INTEGER NOT NULL,
    `hijriDay` INTEGER NOT NULL,
    `calendar` VARCHAR(10) NOT NULL,
    `rate` DECIMAL(14, 12) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `zakatableTotal` DECIMAL(18, 2) NOT NULL,
    `deductionsTotal` DECIMAL(18, 2) NOT NULL,
    `netBase` DECIMAL(18, 2) NOT NULL,
    `nisabValue` DECIMAL(18, 2) NOT NULL,
    `nisabStandard` VARCHAR(10) NOT NULL,
    `aboveNisab` BOOLEAN NOT NULL,
    `zakatDue` DECIMAL(18, 2) NOT NULL,
    `paidTotal` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `status` VARCHAR(20) NOT NULL,
    `snapshot` JSON NOT NULL,
    `computedAt` DATETIME(3) NOT NULL,

    INDEX `ZakatAssessment_legalEntityId_assessmentDate_idx`(`legalEntityId`, `assessmentDate`),
    UNIQUE INDEX `ZakatAssessment_legalEntityId_kind_hawlIndex_key`(`legalEntityId`, `kind`, `hawlIndex`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ZakatPayment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `assessmentId` INTEGER NOT NULL,
    `amount` DECIMAL(18, 2) NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `paidOn` DATETIME(3) NOT NULL,
    `recipientCategory` VARCHAR(40) NULL,
    `recipientName` VARCHAR(191) NULL,
    `inAdvance` BOOLEAN NOT NULL DEFAULT false,
    `notes` TEXT NULL,

    INDEX `ZakatPayment_assessmentId_paidOn_idx`(`assessmentId`, `paidOn`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ServiceOrder` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `customerId` INTEGER NOT NULL,
    `currencyId` INTEGER NOT NULL,
    `currencyCode` VARCHAR(8) NOT NULL,
    `title` VARCHAR(191) NOT NULL,
    `notes` TEXT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'draft',
    `revision` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `ServiceOrder_legalEntityId_id_idx`(`legalEntityId`, `id`),
    INDEX `ServiceOrder_legalEntityId_status_id_idx`(`legalEntityId`, `status`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ServiceOrderLine` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `serviceOrderId` INTEGER NOT NULL,
    `productId` INTEGER NOT NULL,
    `description` VARCHAR(191) NOT NULL,
    `quantity` DECIMAL(18, 4) NOT NULL,
    `unitPrice` DECIMAL(18, 2) NOT NULL,

    INDEX `ServiceOrderLine_serviceOrderId_id_idx`(`serviceOrderId`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupermarketAisle` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `zone` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupermarketAisle_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupermarketRegister` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `warehouseId` INTEGER NULL,
    `cashierEmployeeId` INTEGER NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `floatAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupermarketRegister_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupermarketProductPlacement` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `aisleId` INTEGER NULL,
    `shelfCode` VARCHAR(191) NULL,
    `facingCount` INTEGER NULL,
    `minShelfQty` INTEGER NULL,
    `isPrimary` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupermarketProductPlacement_legalEntityId_isActive_id_idx`(`legalEntityId`, `isActive`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupermarketInventoryBatch` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `batchCode` VARCHAR(191) NOT NULL,
    `receivedDate` DATETIME(3) NULL,
    `expiryDate` DATETIME(3) NULL,
    `quantityOnHand` DECIMAL(18, 4) NOT NULL DEFAULT 0,
    `unitCost` DECIMAL(20, 8) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupermarketInventoryBatch_legalEntityId_isActive_expiryDate_idx`(`legalEntityId`, `isActive`, `expiryDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupermarketStockCount` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `warehouseId` INTEGER NULL,
    `aisleId` INTEGER NULL,
    `productId` INTEGER NULL,
    `batchId` INTEGER NULL,
    `countDate` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `expectedQty` DECIMAL(18, 4) NULL,
    `countedQty` DECIMAL(18, 4) NOT NULL,
    `varianceQty` DECIMAL(18, 4) NOT NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupermarketStockCount_legalEntityId_isActive_countDate_idx`(`legalEntityId`, `isActive`, `countDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartsBrand` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PartsBrand_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartsVehicleModel` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `brandId` INTEGER NULL,
    `makeName` VARCHAR(191) NOT NULL,
    `modelName` VARCHAR(191) NOT NULL,
    `yearFrom` INTEGER NULL,
    `yearTo` INTEGER NULL,
    `engineNote` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PartsVehicleModel_legalEntityId_isActive_makeName_modelName_idx`(`legalEntityId`, `isActive`, `makeName`, `modelName`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartsZone` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `warehouseId` INTEGER NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `shelfCode` VARCHAR(191) NULL,
    `binCode` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PartsZone_legalEntityId_isActive_code_idx`(`legalEntityId`, `isActive`, `code`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartsCompatibility` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `brandId` INTEGER NULL,
    `vehicleModelId` INTEGER NULL,
    `zoneId` INTEGER NULL,
    `partNumber` VARCHAR(191) NULL,
    `oemReference` VARCHAR(191) NULL,
    `fitmentNote` TEXT NULL,
    `isPrimary` BOOLEAN NOT NULL DEFAULT false,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PartsCompatibility_legalEntityId_isActive_id_idx`(`legalEntityId`, `isActive`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `PartsWarrantyClaim` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `productId` INTEGER NULL,
    `vendorId` INTEGER NULL,
    `warehouseId` INTEGER NULL,
    `zoneId` INTEGER NULL,
    `claimNumber` VARCHAR(191) NOT NULL,
    `serialNumber` VARCHAR(191) NULL,
    `saleDate` DATETIME(3) NULL,
    `claimDate` DATETIME(3) NULL,
    `status` VARCHAR(191) NULL DEFAULT 'Open',
    `issueSummary` TEXT NULL,
    `resolutionNotes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `PartsWarrantyClaim_legalEntityId_isActive_claimDate_idx`(`legalEntityId`, `isActive`, `claimDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UniversityDepartment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `chairName` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `UniversityDepartment_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `UniversityInstructor` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `instructorCode` VARCHAR(191) NOT NULL,
    `displayName` VARCHAR(191) NOT NULL,
    `departmentId` INTEGER NULL,
    `title` VARCHAR(191) NULL,
    `phone` VARCHAR(191) NULL,
    `email` VARCHAR(191) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `UniversityInstructor_legalEntityId_isActive_displayName_idx`(`legalEntityId`, `isActive`, `displayName`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicTerm` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `academicYear` VARCHAR(191) NULL,
    `startDate` DATETIME(3) NULL,
    `endDate` DATETIME(3) NULL,
    `status` VARCHAR(191) NULL DEFAULT 'Planning',
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicTerm_legalEntityId_isActive_startDate_idx`(`legalEntityId`, `isActive`, `startDate`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicClass` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `termId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `instructorEmployeeId` INTEGER NULL,
    `courseCode` VARCHAR(191) NOT NULL,
    `className` VARCHAR(191) NOT NULL,
    `room` VARCHAR(191) NULL,
    `capacity` INTEGER NULL,
    `schedule` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicClass_legalEntityId_isActive_id_idx`(`legalEntityId`, `isActive`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TimetableEntry` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `termId` INTEGER NULL,
    `classId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `instructorEmployeeId` INTEGER NULL,
    `day` VARCHAR(191) NOT NULL,
    `timeSlot` VARCHAR(191) NOT NULL,
    `room` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `TimetableEntry_legalEntityId_isActive_id_idx`(`legalEntityId`, `isActive`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicCampus` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(191) NULL,
    `name` VARCHAR(191) NOT NULL,
    `city` VARCHAR(191) NULL,
    `address` TEXT NULL,
    `phone` VARCHAR(191) NULL,
    `headName` VARCHAR(191) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicCampus_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicProgram` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `campusId` INTEGER NULL,
    `departmentId` INTEGER NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `level` VARCHAR(191) NULL,
    `durationYears` INTEGER NULL,
    `awardName` VARCHAR(191) NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicProgram_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicSection` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `campusId` INTEGER NULL,
    `programId` INTEGER NULL,
    `termId` INTEGER NULL,
    `homeroomInstructorId` INTEGER NULL,
    `code` VARCHAR(191) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `room` VARCHAR(191) NULL,
    `capacity` INTEGER NULL,
    `schedule` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicSection_legalEntityId_isActive_name_idx`(`legalEntityId`, `isActive`, `name`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `AcademicStudent` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `campusId` INTEGER NULL,
    `programId` INTEGER NULL,
    `currentSectionId` INTEGER NULL,
    `billingCustomerId` INTEGER NULL,
    `studentCode` VARCHAR(191) NOT NULL,
    `firstName` VARCHAR(191) NOT NULL,
    `lastName` VARCHAR(191) NOT NULL,
    `preferredName` VARCHAR(191) NULL,
    `gender` VARCHAR(191) NULL,
    `dateOfBirth` DATETIME(3) NULL,
    `admissionDate` DATETIME(3) NULL,
    `status` VARCHAR(191) NULL DEFAULT 'Active',
    `guardianName` VARCHAR(191) NULL,
    `guardianPhone` VARCHAR(191) NULL,
    `guardianEmail` VARCHAR(191) NULL,
    `phone` VARCHAR(191) NULL,
    `email` VARCHAR(191) NULL,
    `address` TEXT NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `AcademicStudent_legalEntityId_isActive_lastName_firstName_idx`(`legalEntityId`, `isActive`, `lastName`, `firstName`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `StudentEnrollment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `studentId` INTEGER NULL,
    `termId` INTEGER NULL,
    `programId` INTEGER NULL,
    `sectionId` INTEGER NULL,
    `rollNumber` VARCHAR(191) NULL,
    `status` VARCHAR(191) NULL DEFAULT 'Enrolled',
    `enrolledOn` DATETIME(3) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `StudentEnrollment_legalEntityId_isActive_id_idx`(`legalEntityId`, `isActive`, `id`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Activity` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `type` VARCHAR(20) NOT NULL DEFAULT 'task',
    `customType` VARCHAR(80) NULL,
    `title` VARCHAR(200) NOT NULL,
    `status` VARCHAR(20) NOT NULL DEFAULT 'planned',
    `priority` VARCHAR(20) NOT NULL DEFAULT 'normal',
    `assignedUserId` INTEGER NULL,
    `createdByUserId` INTEGER NULL,
    `dueAt` DATETIME(3) NULL,
    `endAt` DATETIME(3) NULL,
    `reminderAt` DATETIME(3) NULL,
    `notes` TEXT NULL,
    `customFields` JSON NOT NULL,
    `completedAt` DATETIME(3) NULL,
    `campaignId` INTEGER NULL,
    `parentActivityId` INTEGER NULL,
    `projectId` INTEGER NULL,
    `isMilestone` BOOLEAN NOT NULL DEFAULT false,
    `version` INTEGER NOT NULL DEFAULT 1,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `Activity_legalEntityId_isActive_dueAt_idx`(`legalEntityId`, `isActive`, `dueAt`),
    INDEX `Activity_legalEntityId_completedAt_idx`(`legalEntityId`, `completedAt`),
    INDEX `Activity_assignedUserId_status_idx`(`assignedUserId`, `status`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ActivityDependency` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `activityId` INTEGER NOT NULL,
    `dependsOnId` INTEGER NOT NULL,

    UNIQUE INDEX `ActivityDependency_activityId_dependsOnId_key`(`activityId`, `dependsOnId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ActivityLink` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `activityId` INTEGER NOT NULL,
    `entityType` VARCHAR(40) NOT NULL,
    `entityId` INTEGER NOT NULL,

    INDEX `ActivityLink_legalEntityId_entityType_entityId_idx`(`legalEntityId`, `entityType`, `entityId`),
    UNIQUE INDEX `ActivityLink_activityId_entityType_entityId_key`(`activityId`, `entityType`, `entityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ActivityComment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `activityId` INTEGER NOT NULL,
    `authorUserId` INTEGER NULL,
    `body` TEXT NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `ActivityReminder` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `activityId` INTEGER NOT NULL,
    `activityVersion` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `dueAt` DATETIME(3) NOT NULL,
    `readAt` DATETIME(3) NULL,

    INDEX `ActivityReminder_userId_dueAt_idx`(`userId`, `dueAt`),
    INDEX `ActivityReminder_readAt_dueAt_idx`(`readAt`, `dueAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupportCategory` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(100) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupportTicket` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `ticketNo` VARCHAR(80) NOT NULL,
    `customerId` INTEGER NOT NULL,
    `categoryId` INTEGER NULL,
    `assignedUserId` INTEGER NULL,
    `subject` VARCHAR(200) NOT NULL,
    `description` TEXT NOT NULL,
    `priority` VARCHAR(20) NOT NULL DEFAULT 'normal',
    `status` VARCHAR(20) NOT NULL DEFAULT 'open',
    `resolution` TEXT NULL,
    `resolvedAt` DATETIME(3) NULL,
    `satisfactionScore` INTEGER NULL,
    `satisfactionComment` TEXT NULL,
    `feedbackSource` VARCHAR(160) NULL,
    `feedbackAt` DATETIME(3) NULL,
    `feedbackRecordedByUserId` INTEGER NULL,
    `version` INTEGER NOT NULL DEFAULT 1,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `SupportTicket_legalEntityId_status_idx`(`legalEntityId`, `status`),
    INDEX `SupportTicket_legalEntityId_createdAt_idx`(`legalEntityId`, `createdAt`),
    INDEX `SupportTicket_customerId_updatedAt_idx`(`customerId`, `updatedAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `SupportMessage` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `ticketId` INTEGER NOT NULL,
    `authorUserId` INTEGER NULL,
    `body` TEXT NOT NULL,
    `isInternal` BOOLEAN NOT NULL DEFAULT false,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Department` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(40) NULL,
    `name` VARCHAR(160) NOT NULL,
    `assignment` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Location` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `code` VARCHAR(40) NULL,
    `name` VARCHAR(160) NOT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `DepartmentAccessGrant` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `departmentId` INTEGER NOT NULL,
    `userId` INTEGER NOT NULL,
    `canManage` BOOLEAN NOT NULL DEFAULT false,
    `grantedByUserId` INTEGER NULL,

    UNIQUE INDEX `DepartmentAccessGrant_legalEntityId_departmentId_userId_key`(`legalEntityId`, `departmentId`, `userId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `Team` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `name` VARCHAR(160) NOT NULL,
    `departmentId` INTEGER NULL,
    `managerEmployeeId` INTEGER NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TeamMember` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `teamId` INTEGER NOT NULL,
    `employeeId` INTEGER NOT NULL,

    UNIQUE INDEX `TeamMember_teamId_employeeId_key`(`teamId`, `employeeId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `TimeEntry` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `employeeId` INTEGER NULL,
    `workDate` DATETIME(3) NULL,
    `hours` DECIMAL(18, 4) NULL,
    `notes` TEXT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `FileAttachment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `fileName` VARCHAR(255) NOT NULL,
    `mimeType` VARCHAR(120) NOT NULL,
    `sizeBytes` INTEGER NOT NULL DEFAULT 0,
    `url` VARCHAR(2048) NOT NULL DEFAULT '',
    `contentBase64` MEDIUMTEXT NULL,
    `checksum` CHAR(64) CHARACTER SET utf8mb4 COLLATE utf8mb4_bin NULL,
    `uploadedByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `BusinessAttachment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `entityType` VARCHAR(40) NOT NULL,
    `entityId` INTEGER NOT NULL,
    `fileId` INTEGER NOT NULL,
    `createdByUserId` INTEGER NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `BusinessAttachment_legalEntityId_entityType_entityId_idx`(`legalEntityId`, `entityType`, `entityId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `DocumentAttachment` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `fileId` INTEGER NOT NULL,
    `documentType` VARCHAR(40) NOT NULL,
    `documentId` INTEGER NOT NULL,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),

    INDEX `DocumentAttachment_legalEntityId_documentType_documentId_idx`(`legalEntityId`, `documentType`, `documentId`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- CreateTable
CREATE TABLE `WorkspaceListEntry` (
    `id` INTEGER NOT NULL AUTO_INCREMENT,
    `legalEntityId` INTEGER NOT NULL,
    `kind` VARCHAR(40) NOT NULL,
    `name` VARCHAR(191) NOT NULL,
    `itemType` VARCHAR(191) NULL,
    `assignment` VARCHAR(191) NULL,
    `statusLabel` VARCHAR(191) NULL,
    `notes` TEXT NULL,
    `isActive` BOOLEAN NOT NULL DEFAULT true,
    `createdAt` DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
    `updatedAt` DATETIME(3) NOT NULL,

    INDEX `WorkspaceListEntry_legalEntityId_kind_isActive_updatedAt_idx`(`legalEntityId`, `kind`, `isActive`, `updatedAt`),
    PRIMARY KEY (`id`)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;

-- AddForeignKey
ALTER TABLE `FixedAsset` ADD CONSTRAINT `FixedAsset_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `FixedAsset` ADD CONSTRAINT `FixedAsset_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepreciationEntry` ADD CONSTRAINT `DepreciationEntry_fixedAssetId_fkey` FOREIGN KEY (`fixedAssetId`) REFERENCES `FixedAsset`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepreciationEntry` ADD CONSTRAINT `DepreciationEntry_periodId_fkey` FOREIGN KEY (`periodId`) REFERENCES `AccountingPeriod`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepreciationEntry` ADD CONSTRAINT `DepreciationEntry_journalEntryId_fkey` FOREIGN KEY (`journalEntryId`) REFERENCES `JournalEntry`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Lease` ADD CONSTRAINT `Lease_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Lease` ADD CONSTRAINT `Lease_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LeasePayment` ADD CONSTRAINT `LeasePayment_leaseId_fkey` FOREIGN KEY (`leaseId`) REFERENCES `Lease`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LeaseScheduleRow` ADD CONSTRAINT `LeaseScheduleRow_leaseId_fkey` FOREIGN KEY (`leaseId`) REFERENCES `Lease`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Project` ADD CONSTRAINT `Project_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Budget` ADD CONSTRAINT `Budget_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Budget` ADD CONSTRAINT `Budget_projectId_fkey` FOREIGN KEY (`projectId`) REFERENCES `Project`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BudgetLine` ADD CONSTRAINT `BudgetLine_budgetId_fkey` FOREIGN KEY (`budgetId`) REFERENCES `Budget`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BudgetLine` ADD CONSTRAINT `BudgetLine_accountId_fkey` FOREIGN KEY (`accountId`) REFERENCES `Account`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AiAgentTask` ADD CONSTRAINT `AiAgentTask_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AiAgentTask` ADD CONSTRAINT `AiAgentTask_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankDeposit` ADD CONSTRAINT `BankDeposit_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankDeposit` ADD CONSTRAINT `BankDeposit_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankDepositLine` ADD CONSTRAINT `BankDepositLine_bankDepositId_fkey` FOREIGN KEY (`bankDepositId`) REFERENCES `BankDeposit`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankDepositLine` ADD CONSTRAINT `BankDepositLine_arReceiptId_fkey` FOREIGN KEY (`arReceiptId`) REFERENCES `ARReceipt`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankTransfer` ADD CONSTRAINT `BankTransfer_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankTransfer` ADD CONSTRAINT `BankTransfer_fromBankAccountId_fkey` FOREIGN KEY (`fromBankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankTransfer` ADD CONSTRAINT `BankTransfer_toBankAccountId_fkey` FOREIGN KEY (`toBankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SafeCashExchange` ADD CONSTRAINT `SafeCashExchange_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SafeCashExchange` ADD CONSTRAINT `SafeCashExchange_fromCurrencyId_fkey` FOREIGN KEY (`fromCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SafeCashExchange` ADD CONSTRAINT `SafeCashExchange_toCurrencyId_fkey` FOREIGN KEY (`toCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankCashMovement` ADD CONSTRAINT `BankCashMovement_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankCashMovement` ADD CONSTRAINT `BankCashMovement_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankCashMovement` ADD CONSTRAINT `BankCashMovement_glAccountId_fkey` FOREIGN KEY (`glAccountId`) REFERENCES `Account`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankCashMovement` ADD CONSTRAINT `BankCashMovement_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCount` ADD CONSTRAINT `CashCount_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCount` ADD CONSTRAINT `CashCount_countedById_fkey` FOREIGN KEY (`countedById`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCount` ADD CONSTRAINT `CashCount_approvedById_fkey` FOREIGN KEY (`approvedById`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCount` ADD CONSTRAINT `CashCount_journalEntryId_fkey` FOREIGN KEY (`journalEntryId`) REFERENCES `JournalEntry`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCountLine` ADD CONSTRAINT `CashCountLine_cashCountId_fkey` FOREIGN KEY (`cashCountId`) REFERENCES `CashCount`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CashCountLine` ADD CONSTRAINT `CashCountLine_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankFeedConnection` ADD CONSTRAINT `BankFeedConnection_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankFeedConnection` ADD CONSTRAINT `BankFeedConnection_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SpendingPlan` ADD CONSTRAINT `SpendingPlan_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BookUnlockSession` ADD CONSTRAINT `BookUnlockSession_bookId_fkey` FOREIGN KEY (`bookId`) REFERENCES `AccountingBook`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BookUnlockSession` ADD CONSTRAINT `BookUnlockSession_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Contact` ADD CONSTRAINT `Contact_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Contact` ADD CONSTRAINT `Contact_classificationId_fkey` FOREIGN KEY (`classificationId`) REFERENCES `ContactClassification`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Contact` ADD CONSTRAINT `Contact_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ContactClassification` ADD CONSTRAINT `ContactClassification_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ContactSourceIdentity` ADD CONSTRAINT `ContactSourceIdentity_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ContactSourceIdentity` ADD CONSTRAINT `ContactSourceIdentity_contactId_fkey` FOREIGN KEY (`contactId`) REFERENCES `Contact`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ContactSourceIdentity` ADD CONSTRAINT `ContactSourceIdentity_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_contactId_fkey` FOREIGN KEY (`contactId`) REFERENCES `Contact`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_mergedIntoId_fkey` FOREIGN KEY (`mergedIntoId`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_ownerUserId_fkey` FOREIGN KEY (`ownerUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_marketerUserId_fkey` FOREIGN KEY (`marketerUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Party` ADD CONSTRAINT `Party_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyRole` ADD CONSTRAINT `PartyRole_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyRole` ADD CONSTRAINT `PartyRole_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyContactPoint` ADD CONSTRAINT `PartyContactPoint_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyContactPoint` ADD CONSTRAINT `PartyContactPoint_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyAddress` ADD CONSTRAINT `PartyAddress_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyAddress` ADD CONSTRAINT `PartyAddress_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyTag` ADD CONSTRAINT `PartyTag_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyTag` ADD CONSTRAINT `PartyTag_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyTag` ADD CONSTRAINT `PartyTag_tagId_fkey` FOREIGN KEY (`tagId`) REFERENCES `CrmTag`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyRelationship` ADD CONSTRAINT `PartyRelationship_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyRelationship` ADD CONSTRAINT `PartyRelationship_fromPartyId_fkey` FOREIGN KEY (`fromPartyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartyRelationship` ADD CONSTRAINT `PartyRelationship_toPartyId_fkey` FOREIGN KEY (`toPartyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartySourceIdentity` ADD CONSTRAINT `PartySourceIdentity_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartySourceIdentity` ADD CONSTRAINT `PartySourceIdentity_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `GoogleContactConnection` ADD CONSTRAINT `GoogleContactConnection_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE RESTRICT ON UPDATE RESTRICT;

-- AddForeignKey
ALTER TABLE `GoogleContactConnection` ADD CONSTRAINT `GoogleContactConnection_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE RESTRICT ON UPDATE RESTRICT;

-- AddForeignKey
ALTER TABLE `WorkflowPolicy` ADD CONSTRAINT `WorkflowPolicy_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowPolicy` ADD CONSTRAINT `WorkflowPolicy_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowRequest` ADD CONSTRAINT `WorkflowRequest_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowRequest` ADD CONSTRAINT `WorkflowRequest_policyId_fkey` FOREIGN KEY (`policyId`) REFERENCES `WorkflowPolicy`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowRequest` ADD CONSTRAINT `WorkflowRequest_requesterUserId_fkey` FOREIGN KEY (`requesterUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowRequest` ADD CONSTRAINT `WorkflowRequest_delegatedToUserId_fkey` FOREIGN KEY (`delegatedToUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowApprovalEvent` ADD CONSTRAINT `WorkflowApprovalEvent_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowApprovalEvent` ADD CONSTRAINT `WorkflowApprovalEvent_requestId_fkey` FOREIGN KEY (`requestId`) REFERENCES `WorkflowRequest`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkflowApprovalEvent` ADD CONSTRAINT `WorkflowApprovalEvent_actorUserId_fkey` FOREIGN KEY (`actorUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmPipeline` ADD CONSTRAINT `CrmPipeline_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmPipelineStage` ADD CONSTRAINT `CrmPipelineStage_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmPipelineStage` ADD CONSTRAINT `CrmPipelineStage_pipelineId_fkey` FOREIGN KEY (`pipelineId`) REFERENCES `CrmPipeline`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_legal_entity_id_fkey` FOREIGN KEY (`legal_entity_id`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_contact_id_fkey` FOREIGN KEY (`contact_id`) REFERENCES `Contact`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_party_id_fkey` FOREIGN KEY (`party_id`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_pipeline_id_fkey` FOREIGN KEY (`pipeline_id`) REFERENCES `CrmPipeline`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_stage_id_fkey` FOREIGN KEY (`stage_id`) REFERENCES `CrmPipelineStage`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_campaign_id_fkey` FOREIGN KEY (`campaign_id`) REFERENCES `Campaign`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_source_id_fkey` FOREIGN KEY (`source_id`) REFERENCES `CrmSource`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_currency_id_fkey` FOREIGN KEY (`currency_id`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_customer_id_fkey` FOREIGN KEY (`customer_id`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_owner_user_id_fkey` FOREIGN KEY (`owner_user_id`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `crm_lead` ADD CONSTRAINT `crm_lead_created_by_user_id_fkey` FOREIGN KEY (`created_by_user_id`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_pipelineId_fkey` FOREIGN KEY (`pipelineId`) REFERENCES `CrmPipeline`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_stageId_fkey` FOREIGN KEY (`stageId`) REFERENCES `CrmPipelineStage`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_campaignId_fkey` FOREIGN KEY (`campaignId`) REFERENCES `Campaign`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_sourceLeadId_fkey` FOREIGN KEY (`sourceLeadId`) REFERENCES `crm_lead`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_ownerUserId_fkey` FOREIGN KEY (`ownerUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunity` ADD CONSTRAINT `CrmOpportunity_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunityProduct` ADD CONSTRAINT `CrmOpportunityProduct_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunityProduct` ADD CONSTRAINT `CrmOpportunityProduct_opportunityId_fkey` FOREIGN KEY (`opportunityId`) REFERENCES `CrmOpportunity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmOpportunityProduct` ADD CONSTRAINT `CrmOpportunityProduct_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmStageHistory` ADD CONSTRAINT `CrmStageHistory_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmStageHistory` ADD CONSTRAINT `CrmStageHistory_actorUserId_fkey` FOREIGN KEY (`actorUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Campaign` ADD CONSTRAINT `Campaign_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Campaign` ADD CONSTRAINT `Campaign_ownerUserId_fkey` FOREIGN KEY (`ownerUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Campaign` ADD CONSTRAINT `Campaign_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CampaignMember` ADD CONSTRAINT `CampaignMember_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CampaignMember` ADD CONSTRAINT `CampaignMember_campaignId_fkey` FOREIGN KEY (`campaignId`) REFERENCES `Campaign`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CampaignMember` ADD CONSTRAINT `CampaignMember_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CampaignMember` ADD CONSTRAINT `CampaignMember_leadId_fkey` FOREIGN KEY (`leadId`) REFERENCES `crm_lead`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CampaignMember` ADD CONSTRAINT `CampaignMember_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmTag` ADD CONSTRAINT `CrmTag_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmSource` ADD CONSTRAINT `CrmSource_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CrmCustomFieldDefinition` ADD CONSTRAINT `CrmCustomFieldDefinition_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_priceListId_fkey` FOREIGN KEY (`priceListId`) REFERENCES `SalesPriceList`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_approvedByUserId_fkey` FOREIGN KEY (`approvedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimate` ADD CONSTRAINT `SalesEstimate_sourceOpportunityId_fkey` FOREIGN KEY (`sourceOpportunityId`) REFERENCES `CrmOpportunity`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimateLine` ADD CONSTRAINT `SalesEstimateLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimateLine` ADD CONSTRAINT `SalesEstimateLine_estimateId_legalEntityId_fkey` FOREIGN KEY (`estimateId`, `legalEntityId`) REFERENCES `SalesEstimate`(`id`, `legalEntityId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimateLine` ADD CONSTRAINT `SalesEstimateLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimateLine` ADD CONSTRAINT `SalesEstimateLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesEstimateLine` ADD CONSTRAINT `SalesEstimateLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_priceListId_fkey` FOREIGN KEY (`priceListId`) REFERENCES `SalesPriceList`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_sourceEstimateId_fkey` FOREIGN KEY (`sourceEstimateId`) REFERENCES `SalesEstimate`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_invoiceId_fkey` FOREIGN KEY (`invoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderDoc` ADD CONSTRAINT `SalesOrderDoc_approvedByUserId_fkey` FOREIGN KEY (`approvedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderLine` ADD CONSTRAINT `SalesOrderLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderLine` ADD CONSTRAINT `SalesOrderLine_orderId_legalEntityId_fkey` FOREIGN KEY (`orderId`, `legalEntityId`) REFERENCES `SalesOrderDoc`(`id`, `legalEntityId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderLine` ADD CONSTRAINT `SalesOrderLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderLine` ADD CONSTRAINT `SalesOrderLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesOrderLine` ADD CONSTRAINT `SalesOrderLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_orderId_fkey` FOREIGN KEY (`orderId`) REFERENCES `SalesOrderDoc`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_dispatchedByUserId_fkey` FOREIGN KEY (`dispatchedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDelivery` ADD CONSTRAINT `SalesDelivery_invoiceId_fkey` FOREIGN KEY (`invoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_deliveryId_legalEntityId_orderId_fkey` FOREIGN KEY (`deliveryId`, `legalEntityId`, `orderId`) REFERENCES `SalesDelivery`(`id`, `legalEntityId`, `orderId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_sourceOrderLineId_fkey` FOREIGN KEY (`sourceOrderLineId`) REFERENCES `SalesOrderLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesDeliveryLine` ADD CONSTRAINT `SalesDeliveryLine_inventoryTxnLineId_fkey` FOREIGN KEY (`inventoryTxnLineId`) REFERENCES `InventoryTxnLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_invoiceId_fkey` FOREIGN KEY (`invoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturn` ADD CONSTRAINT `SalesReturn_postedByUserId_fkey` FOREIGN KEY (`postedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturnLine` ADD CONSTRAINT `SalesReturnLine_returnDocumentId_invoiceId_fkey` FOREIGN KEY (`returnDocumentId`, `invoiceId`) REFERENCES `SalesReturn`(`id`, `invoiceId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturnLine` ADD CONSTRAINT `SalesReturnLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturnLine` ADD CONSTRAINT `SalesReturnLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesReturnLine` ADD CONSTRAINT `SalesReturnLine_sourceInventoryTxnLineId_fkey` FOREIGN KEY (`sourceInventoryTxnLineId`) REFERENCES `InventoryTxnLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_billId_fkey` FOREIGN KEY (`billId`) REFERENCES `APBill`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturn` ADD CONSTRAINT `PurchaseReturn_postedByUserId_fkey` FOREIGN KEY (`postedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturnLine` ADD CONSTRAINT `PurchaseReturnLine_returnDocumentId_billId_fkey` FOREIGN KEY (`returnDocumentId`, `billId`) REFERENCES `PurchaseReturn`(`id`, `billId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturnLine` ADD CONSTRAINT `PurchaseReturnLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturnLine` ADD CONSTRAINT `PurchaseReturnLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PurchaseReturnLine` ADD CONSTRAINT `PurchaseReturnLine_sourceInventoryTxnLineId_fkey` FOREIGN KEY (`sourceInventoryTxnLineId`) REFERENCES `InventoryTxnLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_sourceRequisitionId_fkey` FOREIGN KEY (`sourceRequisitionId`) REFERENCES `purchase_requisition`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrder` ADD CONSTRAINT `VendorPurchaseOrder_approvedByUserId_fkey` FOREIGN KEY (`approvedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrderLine` ADD CONSTRAINT `VendorPurchaseOrderLine_purchaseOrderId_fkey` FOREIGN KEY (`purchaseOrderId`) REFERENCES `VendorPurchaseOrder`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrderLine` ADD CONSTRAINT `VendorPurchaseOrderLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrderLine` ADD CONSTRAINT `VendorPurchaseOrderLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorPurchaseOrderLine` ADD CONSTRAINT `VendorPurchaseOrderLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_purchaseOrderId_fkey` FOREIGN KEY (`purchaseOrderId`) REFERENCES `VendorPurchaseOrder`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_billId_fkey` FOREIGN KEY (`billId`) REFERENCES `APBill`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceipt` ADD CONSTRAINT `VendorItemReceipt_stockPostedByUserId_fkey` FOREIGN KEY (`stockPostedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_itemReceiptId_legalEntityId_fkey` FOREIGN KEY (`itemReceiptId`, `legalEntityId`) REFERENCES `VendorItemReceipt`(`id`, `legalEntityId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_sourcePurchaseOrderLineId_fkey` FOREIGN KEY (`sourcePurchaseOrderLineId`) REFERENCES `VendorPurchaseOrderLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorItemReceiptLine` ADD CONSTRAINT `VendorItemReceiptLine_inventoryTxnLineId_fkey` FOREIGN KEY (`inventoryTxnLineId`) REFERENCES `InventoryTxnLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceList` ADD CONSTRAINT `SalesPriceList_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceList` ADD CONSTRAINT `SalesPriceList_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceList` ADD CONSTRAINT `SalesPriceList_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceListLine` ADD CONSTRAINT `SalesPriceListLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceListLine` ADD CONSTRAINT `SalesPriceListLine_priceListId_legalEntityId_fkey` FOREIGN KEY (`priceListId`, `legalEntityId`) REFERENCES `SalesPriceList`(`id`, `legalEntityId`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesPriceListLine` ADD CONSTRAINT `SalesPriceListLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesTarget` ADD CONSTRAINT `SalesTarget_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesTarget` ADD CONSTRAINT `SalesTarget_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesTarget` ADD CONSTRAINT `SalesTarget_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionRule` ADD CONSTRAINT `SalesCommissionRule_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionRule` ADD CONSTRAINT `SalesCommissionRule_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionAccrual` ADD CONSTRAINT `SalesCommissionAccrual_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionAccrual` ADD CONSTRAINT `SalesCommissionAccrual_ruleId_fkey` FOREIGN KEY (`ruleId`) REFERENCES `SalesCommissionRule`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionAccrual` ADD CONSTRAINT `SalesCommissionAccrual_invoiceId_fkey` FOREIGN KEY (`invoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SalesCommissionAccrual` ADD CONSTRAINT `SalesCommissionAccrual_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerCreditMemo` ADD CONSTRAINT `CustomerCreditMemo_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerCreditMemo` ADD CONSTRAINT `CustomerCreditMemo_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerStatement` ADD CONSTRAINT `CustomerStatement_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerStatement` ADD CONSTRAINT `CustomerStatement_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `GlobalIdentityEmail` ADD CONSTRAINT `GlobalIdentityEmail_globalIdentityId_fkey` FOREIGN KEY (`globalIdentityId`) REFERENCES `GlobalIdentity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `GlobalIdentityMembership` ADD CONSTRAINT `GlobalIdentityMembership_globalIdentityId_fkey` FOREIGN KEY (`globalIdentityId`) REFERENCES `GlobalIdentity`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `GlobalIdentityProvider` ADD CONSTRAINT `GlobalIdentityProvider_globalIdentityId_fkey` FOREIGN KEY (`globalIdentityId`) REFERENCES `GlobalIdentity`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LegalEntity` ADD CONSTRAINT `LegalEntity_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LegalEntity` ADD CONSTRAINT `LegalEntity_bookParentId_fkey` FOREIGN KEY (`bookParentId`) REFERENCES `LegalEntity`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LegalEntity` ADD CONSTRAINT `LegalEntity_baseCurrencyId_fkey` FOREIGN KEY (`baseCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `LegalEntity` ADD CONSTRAINT `LegalEntity_defaultSalesCurrencyId_fkey` FOREIGN KEY (`defaultSalesCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `User` ADD CONSTRAINT `User_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserEmailAddress` ADD CONSTRAINT `UserEmailAddress_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserSession` ADD CONSTRAINT `UserSession_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserSecurityToken` ADD CONSTRAINT `UserSecurityToken_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserSecurityToken` ADD CONSTRAINT `UserSecurityToken_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WebauthnCredential` ADD CONSTRAINT `WebauthnCredential_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Role` ADD CONSTRAINT `Role_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `RolePermission` ADD CONSTRAINT `RolePermission_roleId_fkey` FOREIGN KEY (`roleId`) REFERENCES `Role`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `RolePermission` ADD CONSTRAINT `RolePermission_permissionId_fkey` FOREIGN KEY (`permissionId`) REFERENCES `Permission`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserRole` ADD CONSTRAINT `UserRole_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserRole` ADD CONSTRAINT `UserRole_roleId_fkey` FOREIGN KEY (`roleId`) REFERENCES `Role`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ConnectedWebsite` ADD CONSTRAINT `ConnectedWebsite_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ConnectedWebsite` ADD CONSTRAINT `ConnectedWebsite_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplication` ADD CONSTRAINT `DeveloperApplication_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplication` ADD CONSTRAINT `DeveloperApplication_connectedWebsiteId_fkey` FOREIGN KEY (`connectedWebsiteId`) REFERENCES `ConnectedWebsite`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplication` ADD CONSTRAINT `DeveloperApplication_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `api_key` ADD CONSTRAINT `api_key_legal_entity_id_fkey` FOREIGN KEY (`legal_entity_id`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `api_key` ADD CONSTRAINT `api_key_rotated_from_id_fkey` FOREIGN KEY (`rotated_from_id`) REFERENCES `api_key`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `api_key` ADD CONSTRAINT `api_key_connected_website_id_fkey` FOREIGN KEY (`connected_website_id`) REFERENCES `ConnectedWebsite`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `api_key` ADD CONSTRAINT `api_key_application_id_fkey` FOREIGN KEY (`application_id`) REFERENCES `DeveloperApplication`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplicationRequestLog` ADD CONSTRAINT `DeveloperApplicationRequestLog_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplicationRequestLog` ADD CONSTRAINT `DeveloperApplicationRequestLog_applicationId_fkey` FOREIGN KEY (`applicationId`) REFERENCES `DeveloperApplication`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DeveloperApplicationRequestLog` ADD CONSTRAINT `DeveloperApplicationRequestLog_apiCredentialId_fkey` FOREIGN KEY (`apiCredentialId`) REFERENCES `api_key`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WebhookDelivery` ADD CONSTRAINT `WebhookDelivery_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WebhookDeliveryAttempt` ADD CONSTRAINT `WebhookDeliveryAttempt_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WebhookDeliveryAttempt` ADD CONSTRAINT `WebhookDeliveryAttempt_deliveryId_fkey` FOREIGN KEY (`deliveryId`) REFERENCES `WebhookDelivery`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductCategory` ADD CONSTRAINT `ProductCategory_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Product` ADD CONSTRAINT `Product_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Product` ADD CONSTRAINT `Product_categoryId_fkey` FOREIGN KEY (`categoryId`) REFERENCES `ProductCategory`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Product` ADD CONSTRAINT `Product_costCurrencyId_fkey` FOREIGN KEY (`costCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Product` ADD CONSTRAINT `Product_parentProductId_fkey` FOREIGN KEY (`parentProductId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductUnit` ADD CONSTRAINT `ProductUnit_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductUnit` ADD CONSTRAINT `ProductUnit_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductComponent` ADD CONSTRAINT `ProductComponent_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductComponent` ADD CONSTRAINT `ProductComponent_packageProductId_fkey` FOREIGN KEY (`packageProductId`) REFERENCES `Product`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductComponent` ADD CONSTRAINT `ProductComponent_componentProductId_fkey` FOREIGN KEY (`componentProductId`) REFERENCES `Product`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PackageBuild` ADD CONSTRAINT `PackageBuild_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PackageBuild` ADD CONSTRAINT `PackageBuild_packageProductId_fkey` FOREIGN KEY (`packageProductId`) REFERENCES `Product`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PackageBuild` ADD CONSTRAINT `PackageBuild_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PackageBuild` ADD CONSTRAINT `PackageBuild_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Warehouse` ADD CONSTRAINT `Warehouse_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WarehouseBin` ADD CONSTRAINT `WarehouseBin_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WarehouseBin` ADD CONSTRAINT `WarehouseBin_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryTxn` ADD CONSTRAINT `InventoryTxn_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryTxn` ADD CONSTRAINT `InventoryTxn_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryTxnLine` ADD CONSTRAINT `InventoryTxnLine_inventoryTxnId_fkey` FOREIGN KEY (`inventoryTxnId`) REFERENCES `InventoryTxn`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryTxnLine` ADD CONSTRAINT `InventoryTxnLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryCostLayer` ADD CONSTRAINT `InventoryCostLayer_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryCostLayer` ADD CONSTRAINT `InventoryCostLayer_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryCostLayer` ADD CONSTRAINT `InventoryCostLayer_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryCostLayer` ADD CONSTRAINT `InventoryCostLayer_txnId_fkey` FOREIGN KEY (`txnId`) REFERENCES `InventoryTxn`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryCostLayer` ADD CONSTRAINT `InventoryCostLayer_costCurrencyId_fkey` FOREIGN KEY (`costCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryReservation` ADD CONSTRAINT `InventoryReservation_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryReservation` ADD CONSTRAINT `InventoryReservation_orderLineId_fkey` FOREIGN KEY (`orderLineId`) REFERENCES `SalesOrderLine`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryReservation` ADD CONSTRAINT `InventoryReservation_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryReservation` ADD CONSTRAINT `InventoryReservation_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `InventoryReservation` ADD CONSTRAINT `InventoryReservation_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLot` ADD CONSTRAINT `StockLot_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLot` ADD CONSTRAINT `StockLot_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLot` ADD CONSTRAINT `StockLot_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_stockLotId_fkey` FOREIGN KEY (`stockLotId`) REFERENCES `StockLot`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_binId_fkey` FOREIGN KEY (`binId`) REFERENCES `WarehouseBin`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_inventoryTxnLineId_fkey` FOREIGN KEY (`inventoryTxnLineId`) REFERENCES `InventoryTxnLine`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StockLotMovement` ADD CONSTRAINT `StockLotMovement_sourceMovementId_fkey` FOREIGN KEY (`sourceMovementId`) REFERENCES `StockLotMovement`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Currency` ADD CONSTRAINT `Currency_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExchangeRate` ADD CONSTRAINT `ExchangeRate_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExchangeRate` ADD CONSTRAINT `ExchangeRate_baseCurrencyId_fkey` FOREIGN KEY (`baseCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExchangeRate` ADD CONSTRAINT `ExchangeRate_quoteCurrencyId_fkey` FOREIGN KEY (`quoteCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Account` ADD CONSTRAINT `Account_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Account` ADD CONSTRAINT `Account_parentId_fkey` FOREIGN KEY (`parentId`) REFERENCES `Account`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingBook` ADD CONSTRAINT `AccountingBook_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingBook` ADD CONSTRAINT `AccountingBook_sourceBookId_fkey` FOREIGN KEY (`sourceBookId`) REFERENCES `AccountingBook`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingBook` ADD CONSTRAINT `AccountingBook_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingBook` ADD CONSTRAINT `AccountingBook_deletionRequestedByUserId_fkey` FOREIGN KEY (`deletionRequestedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `FiscalYear` ADD CONSTRAINT `FiscalYear_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingPeriod` ADD CONSTRAINT `AccountingPeriod_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AccountingPeriod` ADD CONSTRAINT `AccountingPeriod_fiscalYearId_fkey` FOREIGN KEY (`fiscalYearId`) REFERENCES `FiscalYear`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PeriodBookLock` ADD CONSTRAINT `PeriodBookLock_periodId_fkey` FOREIGN KEY (`periodId`) REFERENCES `AccountingPeriod`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PeriodBookLock` ADD CONSTRAINT `PeriodBookLock_bookId_fkey` FOREIGN KEY (`bookId`) REFERENCES `AccountingBook`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalEntry` ADD CONSTRAINT `JournalEntry_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalEntry` ADD CONSTRAINT `JournalEntry_bookId_fkey` FOREIGN KEY (`bookId`) REFERENCES `AccountingBook`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalEntry` ADD CONSTRAINT `JournalEntry_periodId_fkey` FOREIGN KEY (`periodId`) REFERENCES `AccountingPeriod`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_entryId_fkey` FOREIGN KEY (`entryId`) REFERENCES `JournalEntry`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_accountId_fkey` FOREIGN KEY (`accountId`) REFERENCES `Account`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `Department`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_locationId_fkey` FOREIGN KEY (`locationId`) REFERENCES `Location`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `JournalLine` ADD CONSTRAINT `JournalLine_projectId_fkey` FOREIGN KEY (`projectId`) REFERENCES `Project`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessCommand` ADD CONSTRAINT `BusinessCommand_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessCommandRequest` ADD CONSTRAINT `BusinessCommandRequest_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessCommandRequest` ADD CONSTRAINT `BusinessCommandRequest_commandId_fkey` FOREIGN KEY (`commandId`) REFERENCES `BusinessCommand`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessEvent` ADD CONSTRAINT `BusinessEvent_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessEvent` ADD CONSTRAINT `BusinessEvent_commandId_fkey` FOREIGN KEY (`commandId`) REFERENCES `BusinessCommand`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TransactionComment` ADD CONSTRAINT `TransactionComment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TransactionComment` ADD CONSTRAINT `TransactionComment_authorId_fkey` FOREIGN KEY (`authorId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailMessage` ADD CONSTRAINT `EmailMessage_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailMessage` ADD CONSTRAINT `EmailMessage_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailMessage` ADD CONSTRAINT `EmailMessage_identityId_fkey` FOREIGN KEY (`identityId`) REFERENCES `EmailSendingIdentity`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailDeliveryEvent` ADD CONSTRAINT `EmailDeliveryEvent_messageId_fkey` FOREIGN KEY (`messageId`) REFERENCES `EmailMessage`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSuppression` ADD CONSTRAINT `EmailSuppression_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSendingIdentity` ADD CONSTRAINT `EmailSendingIdentity_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSenderGrant` ADD CONSTRAINT `EmailSenderGrant_identityId_fkey` FOREIGN KEY (`identityId`) REFERENCES `EmailSendingIdentity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSenderGrant` ADD CONSTRAINT `EmailSenderGrant_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSenderGrant` ADD CONSTRAINT `EmailSenderGrant_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSenderGrant` ADD CONSTRAINT `EmailSenderGrant_grantedByUserId_fkey` FOREIGN KEY (`grantedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerEmailPreference` ADD CONSTRAINT `CustomerEmailPreference_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `CustomerEmailPreference` ADD CONSTRAINT `CustomerEmailPreference_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSchedule` ADD CONSTRAINT `EmailSchedule_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmailSchedule` ADD CONSTRAINT `EmailSchedule_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UserEmailPreference` ADD CONSTRAINT `UserEmailPreference_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessNotification` ADD CONSTRAINT `BusinessNotification_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessNotification` ADD CONSTRAINT `BusinessNotification_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_accountCustomerId_fkey` FOREIGN KEY (`accountCustomerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_accountVendorId_fkey` FOREIGN KEY (`accountVendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_contactId_fkey` FOREIGN KEY (`contactId`) REFERENCES `Contact`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `Department`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_locationId_fkey` FOREIGN KEY (`locationId`) REFERENCES `Location`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_managerEmployeeId_fkey` FOREIGN KEY (`managerEmployeeId`) REFERENCES `Employee`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Employee` ADD CONSTRAINT `Employee_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmployeeCompensation` ADD CONSTRAINT `EmployeeCompensation_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmployeeCompensation` ADD CONSTRAINT `EmployeeCompensation_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `EmployeeCompensation` ADD CONSTRAINT `EmployeeCompensation_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AttendanceDay` ADD CONSTRAINT `AttendanceDay_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AttendanceDay` ADD CONSTRAINT `AttendanceDay_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AttendanceDay` ADD CONSTRAINT `AttendanceDay_enteredByUserId_fkey` FOREIGN KEY (`enteredByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AttendanceRegisterDay` ADD CONSTRAINT `AttendanceRegisterDay_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AttendanceRegisterDay` ADD CONSTRAINT `AttendanceRegisterDay_decidedByUserId_fkey` FOREIGN KEY (`decidedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollRun` ADD CONSTRAINT `PayrollRun_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollPayLine` ADD CONSTRAINT `PayrollPayLine_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollPayLine` ADD CONSTRAINT `PayrollPayLine_payrollRunId_fkey` FOREIGN KEY (`payrollRunId`) REFERENCES `PayrollRun`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollPayLine` ADD CONSTRAINT `PayrollPayLine_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_sourcePayrollRunId_fkey` FOREIGN KEY (`sourcePayrollRunId`) REFERENCES `PayrollRun`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_sourceAttendanceDayId_fkey` FOREIGN KEY (`sourceAttendanceDayId`) REFERENCES `AttendanceDay`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollAdjustment` ADD CONSTRAINT `PayrollAdjustment_appliedPayrollRunId_fkey` FOREIGN KEY (`appliedPayrollRunId`) REFERENCES `PayrollRun`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollItem` ADD CONSTRAINT `PayrollItem_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PayrollCompanySettings` ADD CONSTRAINT `PayrollCompanySettings_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductReleaseArtifact` ADD CONSTRAINT `ProductReleaseArtifact_releaseId_fkey` FOREIGN KEY (`releaseId`) REFERENCES `ProductRelease`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProductReleaseAudit` ADD CONSTRAINT `ProductReleaseAudit_releaseId_fkey` FOREIGN KEY (`releaseId`) REFERENCES `ProductRelease`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Vendor` ADD CONSTRAINT `Vendor_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Vendor` ADD CONSTRAINT `Vendor_contactId_fkey` FOREIGN KEY (`contactId`) REFERENCES `Contact`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Vendor` ADD CONSTRAINT `Vendor_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Vendor` ADD CONSTRAINT `Vendor_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Vendor` ADD CONSTRAINT `Vendor_updatedByUserId_fkey` FOREIGN KEY (`updatedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorBankAccount` ADD CONSTRAINT `VendorBankAccount_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorBankAccount` ADD CONSTRAINT `VendorBankAccount_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorBankAccount` ADD CONSTRAINT `VendorBankAccount_updatedByUserId_fkey` FOREIGN KEY (`updatedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_receiptWarehouseId_fkey` FOREIGN KEY (`receiptWarehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBill` ADD CONSTRAINT `APBill_payrollRunId_fkey` FOREIGN KEY (`payrollRunId`) REFERENCES `PayrollRun`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBillLine` ADD CONSTRAINT `APBillLine_apBillId_fkey` FOREIGN KEY (`apBillId`) REFERENCES `APBill`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBillLine` ADD CONSTRAINT `APBillLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBillLine` ADD CONSTRAINT `APBillLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APBillLine` ADD CONSTRAINT `APBillLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `APPayment` ADD CONSTRAINT `APPayment_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankAccount` ADD CONSTRAINT `BankAccount_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BankAccount` ADD CONSTRAINT `BankAccount_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PettyCashExpense` ADD CONSTRAINT `PettyCashExpense_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PettyCashExpense` ADD CONSTRAINT `PettyCashExpense_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_legal_entity_id_fkey` FOREIGN KEY (`legal_entity_id`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_vendor_id_fkey` FOREIGN KEY (`vendor_id`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_currency_id_fkey` FOREIGN KEY (`currency_id`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_po_id_fkey` FOREIGN KEY (`po_id`) REFERENCES `VendorPurchaseOrder`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_requested_by_user_id_fkey` FOREIGN KEY (`requested_by_user_id`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `purchase_requisition` ADD CONSTRAINT `purchase_requisition_decided_by_user_id_fkey` FOREIGN KEY (`decided_by_user_id`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfq` ADD CONSTRAINT `ProcurementRfq_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfq` ADD CONSTRAINT `ProcurementRfq_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfq` ADD CONSTRAINT `ProcurementRfq_sourceRequisitionId_fkey` FOREIGN KEY (`sourceRequisitionId`) REFERENCES `purchase_requisition`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfq` ADD CONSTRAINT `ProcurementRfq_requestedByUserId_fkey` FOREIGN KEY (`requestedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfq` ADD CONSTRAINT `ProcurementRfq_issuedByUserId_fkey` FOREIGN KEY (`issuedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfqLine` ADD CONSTRAINT `ProcurementRfqLine_rfqId_fkey` FOREIGN KEY (`rfqId`) REFERENCES `ProcurementRfq`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfqLine` ADD CONSTRAINT `ProcurementRfqLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementRfqLine` ADD CONSTRAINT `ProcurementRfqLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementInvitation` ADD CONSTRAINT `ProcurementInvitation_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementInvitation` ADD CONSTRAINT `ProcurementInvitation_rfqId_fkey` FOREIGN KEY (`rfqId`) REFERENCES `ProcurementRfq`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementInvitation` ADD CONSTRAINT `ProcurementInvitation_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ProcurementInvitation` ADD CONSTRAINT `ProcurementInvitation_invitedByUserId_fkey` FOREIGN KEY (`invitedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_rfqId_fkey` FOREIGN KEY (`rfqId`) REFERENCES `ProcurementRfq`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_invitationId_fkey` FOREIGN KEY (`invitationId`) REFERENCES `ProcurementInvitation`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_awardedByUserId_fkey` FOREIGN KEY (`awardedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotation` ADD CONSTRAINT `SupplierQuotation_purchaseOrderId_fkey` FOREIGN KEY (`purchaseOrderId`) REFERENCES `VendorPurchaseOrder`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotationLine` ADD CONSTRAINT `SupplierQuotationLine_quotationId_fkey` FOREIGN KEY (`quotationId`) REFERENCES `SupplierQuotation`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotationLine` ADD CONSTRAINT `SupplierQuotationLine_rfqLineId_fkey` FOREIGN KEY (`rfqLineId`) REFERENCES `ProcurementRfqLine`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotationLine` ADD CONSTRAINT `SupplierQuotationLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotationLine` ADD CONSTRAINT `SupplierQuotationLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierQuotationLine` ADD CONSTRAINT `SupplierQuotationLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierPriceAgreement` ADD CONSTRAINT `SupplierPriceAgreement_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierPriceAgreement` ADD CONSTRAINT `SupplierPriceAgreement_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierPriceAgreement` ADD CONSTRAINT `SupplierPriceAgreement_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierPriceAgreement` ADD CONSTRAINT `SupplierPriceAgreement_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierPriceAgreement` ADD CONSTRAINT `SupplierPriceAgreement_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_itemReceiptId_fkey` FOREIGN KEY (`itemReceiptId`) REFERENCES `VendorItemReceipt`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_receiptLineId_fkey` FOREIGN KEY (`receiptLineId`) REFERENCES `VendorItemReceiptLine`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_inspectedByUserId_fkey` FOREIGN KEY (`inspectedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupplierReceiptInspection` ADD CONSTRAINT `SupplierReceiptInspection_voidedByUserId_fkey` FOREIGN KEY (`voidedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorCreditDoc` ADD CONSTRAINT `VendorCreditDoc_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `VendorCreditDoc` ADD CONSTRAINT `VendorCreditDoc_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRun` ADD CONSTRAINT `PaymentRun_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRun` ADD CONSTRAINT `PaymentRun_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRun` ADD CONSTRAINT `PaymentRun_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRun` ADD CONSTRAINT `PaymentRun_decidedByUserId_fkey` FOREIGN KEY (`decidedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRun` ADD CONSTRAINT `PaymentRun_journalId_fkey` FOREIGN KEY (`journalId`) REFERENCES `JournalEntry`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRunLine` ADD CONSTRAINT `PaymentRunLine_paymentRunId_fkey` FOREIGN KEY (`paymentRunId`) REFERENCES `PaymentRun`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRunLine` ADD CONSTRAINT `PaymentRunLine_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRunLine` ADD CONSTRAINT `PaymentRunLine_apBillId_fkey` FOREIGN KEY (`apBillId`) REFERENCES `APBill`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentRunLine` ADD CONSTRAINT `PaymentRunLine_apPaymentId_fkey` FOREIGN KEY (`apPaymentId`) REFERENCES `APPayment`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_decidedByUserId_fkey` FOREIGN KEY (`decidedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_accrualJournalId_fkey` FOREIGN KEY (`accrualJournalId`) REFERENCES `JournalEntry`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_paymentJournalId_fkey` FOREIGN KEY (`paymentJournalId`) REFERENCES `JournalEntry`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReport` ADD CONSTRAINT `ExpenseReport_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReportLine` ADD CONSTRAINT `ExpenseReportLine_expenseReportId_fkey` FOREIGN KEY (`expenseReportId`) REFERENCES `ExpenseReport`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReportLine` ADD CONSTRAINT `ExpenseReportLine_accountId_fkey` FOREIGN KEY (`accountId`) REFERENCES `Account`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReportLine` ADD CONSTRAINT `ExpenseReportLine_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `Department`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ExpenseReportLine` ADD CONSTRAINT `ExpenseReportLine_projectId_fkey` FOREIGN KEY (`projectId`) REFERENCES `Project`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ManagementReport` ADD CONSTRAINT `ManagementReport_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ManagementReport` ADD CONSTRAINT `ManagementReport_ownerUserId_fkey` FOREIGN KEY (`ownerUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `report_schedule` ADD CONSTRAINT `report_schedule_legal_entity_id_fkey` FOREIGN KEY (`legal_entity_id`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `report_schedule` ADD CONSTRAINT `report_schedule_created_by_user_id_fkey` FOREIGN KEY (`created_by_user_id`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `report_schedule` ADD CONSTRAINT `report_schedule_management_report_id_fkey` FOREIGN KEY (`management_report_id`) REFERENCES `ManagementReport`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ReportScheduleOccurrence` ADD CONSTRAINT `ReportScheduleOccurrence_scheduleId_fkey` FOREIGN KEY (`scheduleId`) REFERENCES `report_schedule`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ReportScheduleOccurrence` ADD CONSTRAINT `ReportScheduleOccurrence_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ReportScheduleOccurrence` ADD CONSTRAINT `ReportScheduleOccurrence_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Customer` ADD CONSTRAINT `Customer_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Customer` ADD CONSTRAINT `Customer_partyId_fkey` FOREIGN KEY (`partyId`) REFERENCES `Party`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Customer` ADD CONSTRAINT `Customer_contactId_fkey` FOREIGN KEY (`contactId`) REFERENCES `Contact`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Customer` ADD CONSTRAINT `Customer_defaultCurrencyId_fkey` FOREIGN KEY (`defaultCurrencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_salespersonUserId_fkey` FOREIGN KEY (`salespersonUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoiceLine` ADD CONSTRAINT `ARInvoiceLine_arInvoiceId_fkey` FOREIGN KEY (`arInvoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoiceLine` ADD CONSTRAINT `ARInvoiceLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoiceLine` ADD CONSTRAINT `ARInvoiceLine_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARInvoiceLine` ADD CONSTRAINT `ARInvoiceLine_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_bankAccountId_fkey` FOREIGN KEY (`bankAccountId`) REFERENCES `BankAccount`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ARReceipt` ADD CONSTRAINT `ARReceipt_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentAllocation` ADD CONSTRAINT `PaymentAllocation_arReceiptId_fkey` FOREIGN KEY (`arReceiptId`) REFERENCES `ARReceipt`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentAllocation` ADD CONSTRAINT `PaymentAllocation_apPaymentId_fkey` FOREIGN KEY (`apPaymentId`) REFERENCES `APPayment`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentAllocation` ADD CONSTRAINT `PaymentAllocation_arInvoiceId_fkey` FOREIGN KEY (`arInvoiceId`) REFERENCES `ARInvoice`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PaymentAllocation` ADD CONSTRAINT `PaymentAllocation_apBillId_fkey` FOREIGN KEY (`apBillId`) REFERENCES `APBill`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PrintLayoutState` ADD CONSTRAINT `PrintLayoutState_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxCode` ADD CONSTRAINT `TaxCode_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxCode` ADD CONSTRAINT `TaxCode_jurisdictionId_fkey` FOREIGN KEY (`jurisdictionId`) REFERENCES `TaxJurisdiction`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxRate` ADD CONSTRAINT `TaxRate_taxCodeId_fkey` FOREIGN KEY (`taxCodeId`) REFERENCES `TaxCode`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxJurisdiction` ADD CONSTRAINT `TaxJurisdiction_organizationId_fkey` FOREIGN KEY (`organizationId`) REFERENCES `Organization`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxNexus` ADD CONSTRAINT `TaxNexus_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TaxNexus` ADD CONSTRAINT `TaxNexus_jurisdictionId_fkey` FOREIGN KEY (`jurisdictionId`) REFERENCES `TaxJurisdiction`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatMetalPrice` ADD CONSTRAINT `ZakatMetalPrice_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatMetalPrice` ADD CONSTRAINT `ZakatMetalPrice_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatHolding` ADD CONSTRAINT `ZakatHolding_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatHolding` ADD CONSTRAINT `ZakatHolding_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatAssessment` ADD CONSTRAINT `ZakatAssessment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatAssessment` ADD CONSTRAINT `ZakatAssessment_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatPayment` ADD CONSTRAINT `ZakatPayment_assessmentId_fkey` FOREIGN KEY (`assessmentId`) REFERENCES `ZakatAssessment`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ZakatPayment` ADD CONSTRAINT `ZakatPayment_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrder` ADD CONSTRAINT `ServiceOrder_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrder` ADD CONSTRAINT `ServiceOrder_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrder` ADD CONSTRAINT `ServiceOrder_currencyId_fkey` FOREIGN KEY (`currencyId`) REFERENCES `Currency`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrder` ADD CONSTRAINT `ServiceOrder_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrderLine` ADD CONSTRAINT `ServiceOrderLine_serviceOrderId_fkey` FOREIGN KEY (`serviceOrderId`) REFERENCES `ServiceOrder`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ServiceOrderLine` ADD CONSTRAINT `ServiceOrderLine_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketAisle` ADD CONSTRAINT `SupermarketAisle_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketRegister` ADD CONSTRAINT `SupermarketRegister_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketRegister` ADD CONSTRAINT `SupermarketRegister_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketRegister` ADD CONSTRAINT `SupermarketRegister_cashierEmployeeId_fkey` FOREIGN KEY (`cashierEmployeeId`) REFERENCES `Employee`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketProductPlacement` ADD CONSTRAINT `SupermarketProductPlacement_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketProductPlacement` ADD CONSTRAINT `SupermarketProductPlacement_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketProductPlacement` ADD CONSTRAINT `SupermarketProductPlacement_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketProductPlacement` ADD CONSTRAINT `SupermarketProductPlacement_aisleId_fkey` FOREIGN KEY (`aisleId`) REFERENCES `SupermarketAisle`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketInventoryBatch` ADD CONSTRAINT `SupermarketInventoryBatch_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketInventoryBatch` ADD CONSTRAINT `SupermarketInventoryBatch_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketInventoryBatch` ADD CONSTRAINT `SupermarketInventoryBatch_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketInventoryBatch` ADD CONSTRAINT `SupermarketInventoryBatch_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketStockCount` ADD CONSTRAINT `SupermarketStockCount_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketStockCount` ADD CONSTRAINT `SupermarketStockCount_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketStockCount` ADD CONSTRAINT `SupermarketStockCount_aisleId_fkey` FOREIGN KEY (`aisleId`) REFERENCES `SupermarketAisle`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketStockCount` ADD CONSTRAINT `SupermarketStockCount_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupermarketStockCount` ADD CONSTRAINT `SupermarketStockCount_batchId_fkey` FOREIGN KEY (`batchId`) REFERENCES `SupermarketInventoryBatch`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsBrand` ADD CONSTRAINT `PartsBrand_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsVehicleModel` ADD CONSTRAINT `PartsVehicleModel_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsVehicleModel` ADD CONSTRAINT `PartsVehicleModel_brandId_fkey` FOREIGN KEY (`brandId`) REFERENCES `PartsBrand`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsZone` ADD CONSTRAINT `PartsZone_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsZone` ADD CONSTRAINT `PartsZone_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsCompatibility` ADD CONSTRAINT `PartsCompatibility_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsCompatibility` ADD CONSTRAINT `PartsCompatibility_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsCompatibility` ADD CONSTRAINT `PartsCompatibility_brandId_fkey` FOREIGN KEY (`brandId`) REFERENCES `PartsBrand`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsCompatibility` ADD CONSTRAINT `PartsCompatibility_vehicleModelId_fkey` FOREIGN KEY (`vehicleModelId`) REFERENCES `PartsVehicleModel`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsCompatibility` ADD CONSTRAINT `PartsCompatibility_zoneId_fkey` FOREIGN KEY (`zoneId`) REFERENCES `PartsZone`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsWarrantyClaim` ADD CONSTRAINT `PartsWarrantyClaim_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsWarrantyClaim` ADD CONSTRAINT `PartsWarrantyClaim_productId_fkey` FOREIGN KEY (`productId`) REFERENCES `Product`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsWarrantyClaim` ADD CONSTRAINT `PartsWarrantyClaim_vendorId_fkey` FOREIGN KEY (`vendorId`) REFERENCES `Vendor`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsWarrantyClaim` ADD CONSTRAINT `PartsWarrantyClaim_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `PartsWarrantyClaim` ADD CONSTRAINT `PartsWarrantyClaim_zoneId_fkey` FOREIGN KEY (`zoneId`) REFERENCES `PartsZone`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UniversityDepartment` ADD CONSTRAINT `UniversityDepartment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UniversityInstructor` ADD CONSTRAINT `UniversityInstructor_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `UniversityInstructor` ADD CONSTRAINT `UniversityInstructor_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `UniversityDepartment`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicTerm` ADD CONSTRAINT `AcademicTerm_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicClass` ADD CONSTRAINT `AcademicClass_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicClass` ADD CONSTRAINT `AcademicClass_termId_fkey` FOREIGN KEY (`termId`) REFERENCES `AcademicTerm`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicClass` ADD CONSTRAINT `AcademicClass_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `UniversityDepartment`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicClass` ADD CONSTRAINT `AcademicClass_instructorEmployeeId_fkey` FOREIGN KEY (`instructorEmployeeId`) REFERENCES `UniversityInstructor`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimetableEntry` ADD CONSTRAINT `TimetableEntry_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimetableEntry` ADD CONSTRAINT `TimetableEntry_termId_fkey` FOREIGN KEY (`termId`) REFERENCES `AcademicTerm`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimetableEntry` ADD CONSTRAINT `TimetableEntry_classId_fkey` FOREIGN KEY (`classId`) REFERENCES `AcademicClass`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimetableEntry` ADD CONSTRAINT `TimetableEntry_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `UniversityDepartment`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimetableEntry` ADD CONSTRAINT `TimetableEntry_instructorEmployeeId_fkey` FOREIGN KEY (`instructorEmployeeId`) REFERENCES `UniversityInstructor`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicCampus` ADD CONSTRAINT `AcademicCampus_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicProgram` ADD CONSTRAINT `AcademicProgram_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicProgram` ADD CONSTRAINT `AcademicProgram_campusId_fkey` FOREIGN KEY (`campusId`) REFERENCES `AcademicCampus`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicProgram` ADD CONSTRAINT `AcademicProgram_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `UniversityDepartment`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicSection` ADD CONSTRAINT `AcademicSection_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicSection` ADD CONSTRAINT `AcademicSection_campusId_fkey` FOREIGN KEY (`campusId`) REFERENCES `AcademicCampus`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicSection` ADD CONSTRAINT `AcademicSection_programId_fkey` FOREIGN KEY (`programId`) REFERENCES `AcademicProgram`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicSection` ADD CONSTRAINT `AcademicSection_termId_fkey` FOREIGN KEY (`termId`) REFERENCES `AcademicTerm`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicSection` ADD CONSTRAINT `AcademicSection_homeroomInstructorId_fkey` FOREIGN KEY (`homeroomInstructorId`) REFERENCES `UniversityInstructor`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicStudent` ADD CONSTRAINT `AcademicStudent_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicStudent` ADD CONSTRAINT `AcademicStudent_campusId_fkey` FOREIGN KEY (`campusId`) REFERENCES `AcademicCampus`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicStudent` ADD CONSTRAINT `AcademicStudent_programId_fkey` FOREIGN KEY (`programId`) REFERENCES `AcademicProgram`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicStudent` ADD CONSTRAINT `AcademicStudent_currentSectionId_fkey` FOREIGN KEY (`currentSectionId`) REFERENCES `AcademicSection`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `AcademicStudent` ADD CONSTRAINT `AcademicStudent_billingCustomerId_fkey` FOREIGN KEY (`billingCustomerId`) REFERENCES `Customer`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StudentEnrollment` ADD CONSTRAINT `StudentEnrollment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StudentEnrollment` ADD CONSTRAINT `StudentEnrollment_studentId_fkey` FOREIGN KEY (`studentId`) REFERENCES `AcademicStudent`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StudentEnrollment` ADD CONSTRAINT `StudentEnrollment_termId_fkey` FOREIGN KEY (`termId`) REFERENCES `AcademicTerm`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StudentEnrollment` ADD CONSTRAINT `StudentEnrollment_programId_fkey` FOREIGN KEY (`programId`) REFERENCES `AcademicProgram`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `StudentEnrollment` ADD CONSTRAINT `StudentEnrollment_sectionId_fkey` FOREIGN KEY (`sectionId`) REFERENCES `AcademicSection`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_assignedUserId_fkey` FOREIGN KEY (`assignedUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_campaignId_fkey` FOREIGN KEY (`campaignId`) REFERENCES `Campaign`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_projectId_fkey` FOREIGN KEY (`projectId`) REFERENCES `Project`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Activity` ADD CONSTRAINT `Activity_parentActivityId_fkey` FOREIGN KEY (`parentActivityId`) REFERENCES `Activity`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityDependency` ADD CONSTRAINT `ActivityDependency_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityDependency` ADD CONSTRAINT `ActivityDependency_activityId_fkey` FOREIGN KEY (`activityId`) REFERENCES `Activity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityDependency` ADD CONSTRAINT `ActivityDependency_dependsOnId_fkey` FOREIGN KEY (`dependsOnId`) REFERENCES `Activity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityLink` ADD CONSTRAINT `ActivityLink_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityLink` ADD CONSTRAINT `ActivityLink_activityId_fkey` FOREIGN KEY (`activityId`) REFERENCES `Activity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityComment` ADD CONSTRAINT `ActivityComment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityComment` ADD CONSTRAINT `ActivityComment_activityId_fkey` FOREIGN KEY (`activityId`) REFERENCES `Activity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityComment` ADD CONSTRAINT `ActivityComment_authorUserId_fkey` FOREIGN KEY (`authorUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityReminder` ADD CONSTRAINT `ActivityReminder_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityReminder` ADD CONSTRAINT `ActivityReminder_activityId_fkey` FOREIGN KEY (`activityId`) REFERENCES `Activity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `ActivityReminder` ADD CONSTRAINT `ActivityReminder_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportCategory` ADD CONSTRAINT `SupportCategory_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_customerId_fkey` FOREIGN KEY (`customerId`) REFERENCES `Customer`(`id`) ON DELETE RESTRICT ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_categoryId_fkey` FOREIGN KEY (`categoryId`) REFERENCES `SupportCategory`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_assignedUserId_fkey` FOREIGN KEY (`assignedUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportTicket` ADD CONSTRAINT `SupportTicket_feedbackRecordedByUserId_fkey` FOREIGN KEY (`feedbackRecordedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportMessage` ADD CONSTRAINT `SupportMessage_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportMessage` ADD CONSTRAINT `SupportMessage_ticketId_fkey` FOREIGN KEY (`ticketId`) REFERENCES `SupportTicket`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `SupportMessage` ADD CONSTRAINT `SupportMessage_authorUserId_fkey` FOREIGN KEY (`authorUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Department` ADD CONSTRAINT `Department_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Location` ADD CONSTRAINT `Location_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepartmentAccessGrant` ADD CONSTRAINT `DepartmentAccessGrant_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepartmentAccessGrant` ADD CONSTRAINT `DepartmentAccessGrant_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `Department`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepartmentAccessGrant` ADD CONSTRAINT `DepartmentAccessGrant_userId_fkey` FOREIGN KEY (`userId`) REFERENCES `User`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DepartmentAccessGrant` ADD CONSTRAINT `DepartmentAccessGrant_grantedByUserId_fkey` FOREIGN KEY (`grantedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Team` ADD CONSTRAINT `Team_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Team` ADD CONSTRAINT `Team_departmentId_fkey` FOREIGN KEY (`departmentId`) REFERENCES `Department`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `Team` ADD CONSTRAINT `Team_managerEmployeeId_fkey` FOREIGN KEY (`managerEmployeeId`) REFERENCES `Employee`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TeamMember` ADD CONSTRAINT `TeamMember_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TeamMember` ADD CONSTRAINT `TeamMember_teamId_fkey` FOREIGN KEY (`teamId`) REFERENCES `Team`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TeamMember` ADD CONSTRAINT `TeamMember_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimeEntry` ADD CONSTRAINT `TimeEntry_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `TimeEntry` ADD CONSTRAINT `TimeEntry_employeeId_fkey` FOREIGN KEY (`employeeId`) REFERENCES `Employee`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `FileAttachment` ADD CONSTRAINT `FileAttachment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `FileAttachment` ADD CONSTRAINT `FileAttachment_uploadedByUserId_fkey` FOREIGN KEY (`uploadedByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessAttachment` ADD CONSTRAINT `BusinessAttachment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessAttachment` ADD CONSTRAINT `BusinessAttachment_fileId_fkey` FOREIGN KEY (`fileId`) REFERENCES `FileAttachment`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `BusinessAttachment` ADD CONSTRAINT `BusinessAttachment_createdByUserId_fkey` FOREIGN KEY (`createdByUserId`) REFERENCES `User`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DocumentAttachment` ADD CONSTRAINT `DocumentAttachment_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `DocumentAttachment` ADD CONSTRAINT `DocumentAttachment_fileId_fkey` FOREIGN KEY (`fileId`) REFERENCES `FileAttachment`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;

-- AddForeignKey
ALTER TABLE `WorkspaceListEntry` ADD CONSTRAINT `WorkspaceListEntry_legalEntityId_fkey` FOREIGN KEY (`legalEntityId`) REFERENCES `LegalEntity`(`id`) ON DELETE CASCADE ON UPDATE CASCADE;
