/**
 * Photos, files and signatures of executions whose answers go to the server one by one, until the server has
 * confirmed them. Screens put them here and go on; the upload queue sends them later, perhaps from another tab or
 * after a restart. So nothing may leave this store before the server has it, or before the person who took it has
 * given it up.
 */
import { readEvidenceStores, StorageFailure, type StoredFile, writeEvidenceStores } from './evidenceDatabase';
import type { EvidenceQueueItem } from './evidenceRecords';

type EvidenceChanges = Partial<Omit<EvidenceQueueItem, 'key'>>;

/**
 * Changes for which a full disk has no room, by key: the evidence is sent all the same, which makes some. They count
 * as long as the page lives; after that, the server is asked once more.
 */
const unstored = new Map<string, EvidenceChanges>();

/** The key of what this page is sending. */
let sending: string | undefined;

const asItIs = (item: EvidenceQueueItem): EvidenceQueueItem => ({
  ...item,
  ...unstored.get(item.key),
  ...(item.key === sending && { isSending: true }),
});

/** What former versions want to find in a record: a phone may step back to one. */
const FOR_FORMER_VERSIONS = { state: 'AGUARDANDO', nextAttempt: 0 };

export const EvidenceStore = {
  /** Those of all servers, Portals and people on this device. */
  async list(): Promise<EvidenceQueueItem[]> {
    const items = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').getAll());
    return items.map(asItIs);
  },

  async get(key: string): Promise<EvidenceQueueItem | undefined> {
    const item = await readEvidenceStores((stores) => stores.objectStore('evidenceQueue').get(key));
    return item && asItIs(item);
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
    const { key, name, mime } = item;
    return storeFile(file, (stored) =>
      writeEvidenceStores(async (stores) => {
        for (const old of replaced) {
          for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(old);
        }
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

  async remove(key: string): Promise<void> {
    await writeEvidenceStores(async (stores) => {
      for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(key);
    });
    unstored.delete(key);
  },
};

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
