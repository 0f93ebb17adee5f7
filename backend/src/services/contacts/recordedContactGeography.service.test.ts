// An address speaks for somebody only where no other could.
import { expect, test } from "vitest";
import { partyGeography } from "./recordedContactGeography.service.js";

/**
 * Gives partyGeography small sets of addresses and checks which one, if any, it answers with. The
 * helper builds an address of party 7 in legal entity 1, and its last argument overrides those ids
 * to make one that belongs elsewhere.
 */
const address = (city: string | null, isPrimary = false, owner = {}) => ({
  ...{ legalEntityId: 1, partyId: 7, city, province: null, country: "Afghanistan", isPrimary, ...owner },
});

// In the fourth case Herat is party 8's, so Kabul counts as the sole address although it is not
// primary.
test.each([
  [[address("Kabul"), address("Herat", true), address("Balkh")], "Herat", "primaryContactAddress"],
  [[address("Kabul", true), address("Herat", true)], "", "ambiguousContactAddress"],
  [[address("Kabul"), address("Herat")], "", "ambiguousContactAddress"],
  [[address("Kabul"), address("Herat", true, { partyId: 8 })], "Kabul", "soleContactAddress"],
  [[address(null)], "", "soleContactAddress"],
  [[address("Kabul", true, { legalEntityId: 2 })], "", "unavailable"],
])("case %#: %j", (addresses, city, geographySource) => {
  expect(partyGeography({ id: 7, legalEntityId: 1, addresses }, 1)).toMatchObject({
    city,
    province: "",
    geographySource,
  });
});
