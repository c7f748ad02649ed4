/**
 * Downloads all targets that the user may see, page by page. A target that is added or removed meanwhile would shift
 * the pages, so the ids must be the same before and after.
 */
import { throwCoded } from '../../text/data/codedErrors';
import { type Infer, list, optional, record, required, unchecked } from '../../text/data/schema';
import { type OfflineTarget, parseOfflineTarget } from './offlineTarget';

/** Some servers don't send `total`. */
export const targetsPage = record({ data: list(unchecked), total: optional(required.number) });

export interface TargetsServer {
  /** Ids of all targets, in any order. */
  ids(): Promise<{ id: string }[]>;
  page(page: number, limit: number): Promise<Infer<typeof targetsPage>>;
}

const PAGE_SIZE = 250;
const MAX_PAGES = 10_000;

/** `assertCurrent` throws if the user has changed meanwhile. */
export async function downloadTargets(
  server: TargetsServer,
  assertCurrent: () => void,
): Promise<OfflineTarget[]> {
  const idsBefore = await downloadTargetIds(server);
  assertCurrent();
  const targets = await downloadTargetPages(server, idsBefore.length, assertCurrent);
  const idsAfter = await downloadTargetIds(server);
  assertCurrent();
  const ids = JSON.stringify(targets.map(({ id }) => id).sort());
  if (ids !== JSON.stringify(idsBefore) || ids !== JSON.stringify(idsAfter)) {
    throwCoded('TARGETS_PACKAGE_CHANGED');
  }
  return targets;
}

async function downloadTargetIds(server: TargetsServer): Promise<string[]> {
  const ids = (await server.ids()).map(({ id }) => id);
  return new Set(ids).size === ids.length ? ids.sort() : throwCoded('TARGETS_MANIFEST_INVALID');
}

async function downloadTargetPages(
  server: TargetsServer,
  expected: number,
  assertCurrent: () => void,
): Promise<OfflineTarget[]> {
  const targets: OfflineTarget[] = [];
  let expectedTotal: number | undefined;
  for (let page = 1; page <= MAX_PAGES; page += 1) {
    const { data, total = expected } = await server.page(page, PAGE_SIZE);
    assertCurrent();
    expectedTotal ??= total;
    if (total !== expectedTotal || data.length > PAGE_SIZE) throwCoded('TARGETS_PACKAGE_CHANGED');
    targets.push(...data.map(parseOfflineTarget));
    if (targets.length >= total) return targets;
    if (data.length === 0) break;
  }
  return throwCoded('TARGETS_PACKAGE_INCOMPLETE');
}
