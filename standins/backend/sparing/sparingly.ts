/**
 * Servers may leave out whatever the program has a stand-in for, and many do. So half of our records come as sparingly
 * as their description allows: members are missing or null, numbers are text, others stand under their second name. The
 * other half comes whole, with all its nulls. Which half follows from a record's id: every list shows both, and the same
 * ones in each run. What has no id comes sparingly, unless it lies in a record that comes whole.
 */
import { isRecord } from '../../../src/text/data/records';
import { parse, type Schema } from '../../../src/text/data/schema';

export function sparingly(description: Schema<unknown>, whole: unknown, isSparing = true): unknown {
  const { members, item } = description;
  if (Array.isArray(whole)) return item ? whole.map((entry) => sparingly(item, entry, isSparing)) : whole;
  if (!isRecord(whole)) return whole;

  const isChosen = typeof whole.id === 'string' ? isOdd(whole.id) : isSparing;
  const told: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(whole)) {
    const member = members?.[name] ?? item;
    if (!member) told[name] = value;
    else if (!isChosen) told[name] = sparingly(member, value, false);
    else if (means(member, undefined, value)) {
      if (isOdd(name) && means(member, null, value)) told[name] = null;
    } else if (!member.otherNames?.some((other) => told[other] === value)) {
      const sent = typeof value === 'number' && means(member, `${value}`, value) ? `${value}` : value;
      const otherName = member.otherNames?.find((candidate) => !(candidate in whole));
      told[otherName ?? name] = sparingly(member, sent, true);
    }
  }
  return told;
}

/** Whether the program takes the one for the other. */
const means = (description: Schema<unknown>, sent: unknown, whole: unknown) =>
  JSON.stringify(parse(description, sent)) === JSON.stringify(parse(description, whole));

const isOdd = (text: string) => [...text].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 2 === 1;
