/**
 * Checks that a page of the work package is complete, meant for this worker and phone, and consistent with the pages
 * before it. Invalid pages aren't stored, as the worker relies on them without a connection.
 */
import { isOpenExecutionStatus } from '../../form/access/executionAccess';
import type { OfflineBinding } from '../../form/records/uploadRecords';
import {
  type WorkPackageItem,
  type WorkPackageManifest,
  type WorkPackagePage,
  workPackageItem,
  workPackageManifest,
} from '../../form/records/workPackageRecords';
import { canonicalJson, canonicalJsonBytes, digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex, sha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { parse } from '../../text/data/schema';
import { MAX_INDEX_ROWS } from './workPackageRecords';

const MAX_ITEMS = 20;
const MAX_CURSOR_LENGTH = 512;
/**
 * Compared with the whole page, including the fields that the page hash leaves out.
 */
const MAX_PAGE_BYTES = 750_000;

/**
 * Manifest and items are replaced by their parsed forms, while snapshots and structures stay as
 * they were sent.
 */
export interface ValidatedPage extends Omit<WorkPackagePage, 'manifest' | 'items'> {
  /** Only the first page lists the entries; the other pages repeat its totals. */
  manifest: WorkPackageManifest;
  items: WorkPackageItem[];
}

/** Returns the page with the complete manifest, even if only the first page had its entries. */
export async function validateWorkPackagePage(
  page: WorkPackagePage,
  binding: OfflineBinding,
  first: WorkPackageManifest | null,
): Promise<ValidatedPage> {
  // Parsing comes first, so that the checks below can read the manifest's fields without testing
  // their types again.
  const parsedManifest = parse(workPackageManifest, page.manifest) ?? throwCoded('WORK_PACKAGE_INVALID');
  // not an invalid page: the worker's list has changed, so the download starts again
  if (first && parsedManifest.hash !== first.hash) throwCoded('WORK_PACKAGE_CHANGED_RESTART');
  // Asks the manifest as sent, where the presence of a list tells the first page from the others.
  const isContinuation = !Array.isArray(page.manifest.entries);
  if (isContinuation && !(first && haveSameManifestTotals(parsedManifest, first)))
    throwCoded('WORK_PACKAGE_INVALID');
  // On a later page, `first` can't be null any more, as the check above has thrown. A first page
  // uses its own lists, even if an earlier manifest was passed.
  const { entries, removed } = (isContinuation && first) || parsedManifest;
  const manifest = { ...parsedManifest, entries, removed };

  const { items, snapshots, structures, next, manifest: sentManifest, ...others } = page;
  // Hashed as sent, not as parsed, since any difference that parsing makes would change the
  // digest. With 700,000 bytes here and 50,001 in the others, the size is exactly 750,000 and
  // passes; one more byte is refused.
  const content = canonicalJsonBytes({ manifest: sentManifest, items, snapshots, structures, next });
  // size as one JSON object: joining the two parts replaces two braces by a comma
  const size = content.length + canonicalJsonBytes(others).length - 1;
  if (size > MAX_PAGE_BYTES || !hasValidPageMetadata(page, manifest, binding))
    throwCoded('WORK_PACKAGE_INVALID');
  // The entries of later pages were checked together with the first page, and the equal manifest
  // hash ties them to it.
  if (!isContinuation) {
    if (!areManifestEntriesValid(manifest)) throwCoded('WORK_PACKAGE_MANIFEST_INVALID');
    await assertManifestDigest(sentManifest, binding);
  }
  // Checked before the items are parsed, so that an incomplete page is reported as such rather
  // than as an invalid entry.
  if ((await sha256Hex(content)) !== page.page_hash) throwCoded('WORK_PACKAGE_PAGE_INVALID');
  return { ...page, manifest, items: await parseWorkPackageItems(page, manifest) };
}

/**
 * Only what later pages repeat is compared. A view that is absent on one page and null on the
 * other counts as the same.
 */
const haveSameManifestTotals = (a: WorkPackageManifest, b: WorkPackageManifest) =>
  a.total === b.total &&
  a.changed_total === b.changed_total &&
  canonicalJson(a.notification_view ?? null) === canonicalJson(b.notification_view ?? null);

/**
 * `context` must match the binding in all four ids: a page for the same worker on another phone is
 * refused. For a later page, `entries` are those of the first, so its `total` is checked against
 * the full list. A `next` of null needs no length check.
 */
const hasValidPageMetadata = (
  { items, next, page_hash }: WorkPackagePage,
  { contract, version, context, entries, total, hash }: WorkPackageManifest,
  binding: OfflineBinding,
) =>
  contract === 'tovalin.mobile.work-package' &&
  version === 1 &&
  context.server_id === binding.serverId &&
  context.usuario_id === binding.usuarioId &&
  context.empresa_id === binding.empresaId &&
  context.device_id === binding.deviceId &&
  total === entries.length &&
  total <= MAX_INDEX_ROWS &&
  items.length <= MAX_ITEMS &&
  (next === null || next.length <= MAX_CURSOR_LENGTH) &&
  isSha256Hex(page_hash) &&
  isSha256Hex(hash);

function areManifestEntriesValid({ entries, removed }: WorkPackageManifest): boolean {
  // Shrinks if an id is repeated or is both listed and removed: three entries and one removed id
  // that is among them give 3 ids, not 4.
  const ids = new Set([...entries.map(({ id }) => id), ...removed]);
  return (
    ids.size === entries.length + removed.length &&
    removed.every(isUuid) &&
    entries.every(
      ({ id, version, status, operational }) =>
        isUuid(id) &&
        isSha256Hex(version) &&
        isOpenExecutionStatus(status) &&
        ['READY', 'RECEIVED_ONLY'].includes(operational),
    )
  );
}

/**
 * Gets the manifest as sent, because the hash was made from those entries. The status checks have
 * already passed at this point.
 */
async function assertManifestDigest(
  { entries, hash }: WorkPackagePage['manifest'],
  binding: OfflineBinding,
): Promise<void> {
  const { empresaId: portal, usuarioId: user, deviceId: device } = binding;
  // The key names belong to the digested content, as do the ids of the binding, which ties the
  // hash to this worker and phone.
  const digest = await digestCanonicalJson({ version: 1, portal, user, device, descriptors: entries });
  if (digest !== hash) throwCoded('WORK_PACKAGE_MANIFEST_INVALID');
}

/**
 * Returns the parsed items in the order of the page, or throws at the first that doesn't fit.
 * Nothing is returned for a page that is only partly valid.
 */
async function parseWorkPackageItems(
  page: WorkPackagePage,
  { entries }: WorkPackageManifest,
): Promise<WorkPackageItem[]> {
  const expected = new Map(entries.map((entry) => [entry.id, entry]));
  // Spares repeated digests: if 20 items use one form, its snapshot is digested for the first of
  // them only.
  const validSnapshots = new Set<string>();
  const items: WorkPackageItem[] = [];
  for (const sent of page.items) {
    const item = parse(workPackageItem, sent);
    // An item that can't be parsed has no entry either, so both cases end in the same error.
    const entry = item && expected.get(item.id);
    if (!entry || !isItemMatchingManifest(item, entry)) return throwCoded('WORK_PACKAGE_ENTRY_INVALID');
    // each entry is expected once, so that a second item with the same id is refused
    expected.delete(item.id);
    const { snapshot_ref: ref } = item;
    if (ref !== null && !validSnapshots.has(ref)) {
      // A snapshot is stored under its own digest. If it is absent, the condition stops before
      // digesting anything.
      const isSound = page.snapshots[ref] && (await digestCanonicalJson(page.snapshots[ref])) === ref;
      if (!isSound || !Array.isArray(page.structures[ref])) throwCoded('WORK_PACKAGE_SNAPSHOT_INVALID');
      validSnapshots.add(ref);
    }
    // Such an item takes its sections from `page.structures`; sections of its own would be a
    // second, possibly different source.
    if (ref !== null && item.structure.sections.length > 0) throwCoded('WORK_PACKAGE_SNAPSHOT_INVALID');
    // Concerns only executions that are to be filled offline; the others may come without a
    // preparation.
    if (item.operational.state === 'READY' && !hasMatchingPreparation(item)) {
      throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
    }
    items.push(item);
  }
  // in parallel: awaiting each digest takes longer than calculating it
  const haveValidHashes = await Promise.all(page.items.map(hasValidItemHash));
  // The digests were taken from the items as sent, while the parsed ones are returned. One
  // mismatch refuses the whole page.
  return haveValidHashes.every(Boolean) ? items : throwCoded('WORK_PACKAGE_ENTRY_INVALID');
}

/**
 * The id appears three times in an item, at the top, in its structure and in its routine, and all
 * must agree; otherwise one execution could carry the content of another.
 */
const isItemMatchingManifest = (
  { id, version, status, operational, structure, routine }: WorkPackageItem,
  entry: WorkPackageManifest['entries'][number],
) =>
  version === entry.version &&
  status === entry.status &&
  operational.state === entry.operational &&
  structure.execution.id === id &&
  structure.execution.status === status &&
  routine.id === id;

/**
 * Takes a plain record instead of a parsed item, so that fields unknown to the schema are digested
 * too.
 */
async function hasValidItemHash({ hash, ...digested }: Record<string, unknown>): Promise<boolean> {
  return isSha256Hex(hash) && (await digestCanonicalJson(digested)) === hash;
}

/**
 * Both comparisons are needed: executions with the same form share the snapshot digest, and only
 * `execution_id` tells their preparations apart.
 */
const hasMatchingPreparation = ({ id, snapshot_ref, operational: { preparation } }: WorkPackageItem) =>
  snapshot_ref !== null && preparation?.snapshot_digest === snapshot_ref && preparation.execution_id === id;
