/**
 * Photos, files and signatures of executions whose answers go to the server one by one, until the server has
 * confirmed them. Screens put them here and go on; the upload queue sends them later, perhaps from another tab or
 * after a restart. So nothing may leave this store before the server has it, or before the person who took it has
 * given it up.
 */
import {
  readEvidenceStores,
  StorageFailure,
  type StoredFile,
  type Stores,
  writeEvidenceStores,
} from './evidenceDatabase';
import type { EvidenceQueueItem } from './evidenceRecords';
import { type EvidenceRemoval, removalOf } from './removalRecords';

type EvidenceChanges = Partial<Omit<EvidenceQueueItem, 'key'>>;

/**
 * Changes that didn't fit on a full disk, by key. They count as long as the page lives, and the evidence is sent all the
 * same, which frees room; a new page asks the server once more.
 */
const unstored = new Map<string, EvidenceChanges>();

/** The key of what this page is sending. */
let sending: string | undefined;

const asItIs = <Row extends EvidenceQueueItem | EvidenceRemoval>(row: Row): Row => ({
  ...row,
  ...unstored.get(row.key),
  ...(row.key === sending && { isSending: true }),
});

const isRemoval = (row: EvidenceQueueItem | EvidenceRemoval): row is EvidenceRemoval => 'evidence' in row;
const isItem = (row: EvidenceQueueItem | EvidenceRemoval): row is EvidenceQueueItem => !isRemoval(row);

/** What former versions want to find in a record: a phone may step back to one. */
const FOR_FORMER_VERSIONS = { state: 'AGUARDANDO', nextAttempt: 0 };

export const EvidenceStore = {
  /** Of all servers, Portals and people on this device: what they have taken, and what they have removed since. */
  async listAll(): Promise<{ items: EvidenceQueueItem[]; removals: EvidenceRemoval[] }> {
    const stored = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').getAll());
    const rows = stored.map(asItIs);
    return { items: rows.filter(isItem), removals: rows.filter(isRemoval) };
  },

  async list(): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.listAll()).items;
  },

  async get(key: string): Promise<EvidenceQueueItem | undefined> {
    const row = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').get(key));
    return row && isItem(row) ? asItIs(row) : undefined;
  },

  async original(key: string): Promise<Blob | undefined> {
    const file = await readEvidenceStores((stores) => stores.objectStore('evidenceOriginals').get(key));
    return file && blobOf(file, file.mime);
  },

  async preview(key: string): Promise<Blob | undefined> {
    const preview = await readEvidenceStores((stores) => stores.objectStore('evidencePreviews').get(key));
    return preview && blobOf(preview, '');
  },

  /** Fails for a key that is queued already. `replaced` are the keys of what the new item takes the place of. */
  enqueue(item: EvidenceQueueItem, file: Blob, replaced: readonly string[] = []): Promise<void> {
    const { key, name, mime, created } = item;
    return storeFile(file, (stored) =>
      writeEvidenceStores(async (stores) => {
        for (const old of replaced) await takeOut(stores, old, created);
        await stores.objectStore('evidenceQueue').add({ ...FOR_FORMER_VERSIONS, ...item });
        await stores.objectStore('evidenceOriginals').add({ key, name, mime, ...stored });
      }),
    );
  },

  markSending(key: string | undefined): void {
    sending = key;
  },

  /** Never fails, and changes nothing when the evidence was removed meanwhile. */
  async update(key: string, changes: EvidenceChanges): Promise<void> {
    const all = { ...unstored.get(key), ...changes };
    unstored.set(key, all);
    try {
      await writeEvidenceStores(async (stores) => {
        const queue = stores.objectStore('evidenceQueue');
        const item = await queue.get(key);
        if (item) await queue.put({ ...item, ...all, key });
      });
    } catch {
      // it is written with the next change
      return;
    }
    if (unstored.get(key) === all) unstored.delete(key);
  },

  /** Stores nothing when the evidence was removed meanwhile. */
  putPreview(key: string, preview: Blob): Promise<void> {
    return storeFile(preview, (stored) =>
      writeEvidenceStores(async (stores) => {
        if (await stores.objectStore('evidenceQueue').getKey(key)) {
          await stores.objectStore('evidencePreviews').put({ key, ...stored });
        }
      }),
    );
  },

  /** The server has it, or nobody will ever want it there. */
  async remove(key: string): Promise<void> {
    await writeEvidenceStores((stores) => deleteRows(stores, key));
    unstored.delete(key);
  },

  /** For its owner; what the server may have of it stays as a removal. Returns false for what is queued no longer. */
  async giveUp(key: string, now: number): Promise<boolean> {
    let isQueued = false;
    await writeEvidenceStores(async (stores) => {
      isQueued = await takeOut(stores, key, now);
    });
    unstored.delete(key);
    return isQueued;
  },

  async addRemoval(removal: EvidenceRemoval): Promise<void> {
    await writeEvidenceStores(async (stores) => {
      const queue = stores.objectStore('evidenceQueue');
      if (!(await queue.getKey(removal.key))) await queue.add(removal);
    });
  },
};

async function deleteRows(stores: Stores<'readwrite'>, key: string): Promise<void> {
  for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(key);
}

async function takeOut(stores: Stores<'readwrite'>, key: string, now: number): Promise<boolean> {
  const queue = stores.objectStore('evidenceQueue');
  const item = await queue.get(key);
  if (!item || !isItem(item)) return false;
  await deleteRows(stores, key);
  const removal = removalOf(asItIs(item), now);
  if (removal) await queue.put(removal);
  return true;
}

async function storeFile(file: Blob, store: (file: StoredFile) => Promise<void>): Promise<void> {
  try {
    await store({ blob: file });
  } catch (failure) {
    if (!(failure instanceof StorageFailure)) throw failure;
    await store({ bytes: await file.arrayBuffer() });
  }
}

const blobOf = (file: StoredFile, type: string) =>
  'blob' in file ? file.blob : new Blob([file.bytes], { type });
