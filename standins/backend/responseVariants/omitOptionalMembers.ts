/**
 * Leaves out members for which the client has a default value, as many servers do. This applies to half of the records:
 * optional members are missing or null, numbers are text, and members with an alternative name use that. The other half
 * is complete. The record's id decides, so that every list contains both kinds, always the same ones. Records without
 * an id are reduced, unless they are part of a complete record.
 */
import { isRecord } from '../../../src/text/data/records';
import { parse, type Schema } from '../../../src/text/data/schema';

export function omitOptionalMembers(description: Schema<unknown>, whole: unknown, isSparing = true): unknown {
  const { members, item } = description;
  if (Array.isArray(whole))
    return item ? whole.map((entry) => omitOptionalMembers(item, entry, isSparing)) : whole;
  if (!isRecord(whole)) return whole;

  const isChosen = typeof whole.id === 'string' ? hasOddChecksum(whole.id) : isSparing;
  const told: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(whole)) {
    const member = members?.[name] ?? item;
    if (!member) told[name] = value;
    else if (!isChosen) told[name] = omitOptionalMembers(member, value, false);
    else if (isParsedAlike(member, undefined, value)) {
      if (hasOddChecksum(name) && isParsedAlike(member, null, value)) told[name] = null;
    } else if (!member.otherNames?.some((other) => told[other] === value)) {
      const sent = typeof value === 'number' && isParsedAlike(member, `${value}`, value) ? `${value}` : value;
      const otherName = member.otherNames?.find((candidate) => !(candidate in whole));
      told[otherName ?? name] = omitOptionalMembers(member, sent, true);
    }
  }
  return told;
}

/** Whether the client's schema reads the same value from both. */
const isParsedAlike = (description: Schema<unknown>, sent: unknown, whole: unknown) =>
  JSON.stringify(parse(description, sent)) === JSON.stringify(parse(description, whole));

const hasOddChecksum = (text: string) =>
  [...text].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 2 === 1;
