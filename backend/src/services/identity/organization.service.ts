// The organisation that new users join: the one of the selected book's company, else of the database's default company.
import { database } from "../../database.js";
import { notFound } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";

export async function getOrganizationId(): Promise<number> {
  const legalEntity = await database.legalEntity.findUnique({
    where: { id: await getDefaultLegalEntityId() },
    select: { organizationId: true },
  });
  if (!legalEntity?.organizationId) throw notFound("Default organization not found");
  return legalEntity.organizationId;
}
