/**
 * Compresses long vault entries, as phones may be unable to read them back. The shell looks for the names of photos in
 * the vault: the entries that first name them are always short.
 */
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import { throwCoded } from '../../../text/data/codedErrors';

/** Maximum characters of a vault entry. */
export const MAX_ENTRY_LENGTH = 1_000_000;

/** Start of a compressed entry. No other entry has a first member of this name. */
const PREFIX = '{"gzip":"';
const SUFFIX = '"}';

/** The last long entry. Each answer reads the open form several times, and decompressing it takes a slow phone long. */
let last = { entry: '', json: '' };

/** Rejects if the entry is too long even when it is compressed. */
export async function compressEntry(json: string): Promise<string> {
  const stream = new Blob([json]).stream().pipeThrough(new CompressionStream('gzip'));
  const bytes = new Uint8Array(await new Response(stream).arrayBuffer());
  const entry = PREFIX + bytesToBase64(bytes) + SUFFIX;
  if (entry.length > MAX_ENTRY_LENGTH) throwCoded('START2_JSON_LIMIT');
  last = { entry, json };
  return entry;
}

/** Returns the entry's JSON, whether it is compressed or not. */
export async function decompressEntry(entry: string): Promise<string> {
  if (!entry.startsWith(PREFIX)) return entry;
  if (entry === last.entry) return last.json;
  const bytes = base64ToBytes(entry.slice(PREFIX.length, -SUFFIX.length));
  const stream = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  const json = await new Response(stream).text();
  last = { entry, json };
  return json;
}
