/**
 * Maximum characters of a list in one vault entry, so that the vault needn't compress it. Shorter lists aren't split, as
 * another version of the app on the same phone may read only the first entry.
 */
const MAX_LIST_LENGTH = 999_000;

/** Splits the records into JSON lists of at most `maxLength` characters. A longer record gets a list of its own. */
export function splitIntoJsonLists(records: readonly unknown[], maxLength = MAX_LIST_LENGTH): string[] {
  const parts: string[][] = [];
  let length = maxLength;
  for (const record of records) {
    const json = JSON.stringify(record);
    length += json.length + 1;
    if (length > maxLength) {
      parts.push([]);
      length = json.length + 3;
    }
    parts.at(-1)?.push(json);
  }
  return parts.map((part) => `[${part.join(',')}]`);
}
