/**
 * Reads all targets that the person may see, page by page. Somebody may register or remove one meanwhile, which would
 * shift the pages: only a set that was the same before and after is taken.
 */
import { throwCoded } from '../../text/data/codedErrors';
import { normalizeTarget, type OfflineTarget } from './offlineTarget';

export interface TargetsServer {
  /** Of all targets, in any order. */
  ids(): Promise<{ id: string }[]>;
  page(page: number, limit: number): Promise<{ data: unknown[]; total: number }>;
}

const PAGE_SIZE = 250;
const MAX_PAGES = 10_000;

/** `assertCurrent` fails once the targets would be somebody else's. */
export async function downloadTargets(
  server: TargetsServer,
  assertCurrent: () => void,
): Promise<OfflineTarget[]> {
  const idsBefore = await readIds(server);
  assertCurrent();
  const targets = await readPages(server, assertCurrent);
  const idsAfter = await readIds(server);
  assertCurrent();
  const ids = JSON.stringify(targets.map(({ id }) => id).sort());
  if (ids !== JSON.stringify(idsBefore) || ids !== JSON.stringify(idsAfter)) {
    throwCoded('TARGETS_PACKAGE_CHANGED');
  }
  return targets;
}

async function readIds(server: TargetsServer): Promise<string[]> {
  const list: unknown = await server.ids();
  const ids = Array.isArray(list) ? list.map((entry) => entry?.id) : [null];
  const isSound = ids.every((id) => typeof id === 'string') && new Set(ids).size === ids.length;
  return isSound ? ids.sort() : throwCoded('TARGETS_MANIFEST_INVALID');
}

async function readPages(server: TargetsServer, assertCurrent: () => void): Promise<OfflineTarget[]> {
  const targets: OfflineTarget[] = [];
  let announced: number | undefined;
  for (let page = 1; page <= MAX_PAGES; page += 1) {
    const { data, total } = await server.page(page, PAGE_SIZE);
    assertCurrent();
    announced ??= total;
    const isSound =
      Array.isArray(data) &&
      data.length <= PAGE_SIZE &&
      Number.isSafeInteger(total) &&
      total >= 0 &&
      total === announced;
    if (!isSound) throwCoded('TARGETS_PACKAGE_CHANGED');
    targets.push(...data.map(normalizeTarget));
    if (targets.length >= total) return targets;
    if (data.length === 0) break;
  }
  return throwCoded('TARGETS_PACKAGE_INCOMPLETE');
}
