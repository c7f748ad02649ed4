/**
 * Whether a page of the work package is whole, for this worker on this phone, and agrees with the pages before it.
 * Nothing of a page that isn't gets stored: the worker's day rests on it, far from any server that could be asked.
 */
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type {
  WorkPackageEntry,
  WorkPackageItem,
  WorkPackageManifest,
  WorkPackagePage,
} from '../../form/records/workPackageRecords';
import { canonicalJson, canonicalJsonBytes, digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex, sha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { isRecord } from '../../text/data/records';
import { MAX_INDEX_ROWS } from './workRecords';

const MAX_ITEMS = 20;
const MAX_CURSOR_LENGTH = 512;
/**
 * Counted in bytes of canonical JSON, not in characters. A page of exactly 750,000 bytes still
 * passes.
 */
const MAX_PAGE_BYTES = 750_000;

/** The first page's manifest lists everything; the others repeat only its head. */
export type FullManifest = WorkPackageManifest & { entries: WorkPackageEntry[]; removed: string[] };

export type CheckedPage = Omit<WorkPackagePage, 'manifest'> & { manifest: FullManifest };

/** Answers the page with the whole manifest, also where it came without. */
export async function validateWorkPackagePage(
  page: WorkPackagePage,
  place: OfflineBinding,
  first: FullManifest | null,
): Promise<CheckedPage> {
  // The declared type proves nothing about what was received, so both levels are checked before
  // any of their fields are read.
  if (!isRecord(page) || !isRecord(page.manifest)) throwCoded('WORK_PACKAGE_INVALID');
  // A list of entries, even an empty one, marks a first page; without one, the page continues an
  // earlier one.
  const isContinuation = !Array.isArray(page.manifest.entries);
  // told apart from a broken page: the worker's list has changed meanwhile, and the download begins anew
  if (first && page.manifest.hash !== first.hash) throwCoded('WORK_PACKAGE_CHANGED_RESTART');
  // Without a `first` to borrow from, both lists become empty here, and the check of the head
  // below refuses the page.
  const { entries = [], removed = [] } = (isContinuation ? first : page.manifest) ?? {};
  const manifest: FullManifest = { ...page.manifest, entries, removed };

  const { items, snapshots, structures, next, manifest: received, ...others } = page;
  // The hash covers the manifest as received: with borrowed entries, a later page would give
  // another digest. `page_hash` stays in `others`, as it can't cover itself, but counts towards
  // the size. For example, {"a":1} and {"b":2} have 7 bytes each and 13 when joined: 7 + 7 - 1.
  const content = canonicalJsonBytes({ manifest: received, items, snapshots, structures, next });
  // in one object, a comma stands for two braces
  const size = content.length + canonicalJsonBytes(others).length - 1;
  if (isContinuation && !(first && isSameHead(manifest, first))) throwCoded('WORK_PACKAGE_INVALID');
  if (size > MAX_PAGE_BYTES || !isPageShape(page, manifest, place)) throwCoded('WORK_PACKAGE_INVALID');
  // Later pages skip this, since their entries come from `first` and their manifest hash was found
  // equal to its hash.
  if (!isContinuation) {
    if (!areEntriesSound(manifest)) throwCoded('WORK_PACKAGE_MANIFEST_INVALID');
    await assertManifestDigest(manifest, place);
  }
  // Comes before the items are looked at, so that a page altered on its way fails as a page and
  // not as some entry.
  if ((await sha256Hex(content)) !== page.page_hash) throwCoded('WORK_PACKAGE_PAGE_INVALID');
  await assertItems(page, entries);
  return { ...page, manifest };
}

/**
 * A missing `notification_view` equals null. Canonical JSON compares the views by content, as two
 * pages never share an object.
 */
const isSameHead = (a: WorkPackageManifest, b: WorkPackageManifest) =>
  a.total === b.total &&
  a.changed_total === b.changed_total &&
  canonicalJson(a.notification_view ?? null) === canonicalJson(b.notification_view ?? null);

/**
 * The order matters: `context` must be a record and the lists must be arrays before their fields
 * and lengths are read. On later pages, `total` is compared with the number of borrowed entries.
 */
function isPageShape(page: WorkPackagePage, manifest: FullManifest, place: OfflineBinding): boolean {
  const { context, entries, removed } = manifest;
  return (
    manifest.contract === 'tovalin.mobile.work-package' &&
    manifest.version === 1 &&
    isRecord(context) &&
    context.server_id === place.serverId &&
    context.usuario_id === place.usuarioId &&
    context.empresa_id === place.empresaId &&
    context.device_id === place.deviceId &&
    Array.isArray(entries) &&
    Array.isArray(removed) &&
    manifest.total === entries.length &&
    entries.length <= MAX_INDEX_ROWS &&
    Array.isArray(page.items) &&
    page.items.length <= MAX_ITEMS &&
    isRecord(page.snapshots) &&
    isRecord(page.structures) &&
    (page.next === null || (typeof page.next === 'string' && page.next.length <= MAX_CURSOR_LENGTH)) &&
    isSha256Hex(page.page_hash) &&
    isSha256Hex(manifest.hash)
  );
}

function areEntriesSound({ entries, removed }: FullManifest): boolean {
  // An id listed twice, or both as entry and as removed, makes the set smaller than the lists:
  // entries A and B with B removed give 2 ids instead of 3. `entry?.id` is needed because entries
  // are proved to be records only below.
  const ids = new Set<unknown>([...entries.map((entry) => entry?.id), ...removed]);
  return (
    ids.size === entries.length + removed.length &&
    removed.every(isUuid) &&
    entries.every(
      (entry) =>
        isRecord(entry) &&
        isUuid(entry.id) &&
        isSha256Hex(entry.version) &&
        ['PENDENTE', 'EM_ANDAMENTO', 'CORRECAO_SOLICITADA'].includes(entry.status) &&
        ['READY', 'RECEIVED_ONLY'].includes(entry.operational),
    )
  );
}

async function assertManifestDigest({ entries, hash }: FullManifest, place: OfflineBinding): Promise<void> {
  const { empresaId: portal, usuarioId: user, deviceId: device } = place;
  // The digest includes the names of these keys, so they can't be renamed. As user, device and
  // portal go into it, the same entries give another hash for another phone.
  const digest = await digestCanonicalJson({ version: 1, portal, user, device, descriptors: entries });
  if (digest !== hash) throwCoded('WORK_PACKAGE_MANIFEST_INVALID');
}

async function assertItems(page: WorkPackagePage, entries: readonly WorkPackageEntry[]): Promise<void> {
  // Entries left over at the end are no error: a page needn't carry an item for each of them.
  const expected = new Map(entries.map((entry) => [entry.id, entry]));
  // Items that share a form share its `ref`, so its digest is worked out once per page, not once
  // per item.
  const soundSnapshots = new Set<string>();
  for (const item of page.items) {
    const entry = expected.get(item?.id);
    // an id that comes twice finds no entry the second time
    expected.delete(item?.id);
    if (!entry || !isItemOf(item, entry)) throwCoded('WORK_PACKAGE_ENTRY_INVALID');
    const { snapshot_ref: ref } = item;
    if (ref !== undefined && !soundSnapshots.has(ref)) {
      // The key under which a snapshot is sent has to be its own digest.
      const isSound = page.snapshots[ref] && (await digestCanonicalJson(page.snapshots[ref])) === ref;
      if (!isSound || !Array.isArray(page.structures[ref])) throwCoded('WORK_PACKAGE_SNAPSHOT_INVALID');
      soundSnapshots.add(ref);
    }
    // The sections of a shared form are in `page.structures`, so the item's own list must be there
    // and empty. A missing list is refused too, as undefined isn't 0.
    if (ref !== undefined && item.structure.sections?.length !== 0)
      throwCoded('WORK_PACKAGE_SNAPSHOT_INVALID');
    // Items that can only be read need no preparation.
    if (item.operational.state === 'READY' && !isPreparationOf(item)) {
      throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
    }
  }
  // all at once: waiting for one digest after the other takes longer than to work them out
  const areWhole = await Promise.all(page.items.map(isWhole));
  if (!areWhole.every(Boolean)) throwCoded('WORK_PACKAGE_ENTRY_INVALID');
}

/**
 * The optional steps turn missing parts into a mismatch instead of a TypeError.
 * `structure.execution.status` can do without, because the line before has already found an id
 * there.
 */
const isItemOf = (item: WorkPackageItem, entry: WorkPackageEntry) =>
  item.version === entry.version &&
  item.status === entry.status &&
  item.operational?.state === entry.operational &&
  item.structure?.execution?.id === item.id &&
  item.structure.execution.status === item.status &&
  item.routine?.id === item.id;

/**
 * Everything but `hash` itself is digested, so an added or missing field counts as a change as
 * well.
 */
async function isWhole({ hash, ...digested }: WorkPackageItem): Promise<boolean> {
  return isSha256Hex(hash) && (await digestCanonicalJson(digested)) === hash;
}

/**
 * The first condition also guards the last: with neither snapshot nor preparation, undefined would
 * equal undefined, and reading `execution_id` would throw a TypeError.
 */
const isPreparationOf = ({ id, snapshot_ref, operational: { preparation } }: WorkPackageItem) =>
  snapshot_ref !== undefined &&
  preparation?.snapshot_digest === snapshot_ref &&
  preparation.execution_id === id;
