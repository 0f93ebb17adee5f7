-- The warehouse that an invoice's goods leave from.
ALTER TABLE `ARInvoice` ADD COLUMN `warehouseId` INTEGER NULL;

CREATE INDEX `ARInvoice_warehouseId_idx` ON `ARInvoice`(`warehouseId`);

ALTER TABLE `ARInvoice` ADD CONSTRAINT `ARInvoice_warehouseId_fkey` FOREIGN KEY (`warehouseId`) REFERENCES `Warehouse`(`id`) ON DELETE SET NULL ON UPDATE CASCADE;
