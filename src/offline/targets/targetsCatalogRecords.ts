/**
 * Vault records of the targets: chunks, as one entry can't hold all targets, and a manifest that counts them. All are
 * written in one transaction, so that a reader never gets old and new targets together.
 */
import { throwCoded } from '../../text/data/codedErrors';
import { bytesToHex } from '../../text/data/digests';
import { isRecord, isTextMatching } from '../../text/data/records';
import { splitIntoJsonLists } from '../vault/splitIntoJsonLists';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import { type OfflineTarget, parseOfflineTarget } from './offlineTarget';

/** Version of the stored targets. If the phone has an older one, they are downloaded again. */
export const TARGETS_SCHEMA = 2;

export interface TargetsCatalogue {
  /** In the order in which they were registered. */
  targets: OfflineTarget[];
  receivedAt: string;
  schemaVersion: number;
}

interface Manifest {
  version: 1;
  schemaVersion?: number;
  generation: string;
  chunks: number;
  count: number;
  receivedAt: string;
}

/** Maximum characters of a chunk: passing a longer one to the shell would block the page noticeably. */
const CHUNK_LENGTH = 250_000;

const MANIFEST_KEY = 'targets.v1.manifest';
const targetsChunkKey = (index: number) => `targets.v1.chunk.${index}`;

const isNonNegativeInteger = (value: unknown) => Number.isSafeInteger(value) && (value as number) >= 0;

function isTargetsManifest(value: unknown): value is Manifest {
  return (
    isRecord(value) &&
    value.version === 1 &&
    isTextMatching(value.generation, /^[\da-f]{16}$/) &&
    isNonNegativeInteger(value.chunks) &&
    isNonNegativeInteger(value.count) &&
    typeof value.receivedAt === 'string'
  );
}

/** Null if this phone has no copy yet. */
export async function readTargetsCatalogRecords(
  vault: Pick<VaultTransaction, 'get'>,
): Promise<TargetsCatalogue | null> {
  const manifest = await vault.get(MANIFEST_KEY);
  if (manifest === null) return null;
  if (!isTargetsManifest(manifest)) throwCoded('TARGETS_CACHE_INVALID');
  const targets: OfflineTarget[] = [];
  for (let index = 0; index < manifest.chunks; index += 1) {
    const chunk = await vault.get(targetsChunkKey(index));
    if (!Array.isArray(chunk)) throwCoded('TARGETS_CACHE_INCOMPLETE');
    for (const record of chunk) targets.push(parseOfflineTarget(record));
  }
  const { count, receivedAt, schemaVersion = 1 } = manifest;
  const ids = new Set(targets.map(({ id }) => id));
  if (targets.length !== count || ids.size !== count) throwCoded('TARGETS_CACHE_INVALID');
  return { targets, receivedAt, schemaVersion };
}

export async function writeTargetsCatalogRecords(
  vault: Pick<VaultTransaction, 'put' | 'putJson'>,
  { targets, receivedAt }: Pick<TargetsCatalogue, 'targets' | 'receivedAt'>,
): Promise<void> {
  const chunks = splitIntoJsonLists(targets, CHUNK_LENGTH);
  if (chunks.some(({ length }) => length >= CHUNK_LENGTH)) throwCoded('TARGETS_RECORD_TOO_LARGE');
  const manifest: Manifest = {
    version: 1,
    schemaVersion: TARGETS_SCHEMA,
    generation: bytesToHex(crypto.getRandomValues(new Uint8Array(8))),
    chunks: chunks.length,
    count: targets.length,
    receivedAt,
  };
  await Promise.all(chunks.map((json, index) => vault.putJson(targetsChunkKey(index), json)));
  await vault.put(MANIFEST_KEY, manifest);
}
