-- A discount on the whole document, beside those on its lines.
ALTER TABLE `ARInvoice` ADD COLUMN `discountAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0;

ALTER TABLE `APBill` ADD COLUMN `discountAmount` DECIMAL(18, 2) NOT NULL DEFAULT 0;
