import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { type EvidenceQueueItem, evidenceStoreKey } from './evidenceRecords';

/** One more tab over the same database, or the page after a restart. */
async function openTab() {
  vi.resetModules();
  return (await import('./evidenceStore')).EvidenceStore;
}

function photo(client_upload_id: string): EvidenceQueueItem {
  const place = { environment: 'server', tenant: 'portal', user: 'ana', execution: '7', question: 'facade' };
  const descriptor = { ...place, snapshot: '["v1","facade"]', client_upload_id };
  return {
    ...descriptor,
    key: evidenceStoreKey(descriptor),
    type: 'FOTO',
    name: 'fachada.jpg',
    mime: 'image/jpeg',
    size: 5,
    answer: { pergunta_id: 'facade' },
    state: 'AGUARDANDO',
    attempts: 0,
    nextAttempt: 0,
    created: 1,
  };
}

const bytes = (text: string) => new Blob([text]);

beforeEach(() => {
  vi.restoreAllMocks();
  globalThis.indexedDB = new IDBFactory();
});

test('a photo outlives the page that took it, and leaves nothing behind when it is removed', async () => {
  const item = photo('1');
  const first = await openTab();
  await first.enqueue(item, bytes('photo'));
  await first.putPreview(item.key, bytes('small'));
  await first.update(item.key, { state: 'ENVIANDO', attempts: 1 });

  const next = await openTab();
  expect(await next.list()).toEqual([{ ...item, state: 'ENVIANDO', attempts: 1 }]);
  const original = await next.original(item.key);
  expect([await original?.blob.text(), original?.name]).toEqual(['photo', 'fachada.jpg']);

  await next.remove(item.key);
  // the tab that was busy with it meanwhile must not bring it back
  await first.update(item.key, { state: 'RETRY' });
  await first.putPreview(item.key, bytes('small'));
  const left = [first.get(item.key), first.original(item.key), first.preview(item.key)];
  expect(await Promise.all(left)).toEqual([undefined, undefined, undefined]);
});

test('what is queued already is not replaced', async () => {
  const store = await openTab();
  await store.enqueue(photo('1'), bytes('photo'));
  await expect(store.enqueue(photo('1'), bytes('other'))).rejects.toMatchObject({ name: 'ConstraintError' });
  expect(await (await store.original(photo('1').key))?.blob.text()).toBe('photo');
});

test.each([
  ['ends the transaction', (transaction: IDBTransaction) => transaction.abort()],
  [
    'refuses the file',
    () => {
      throw new DOMException('Failed to write blobs (IOError)', 'DataError');
    },
  ],
])('when a full disk %s, neither row nor file is stored, and the person is told', async (_, fail) => {
  const store = await openTab();
  const { add } = IDBObjectStore.prototype;
  vi.spyOn(IDBObjectStore.prototype, 'add').mockImplementation(function (this: IDBObjectStore, value) {
    const request = add.call(this, value);
    if (this.name === 'evidenceOriginals') fail(this.transaction);
    return request;
  });
  await expect(store.enqueue(photo('1'), bytes('photo'))).rejects.toThrow(
    'Falha ao guardar evidência no dispositivo.',
  );
  expect(await store.list()).toEqual([]);
});

test('a row that cannot be stored takes back the other rows of its change', async () => {
  const store = await openTab();
  const broken = (() => {}) as unknown as Blob;
  await expect(store.enqueue(photo('1'), broken)).rejects.toMatchObject({ name: 'DataCloneError' });
  expect(await store.list()).toEqual([]);
});

test('a tab lets go of the database when another one deletes it, and starts afresh', async () => {
  const store = await openTab();
  await store.enqueue(photo('1'), bytes('photo'));
  await new Promise((resolve, reject) => {
    const deletion = indexedDB.deleteDatabase('tovalin-evidence-v1');
    deletion.onsuccess = resolve;
    deletion.onblocked = reject;
  });
  await store.enqueue(photo('2'), bytes('photo'));
  expect(await store.list()).toHaveLength(1);
});

test('an opening that failed is tried again', async () => {
  const store = await openTab();
  vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new DOMException('disk error', 'UnknownError');
  });
  await expect(store.list()).rejects.toThrow('disk error');
  expect(await store.list()).toEqual([]);
});
