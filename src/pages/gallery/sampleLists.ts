// Accounts, products and customers to choose from in the gallery's documents.

export const sampleProducts = [
  { value: "1", label: "Solar panel 550 W, mono", status: "96 pcs", price: 6850 },
  { value: "2", label: "Hybrid inverter 5 kW", status: "14 pcs", price: 42500 },
  { value: "3", label: "Lithium battery 48 V, 100 Ah", status: "22 pcs", price: 78200 },
  { value: "4", label: "Mounting and wiring on site", status: "", price: 18000 },
  { value: "5", label: "DC cable 6 mm², red", status: "1,240 m", price: 62 },
  { value: "6", label: "DC cable 6 mm², black", status: "860 m", price: 62 },
  { value: "7", label: "DC cable 4 mm², red", status: "0 m", price: 44 },
];

/**
 * The same names occur among the customers of the sample invoices, but the values here are
 * numbered for this list alone.
 */
export const sampleCustomers = [
  { value: "1", label: "Wardak Dairy Cooperative" },
  { value: "2", label: "Hotak Solar Installations" },
  { value: "3", label: "Balkh Cotton Mills" },
];

/**
 * `as const` keeps each row a pair of code and name, where plain arrays would be of any length.
 */
const accountNames = [
  ["1010", "Main safe"],
  ["1110", "Bank, AFN current account"],
  ["1425", "Staff advances"],
  ["2310", "Wage tax withheld"],
  ["6110", "Salaries and wages"],
  ["6130", "Overtime"],
] as const;
/**
 * The label repeats the code, so "1010" is offered as "1010 Main safe" and both can be read in the
 * choice.
 */
export const sampleAccounts = accountNames.map(([code, name]) => ({ value: code, label: `${code} ${name}` }));
