/**
 * What a list may hold in one entry: the vault takes 1,000,000 characters, and some stand around the list. Another
 * version of the app on the same phone may look at no more than the first entry, so lists are split only when they must.
 */
const FULL_ENTRY = 999_000;

/** The records as the JSON texts of lists, none of which is longer unless a single record is. */
export function jsonParts(records: readonly unknown[], longest = FULL_ENTRY): string[] {
  const parts: string[][] = [];
  let length = longest;
  for (const record of records) {
    const json = JSON.stringify(record);
    length += json.length + 1;
    if (length > longest) {
      parts.push([]);
      length = json.length + 3;
    }
    parts.at(-1)?.push(json);
  }
  return parts.map((part) => `[${part.join(',')}]`);
}
