// A shop counter that needs no server: sales take from the stock, and are kept in this browser.
import { useState } from "react";
import { DataTable } from "../../design-system/DataTable.js";
import { type FormField, FormFields } from "../../design-system/FormFields.js";
import { FormWindow } from "../../design-system/FormWindow.js";
import { AddIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { localDate } from "../../lib/localDate.js";
import { type LocalInvoice, LocalShopProvider, useLocalShop } from "./localShop.js";

/**
 * Ids are text here, and a sale's productId is compared with them strictly, so a number would
 * match no product. The sale window asks for no customer and takes the first, so the list needs at
 * least this one.
 */
const first = {
  products: [
    { id: "1", name: "Solar panel 550 W", stockQuantity: 24, unitPrice: 118 },
    { id: "2", name: "Battery 100 Ah", stockQuantity: 6, unitPrice: 165 },
    { id: "3", name: "Inverter 3 kW", stockQuantity: 2, unitPrice: 240 },
  ],
  customers: [{ id: "1", name: "Hotak Solar Installations", balance: {} }],
};

/**
 * The provider has to stand above the counter, because both the counter and its sale window call
 * useLocalShop. Calling that hook in this component would place it outside the provider.
 */
export function ShopSpecimenPage() {
  return (
    <LocalShopProvider first={first}>
      <ShopCounter />
    </LocalShopProvider>
  );
}

/**
 * The sale window is mounted only while isSelling is true. Closing it discards its state, so the
 * next sale starts again from the first product, quantity 1 and paid.
 */
function ShopCounter() {
  const translate = useTranslate();
  const { state } = useLocalShop();
  const [isSelling, setIsSelling] = useState(false);
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("Component gallery")}
        title={translate("Shop counter")}
        actions={[{ label: translate("New sale"), icon: AddIcon, onClick: () => setIsSelling(true) }]}
      />
      <DataTable<LocalInvoice>
        rows={state.invoices}
        emptyTitle={translate("Nothing sold yet")}
        columns={[
          { key: "invoiceNumber", header: translate("Number"), emphasis: "strong", mobileRole: "primary" },
          { key: "issueDate", header: translate("Date"), type: "date" },
          {
            key: "status",
            header: translate("Status"),
            // Any status other than "paid" is shown as Sent, so a further status would need its
            // own case here.
            render: ({ status }) => (status === "paid" ? translate("Paid") : translate("Sent")),
          },
          {
            key: "total",
            header: translate("Total"),
            type: "money",
            // Read from each invoice, so a row is shown in the currency it was sold in.
            currency: ({ currency }) => currency,
            total: true,
          },
        ]}
      />
      {isSelling && <SaleWindow onClose={() => setIsSelling(false)} />}
    </PageShell>
  );
}

function SaleWindow({ onClose }: { onClose: () => void }) {
  const translate = useTranslate();
  const { state, createInvoice } = useLocalShop();
  // Read once, when the window opens. With no products the optional access gives undefined instead
  // of throwing, and the fallback keeps productId a string.
  const [sale, setSale] = useState({ productId: state.products[0]?.id ?? "", quantity: 1, isPaid: true });
  // The keys must match those of the sale state, because onChange writes each value back under the
  // key of its field. The options come from the current products, with the stock left beside each
  // name.
  const fields: readonly FormField[] = [
    {
      key: "productId",
      label: translate("Product"),
      type: "select",
      full: true,
      options: state.products.map(({ id, name, stockQuantity }) => ({ value: id, label: name, count: stockQuantity })),
    },
    { key: "quantity", label: translate("Quantity"), type: "number", min: 1 },
    { key: "isPaid", label: translate("Paid in cash"), type: "boolean" },
  ];
  // Being async, it gives the form a promise, and an error thrown by createInvoice arrives as a
  // rejection of that promise.
  const sell = async () => {
    const { productId, quantity, isPaid } = sale;
    // The price is looked up at the moment of sale and copied into the line: two of product "2" go
    // in as quantity 2 at 165, which makes 330. If no product matches, the price is 0.
    const unitPrice = state.products.find(({ id }) => id === productId)?.unitPrice ?? 0;
    const customerId = state.customers[0]?.id ?? "";
    createInvoice({ customerId, issueDate: localDate(), lines: [{ productId, quantity, unitPrice }], isPaid });
  };
  return (
    <FormWindow title={translate("New sale")} submitLabel={translate("Sell")} onSubmit={sell} onClose={onClose}>
      <FormFields fields={fields} values={sale} onChange={(key, value) => setSale({ ...sale, [key]: value })} />
    </FormWindow>
  );
}
