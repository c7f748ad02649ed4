/**
 * Photos, files and signatures of executions whose answers go to the server one by one, until the server has
 * confirmed them. Screens put them here and go on; the upload queue sends them later, perhaps from another tab or
 * after a restart. So nothing may leave this store before the server has it, or before the person who took it has
 * given it up.
 */
import { openEvidenceDatabase, writeEvidenceStores } from './evidenceDatabase';
import type { EvidenceQueueItem } from './evidenceRecords';

export const EvidenceStore = {
  /** Those of all servers, Portals and people on this device. */
  async list(): Promise<EvidenceQueueItem[]> {
    return (await openEvidenceDatabase()).getAll('evidenceQueue');
  },

  async get(key: string): Promise<EvidenceQueueItem | undefined> {
    return (await openEvidenceDatabase()).get('evidenceQueue', key);
  },

  async original(key: string) {
    return (await openEvidenceDatabase()).get('evidenceOriginals', key);
  },

  async preview(key: string): Promise<Blob | undefined> {
    return (await (await openEvidenceDatabase()).get('evidencePreviews', key))?.blob;
  },

  /** Fails for a key that is queued already. `replaced` are the keys of what the new item takes the place of. */
  enqueue(item: EvidenceQueueItem, file: Blob, replaced: readonly string[] = []): Promise<void> {
    return writeEvidenceStores(async (stores) => {
      const { key, name, mime } = item;
      for (const old of replaced) {
        for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(old);
      }
      await stores.objectStore('evidenceQueue').add(item);
      await stores.objectStore('evidenceOriginals').add({ key, blob: file, name, mime });
    });
  },

  /** Changes nothing when the evidence was removed meanwhile. */
  update(key: string, changes: Partial<Omit<EvidenceQueueItem, 'key'>>): Promise<void> {
    return writeEvidenceStores(async (stores) => {
      const queue = stores.objectStore('evidenceQueue');
      const item = await queue.get(key);
      if (item) await queue.put({ ...item, ...changes, key });
    });
  },

  /** Moves all rows for which `rename` knows another, with their files: either all of them or none. */
  move(rename: (item: EvidenceQueueItem) => EvidenceQueueItem | undefined): Promise<void> {
    return writeEvidenceStores(async (stores) => {
      for (const item of await stores.objectStore('evidenceQueue').getAll()) {
        const renamed = rename(item);
        if (!renamed) continue;
        const { key } = renamed;
        const original = await stores.objectStore('evidenceOriginals').get(item.key);
        const preview = await stores.objectStore('evidencePreviews').get(item.key);
        for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(item.key);
        await stores.objectStore('evidenceQueue').add(renamed);
        if (original) await stores.objectStore('evidenceOriginals').add({ ...original, key });
        if (preview) await stores.objectStore('evidencePreviews').add({ ...preview, key });
      }
    });
  },

  /** Stores nothing when the evidence was removed meanwhile. */
  putPreview(key: string, blob: Blob): Promise<void> {
    return writeEvidenceStores(async (stores) => {
      if (await stores.objectStore('evidenceQueue').getKey(key)) {
        await stores.objectStore('evidencePreviews').put({ key, blob });
      }
    });
  },

  remove(key: string): Promise<void> {
    return writeEvidenceStores(async (stores) => {
      for (const store of stores.objectStoreNames) await stores.objectStore(store).delete(key);
    });
  },
};
