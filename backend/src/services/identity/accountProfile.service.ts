// A person's own name, phone number and picture, and the small pictures beside whatever people did.
import { isRecord } from "../../../../lib/isRecord.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { badRequest } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { controlClient, identityScope } from "../federation/identityDirectory.js";
import { sanitizeAvatar } from "./pngAvatar.js";

/**
 * Checks and stores the few fields that people may change about themselves, and decorates lists of
 * records with the profiles of those who acted. For an update, the body passes through
 * validateProfilePatch and its result goes to updateProfile, which checks nothing itself. For a
 * list, enrichActors collects the distinct actor ids, loads users and memberships of the reader's
 * organisation in one go, and merges shrunken pictures into copies of the rows.
 */
export type ProfilePatch = { name?: string; phoneNumber?: string | null; avatarDataUrl?: string | null };
export type ActorProfile = { id: number; name: string; avatarDataUrl: string | null };

const profileFields = { id: true, name: true, email: true, phoneNumber: true, avatarDataUrl: true } as const;

export function validateProfilePatch(body: unknown): ProfilePatch {
  const given = isRecord(body) ? body : {};
  const names = Object.keys(given);
  // One foreign field refuses the whole request: { name, email } changes nothing, not even the
  // name. An empty body is refused as well.
  if (names.length === 0 || names.some((name) => !["name", "phoneNumber", "avatarDataUrl"].includes(name))) {
    throw badRequest("Only name, phone number, and profile picture can be updated here.");
  }
  // A field that was not given stays out of the patch, so its column is left alone; a phone number
  // given as null is kept and clears the column.
  return {
    ...("name" in given ? { name: checkedName(given.name) } : {}),
    ...("phoneNumber" in given ? { phoneNumber: checkedPhoneNumber(given.phoneNumber) } : {}),
    ...("avatarDataUrl" in given ? { avatarDataUrl: sanitizeAvatar(given.avatarDataUrl) } : {}),
  };
}

export function updateProfile(userId: number, patch: ProfilePatch, client: AnyClient = getActiveClient()) {
  return client.user.update({ where: { id: userId }, data: patch, select: profileFields });
}

/**
 * Puts a small profile beside each actor of the rows: `actorProfile` beside `actorId`. People of other organisations get none.
 * The rows themselves stay as they are: they may be records that nobody may change.
 */
export async function enrichActors<Row extends object>(
  rows: readonly Row[],
  client: AnyClient,
  readerUserId: number | undefined,
  actorFields: readonly string[] = ["actorId"],
): Promise<Row[]> {
  const named = rows.flatMap((row) => actorFields.map((field) => actorIdIn(row, field)));
  const actorIds = [...new Set(named.filter((id) => id !== null))];
  // Without any actor id the reader is not even looked up.
  const reader = actorIds.length > 0 ? await client.user.findUnique({ where: { id: readerUserId ?? 0 } }) : null;
  // Without a reader who belongs to an organisation the rows come back as a new list, with no
  // profile fields added.
  if (!reader?.organizationId) return [...rows];
  const profiles = await loadProfiles(actorIds, reader.organizationId, client);
  // An actor who is missing or belongs elsewhere gets null. The fallback id 0 finds nothing, since
  // actorIdIn lets only positive ids through.
  return rows.map((row) => ({
    ...row,
    ...Object.fromEntries(
      actorFields.map((field) => [profileFieldOf(field), profiles.get(actorIdIn(row, field) ?? 0) ?? null]),
    ),
  }));
}

async function loadProfiles(actorIds: number[], organizationId: number, client: AnyClient) {
  const [users, memberships] = await Promise.all([
    client.user.findMany({ where: { id: { in: actorIds }, organizationId }, select: profileFields }),
    controlClient().globalIdentityMembership.findMany({
      where: { scopeKey: identityScope(), organizationId, localUserId: { in: actorIds } },
      include: { identity: { select: { displayName: true, avatarDataUrl: true } } },
    }),
  ]);
  const identities = new Map(memberships.map(({ localUserId, identity }) => [localUserId, identity]));
  const profiles = await Promise.all(
    users.map(async ({ id, name, avatarDataUrl }): Promise<[number, ActorProfile]> => {
      const identity = identities.get(id);
      // Where an identity exists its picture decides, even when that is null; the name, by
      // contrast, falls back to the local one when the display name is empty.
      const picture = identity ? identity.avatarDataUrl : avatarDataUrl;
      return [id, { id, name: identity?.displayName || name, avatarDataUrl: await thumbnail(picture) }];
    }),
  );
  return new Map(profiles);
}

/** One damaged old picture must not hide a record. */
async function thumbnail(picture: string | null): Promise<string | null> {
  const prefix = "data:image/png;base64,";
  // The limit counts the characters of the whole data URL, before any decoding.
  if (!picture?.startsWith(prefix) || picture.length >= 350_000) return null;
  try {
    // Loaded for the first picture: it takes memory that many an office never needs.
    const { default: sharp } = await import("sharp");
    const source = Buffer.from(picture.slice(prefix.length), "base64");
    // Pictures of more than 262,144 pixels make sharp throw, which ends in null below.
    const small = await sharp(source, { limitInputPixels: 512 * 512 })
      .resize(32, 32, { fit: "cover" })
      .png()
      .toBuffer();
    return prefix + small.toString("base64");
  } catch {
    return null;
  }
}

function actorIdIn(row: object, field: string): number | null {
  const id: unknown = Reflect.get(row, field);
  return typeof id === "number" && Number.isSafeInteger(id) && id > 0 ? id : null;
}

function profileFieldOf(field: string): string {
  // "actorId" becomes "actorProfile", and "createdByUserId" becomes "createdByProfile".
  return field.replace(/(User)?Id$/, "Profile");
}

function checkedName(value: unknown): string {
  // Length is measured on the trimmed name, but control characters are sought in the raw value:
  // "Ann" followed by a line break is refused although trimming would have removed it.
  const name = textOf(value).trim();
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what the name must not hold.
  if (name && name.length <= 160 && !/[\u0000-\u001f\u007f]/.test(String(value))) return name;
  throw badRequest("Full name must be 1 to 160 printable characters.");
}

function checkedPhoneNumber(value: unknown): string | null {
  if (value !== null && typeof value !== "string") throw badRequest("Enter a valid phone number.");
  // Null and blank text both clear the number. Otherwise length and digits both count: "12-345"
  // passes with 6 characters and 5 digits, while "+1 (2) 3" has 8 characters but only 3 digits.
  const number = value?.trim() ?? "";
  if (!number) return null;
  if (/^[+()\d .-]{6,32}$/.test(number) && number.replace(/\D/g, "").length >= 5) return number;
  throw badRequest("Enter a valid phone number of at most 32 characters.");
}
