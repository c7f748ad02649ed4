/*
 * Runs the evidence store on an in-memory IndexedDB and confronts it with full disks, private
 * windows, pages being left and deleted databases. Tabs opened within one test share the database
 * but no module state, so whatever a second tab reads must have been written. Failures are
 * produced by replacing methods of the IndexedDB prototypes, beneath the store's own code.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../client/testBrowser';
import { type EvidenceQueueItem, evidenceStoreKey } from './evidenceRecords';

/** Another tab with the same database, or the page after a restart. */
async function openTab() {
  // Fresh modules start with empty `unstoredChanges` and no `sending`. The page-hide handler has
  // to come from the same load as the store, or it would act on another copy of the database
  // module.
  vi.resetModules();
  (await import('./evidenceDatabase')).abortTransactionsOnPageHide();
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
    attempts: 0,
    created: 1,
  };
}

const bytes = (text: string) => new Blob([text]);

beforeEach(() => {
  // Some tests leave their spies on the shared prototypes, where they would break the next test.
  vi.restoreAllMocks();
  stubBrowser();
  globalThis.indexedDB = new IDBFactory();
});

test('keeps a photo after a reload, and deletes all its data when it is removed', async () => {
  const item = photo('1');
  const first = await openTab();
  await first.enqueue(item, bytes('photo'));
  await first.putPreview(item.key, bytes('small'));
  await first.update(item.key, { attempts: 1 });

  const next = await openTab();
  // Compared loosely, as the stored row also has the members of `FIELDS_OF_FORMER_VERSIONS`.
  expect(await next.list()).toMatchObject([{ ...item, attempts: 1 }]);
  expect(await (await next.original(item.key))?.text()).toBe('photo');

  await next.remove(item.key);
  // late updates by another tab must not restore the removed photo
  await first.update(item.key, { attempts: 2 });
  await first.putPreview(item.key, bytes('small'));
  const left = [first.get(item.key), first.original(item.key), first.preview(item.key)];
  expect(await Promise.all(left)).toEqual([undefined, undefined, undefined]);
});

test('refuses to queue the same photo twice, and keeps the first file', async () => {
  const store = await openTab();
  await store.enqueue(photo('1'), bytes('photo'));
  await expect(store.enqueue(photo('1'), bytes('other'))).rejects.toMatchObject({ name: 'ConstraintError' });
  expect(await (await store.original(photo('1').key))?.text()).toBe('photo');
});

test.each([
  ['aborts the transaction', (transaction: IDBTransaction) => transaction.abort()],
  [
    'refuses the file',
    () => {
      throw new DOMException('Failed to write blobs (IOError)', 'DataError');
    },
  ],
])('if the disk is full and the browser %s, stores no part of a photo', async (_, fail) => {
  const store = await openTab();
  const { add } = IDBObjectStore.prototype;
  // The queue row is added first and only the file's store fails, so an empty list proves that the
  // row was rolled back. A second attempt with plain bytes fails in the same way.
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

test('stores a photo as plain bytes if the browser’s private window can’t store files', async () => {
  const store = await openTab();
  const { add } = IDBObjectStore.prototype;
  vi.spyOn(IDBObjectStore.prototype, 'add').mockImplementation(function (this: IDBObjectStore, value) {
    // Only values with a `blob` are refused, so the second attempt, with `bytes`, succeeds. The
    // first attempt must leave no queue row behind, or adding the same key again would fail.
    if (value.blob) throw new DOMException('Error preparing Blob/File data', 'UnknownError');
    return add.call(this, value);
  });
  const { key } = photo('1');
  await store.enqueue(photo('1'), bytes('photo'));
  const original = await store.original(key);
  // The test's blob has no type; 'image/jpeg' comes from the `mime` stored beside the bytes.
  expect([await original?.text(), original?.type]).toEqual(['photo', 'image/jpeg']);
});

test('keeps changes to a photo in memory while the disk is full, and stores them later', async () => {
  const store = await openTab();
  const { key } = photo('1');
  await store.enqueue(photo('1'), bytes('photo'));
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // Resolves although nothing could be written: the change waits in `unstoredChanges`, which `get`
  // lays over the stored row.
  await store.update(key, { execution: '8' });
  expect(await store.get(key)).toMatchObject({ execution: '8' });
  full.mockRestore();
  // Writes `{ execution: '8', attempts: 1 }`, as `update` merges the earlier unstored change. The
  // new tab has no such memory, so it proves that both values are in the database.
  await store.update(key, { attempts: 1 });
  expect(await (await openTab()).get(key)).toMatchObject({ execution: '8', attempts: 1 });
});

test('aborts database reads when the user leaves the page, and allows them after the return', async () => {
  const store = await openTab();
  await store.enqueue(photo('1'), bytes('photo'));
  const { transaction } = IDBDatabase.prototype;
  const begun = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    ...parts
  ) {
    // The event fires just after the transaction has begun, so there is an open one to abort.
    queueMicrotask(() => window.dispatchEvent(new Event('pagehide')));
    return transaction.apply(this, parts);
  });
  await expect(store.list()).rejects.toMatchObject({ name: 'AbortError' });
  await expect(store.list()).rejects.toMatchObject({ name: 'AbortError' });
  // The second `list` was refused without starting a transaction, as the page was still hidden.
  expect(begun).toHaveBeenCalledOnce();
  begun.mockRestore();
  window.dispatchEvent(new Event('pageshow'));
  expect(await store.list()).toHaveLength(1);
});

test('stores no part of a photo if its file can’t be stored', async () => {
  const store = await openTab();
  // A function can't be cloned into the database. The original error must reach the caller: a
  // retry with bytes would call `arrayBuffer`, which a function doesn't have, and hide it.
  const broken = (() => {}) as unknown as Blob;
  await expect(store.enqueue(photo('1'), broken)).rejects.toMatchObject({ name: 'DataCloneError' });
  expect(await store.list()).toEqual([]);
});

test('lets another tab delete the database, and then creates a new one', async () => {
  const store = await openTab();
  await store.enqueue(photo('1'), bytes('photo'));
  await new Promise((resolve, reject) => {
    const deletion = indexedDB.deleteDatabase('tovalin-evidence-v1');
    deletion.onsuccess = resolve;
    // A deletion is blocked while a connection stays open, so this rejects if the store doesn't
    // close its own.
    deletion.onblocked = reject;
  });
  await store.enqueue(photo('2'), bytes('photo'));
  expect(await store.list()).toHaveLength(1);
});

test('opens the database again if the first attempt has failed', async () => {
  const store = await openTab();
  // Fails only once. If the store kept the failed opening, the second `list` would fail with it.
  vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new DOMException('disk error', 'UnknownError');
  });
  await expect(store.list()).rejects.toThrow('disk error');
  expect(await store.list()).toEqual([]);
});
