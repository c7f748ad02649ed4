/**
 * Stores photos, files and signatures for the upload queue, which may send them later, from another tab or after a
 * restart. Nothing is deleted before the server has confirmed it, or the user who took it has removed it.
 */
import {
  readEvidenceStores,
  StorageFailure,
  type StoredFile,
  type Stores,
  writeEvidenceStores,
} from './evidenceDatabase';
import type { EvidenceQueueItem } from './evidenceRecords';
import { buildRemovalRecordIfSent, type EvidenceRemoval } from './removalRecords';

type EvidenceChanges = Partial<Omit<EvidenceQueueItem, 'key'>>;

/**
 * Changes that could not be stored on a full disk, by key. They apply until the page is closed. The evidence is
 * uploaded all the same, which frees space; after a reload, the upload first checks what the server has.
 */
const unstoredChanges = new Map<string, EvidenceChanges>();

/** Key of the evidence that this page is uploading. */
let sending: string | undefined;

const withUnstoredChanges = <Row extends EvidenceQueueItem | EvidenceRemoval>(row: Row): Row => ({
  ...row,
  ...unstoredChanges.get(row.key),
  ...(row.key === sending && { isSending: true }),
});

const isEvidenceRemoval = (row: EvidenceQueueItem | EvidenceRemoval): row is EvidenceRemoval =>
  'evidence' in row;
const isEvidenceItem = (row: EvidenceQueueItem | EvidenceRemoval): row is EvidenceQueueItem =>
  !isEvidenceRemoval(row);

/** Members that former app versions require, as a phone may be downgraded to one. */
const FIELDS_OF_FORMER_VERSIONS = { state: 'AGUARDANDO', nextAttempt: 0 };

export const EvidenceStore = {
  /** Returns evidence and removals of all servers, Portals and users on this device. */
  async listItemsAndRemovals(): Promise<{ items: EvidenceQueueItem[]; removals: EvidenceRemoval[] }> {
    const stored = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').getAll());
    const rows = stored.map(withUnstoredChanges);
    return { items: rows.filter(isEvidenceItem), removals: rows.filter(isEvidenceRemoval) };
  },

  async list(): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.listItemsAndRemovals()).items;
  },

  async get(key: string): Promise<EvidenceQueueItem | undefined> {
    const row = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').get(key));
    return row && isEvidenceItem(row) ? withUnstoredChanges(row) : undefined;
  },

  async original(key: string): Promise<Blob | undefined> {
    const file = await readEvidenceStores((stores) => stores.objectStore('evidenceOriginals').get(key));
    return file && toBlob(file, file.mime);
  },

  async preview(key: string): Promise<Blob | undefined> {
    const preview = await readEvidenceStores((stores) => stores.objectStore('evidencePreviews').get(key));
    return preview && toBlob(preview, '');
  },

  /** Fails if the key is already queued. `replaced` are the keys of evidence that the new item replaces. */
  enqueue(item: EvidenceQueueItem, file: Blob, replaced: readonly string[] = []): Promise<void> {
    const { key, name, mime, created } = item;
    return storeAsBlobOrBytes(file, (stored) =>
      writeEvidenceStores(async (stores) => {
        for (const old of replaced) await replaceEvidenceWithRemoval(stores, old, created);
        await stores.objectStore('evidenceQueue').add({ ...FIELDS_OF_FORMER_VERSIONS, ...item });
        await stores.objectStore('evidenceOriginals').add({ key, name, mime, ...stored });
      }),
    );
  },

  setUploadingEvidence(key: string | undefined): void {
    sending = key;
  },

  /** Never fails. Does nothing if the evidence was removed meanwhile. */
  async update(key: string, changes: EvidenceChanges): Promise<void> {
    const all = { ...unstoredChanges.get(key), ...changes };
    unstoredChanges.set(key, all);
    try {
      await writeEvidenceStores(async (stores) => {
        const queue = stores.objectStore('evidenceQueue');
        const item = await queue.get(key);
        if (item) await queue.put({ ...item, ...all, key });
      });
    } catch {
      // the changes are stored with the next update
      return;
    }
    if (unstoredChanges.get(key) === all) unstoredChanges.delete(key);
  },

  /** Does nothing if the evidence was removed meanwhile. */
  putPreview(key: string, preview: Blob): Promise<void> {
    return storeAsBlobOrBytes(preview, (stored) =>
      writeEvidenceStores(async (stores) => {
        if (await stores.objectStore('evidenceQueue').getKey(key)) {
          await stores.objectStore('evidencePreviews').put({ key, ...stored });
        }
      }),
    );
  },

  /** Called when the server has the evidence, or never needs it. */
  async remove(key: string): Promise<void> {
    await writeEvidenceStores((stores) => deleteEvidenceRows(stores, key));
    unstoredChanges.delete(key);
  },

  /**
   * Removes evidence that its user no longer wants. If the server may have it, a removal stays in the queue. Returns
   * false if the evidence was no longer queued.
   */
  async discardEvidence(key: string, now: number): Promise<boolean> {
    let isQueued = false;
    await writeEvidenceStores(async (stores) => {
      isQueued = await replaceEvidenceWithRemoval(stores, key, now);
    });
    unstoredChanges.delete(key);
    return isQueued;
  },

  async addRemoval(removal: EvidenceRemoval): Promise<void> {
    await writeEvidenceStores(async (stores) => {
      const queue = stores.objectStore('evidenceQueue');
      if (!(await queue.getKey(removal.key))) await queue.add(removal);
    });
  },
};

async function deleteEvidenceRows(stores: Stores<'readwrite'>, key: string): Promise<void> {
  for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(key);
}

async function replaceEvidenceWithRemoval(
  stores: Stores<'readwrite'>,
  key: string,
  now: number,
): Promise<boolean> {
  const queue = stores.objectStore('evidenceQueue');
  const item = await queue.get(key);
  if (!item || !isEvidenceItem(item)) return false;
  await deleteEvidenceRows(stores, key);
  const removal = buildRemovalRecordIfSent(withUnstoredChanges(item), now);
  if (removal) await queue.put(removal);
  return true;
}

async function storeAsBlobOrBytes(file: Blob, store: (file: StoredFile) => Promise<void>): Promise<void> {
  try {
    await store({ blob: file });
  } catch (failure) {
    if (!(failure instanceof StorageFailure)) throw failure;
    await store({ bytes: await file.arrayBuffer() });
  }
}

const toBlob = (file: StoredFile, type: string) =>
  'blob' in file ? file.blob : new Blob([file.bytes], { type });
