/** What a part of a long list may hold: small enough to pass between page and shell without a pause. */
export const PART_LENGTH = 250_000;

/** The records as the JSON texts of lists, none of which reaches `PART_LENGTH` unless a single record does. */
export function jsonParts(records: readonly unknown[]): string[] {
  const parts: string[][] = [];
  let length = PART_LENGTH;
  for (const record of records) {
    const json = JSON.stringify(record);
    length += json.length + 1;
    if (length > PART_LENGTH) {
      parts.push([]);
      length = json.length + 3;
    }
    parts.at(-1)?.push(json);
  }
  return parts.map((part) => `[${part.join(',')}]`);
}
