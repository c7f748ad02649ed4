/*
 * Checks on a test phone how indexPage decides that the list is complete, and how known gets the
 * server to send an execution again. Each test first stores the executions with their items,
 * because indexPage drops items that it can't read back. It then changes what the phone holds,
 * through the store or directly in the execution's records, and looks at the result.
 */
import { expect, test } from 'vitest';
import type { HeadRecord } from '../localFirst/records/head';
import { loadFinishedIndex } from '../localFirst/records/scopeIndexes';
import { planExecutionPreparation } from '../localFirst/store/preparing/preparationPlan';
import { bindingOf, buildDelivery, identity, openPhone, shortForm, uuid } from '../localFirst/testWork';
import type { ValidatedPage } from './pageValidation';
import type { WorkItem } from './workPackageRecords';
import { WorkPackageStore } from './workPackageStore';

const version = 'f'.repeat(64);

/** Stores the items of a page on a phone, as the download does before it indexes them. */
async function openPhoneWithItems(...ids: string[]) {
  const phone = await openPhone();
  const items: WorkItem[] = [];
  for (const id of ids) {
    const delivered = await buildDelivery({ id, snapshot: shortForm });
    const binding = { ...identity, ...(await bindingOf(id, shortForm)) };
    await phone.store.prepare(id, await planExecutionPreparation(binding, delivered));
    items.push(delivered.workItem as WorkItem);
  }
  return { ...phone, items, packages: new WorkPackageStore(() => phone.vaultSession) };
}

test.each([
  ['an execution that it brings', (items: WorkItem[]) => items],
  ['an execution that the phone already had', () => []],
])('the list is complete if the worker finishes %s during the download', async (_, sentIn) => {
  const [finished, open] = [uuid(100), uuid(101)];
  const { items, packages } = await openPhoneWithItems(finished, open);
  const index = (sent: WorkItem[], listed = version) => {
    // The page lists both executions every time; only the version listed for the open one can
    // differ from the phone's.
    const entries = items.map(({ id }) => ({ id, version: id === open ? listed : version }));
    const page = { manifest: { hash: '0'.repeat(64), entries, removed: [] }, next: null };
    return packages.indexPage(identity, page as unknown as ValidatedPage, sent);
  };
  // For an execution that the phone already had, an earlier page must have put it in the index
  // before it is finished.
  if (sentIn(items).length === 0) await index(items);
  // Takes away the index row and the stored item, so the next indexPage can't list the execution
  // again, even if it is among the items passed in.
  await packages.removeDiscardedExecution(identity, finished);
  await index(sentIn(items));
  expect(await packages.read(identity)).toMatchObject({ items: [{ id: open }], complete: true });
  // The phone still holds the open execution in version f…, but the page now lists e…, so the list
  // is out of date.
  expect(await index([], 'e'.repeat(64))).toMatchObject({ complete: false });
});

test('downloads an execution again if the server has accepted its answers, but has not finished it', async () => {
  const [untouched, begun, taken] = [uuid(100), uuid(101), uuid(102)];
  const { records, items, packages } = await openPhoneWithItems(untouched, begun, taken);
  const manifest = { hash: '0'.repeat(64), entries: [], removed: [] };
  await packages.indexPage(identity, { manifest, next: null } as unknown as ValidatedPage, items);
  for (const [id, changes] of [
    [begun, { started: true }],
    [
      taken,
      {
        version: 2,
        processing_policy: 'DB_FIRST_1',
        state: 'PROCESSADA_SERVIDOR',
        processing_status: 'EM_ANDAMENTO',
      },
    ],
  ] as const) {
    // The head alone isn't enough: known reads it only for executions in the active or finished
    // index, and otherwise goes by the row's conflict.
    await records(id, async (tx) => {
      tx.put(tx.keys.head, { ...(await tx.readExecutionHead()), ...changes } as HeadRecord);
      await tx.addExecutionToActiveIndex();
    });
  }
  await records(taken, async (tx) => {
    const finished = loadFinishedIndex(null, tx.binding);
    tx.put(tx.keys.finished, { ...finished, next: 2, rows: [{ id: taken, sequence: 1 }] });
  });

  const known = new Map((await packages.known(identity)).map((row) => [row.id, row.version]));
  expect([known.get(untouched), known.get(begun)]).toEqual([version, version]);
  // The first digit changes from f to 0, so the version no longer matches the one that the phone
  // stored.
  expect(known.get(taken)).not.toBe(version);
});
