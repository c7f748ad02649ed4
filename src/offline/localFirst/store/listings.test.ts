/*
 * Checks that a damaged record of one execution neither hides the others from the lists nor drops
 * its own from the counts. Each test opens a phone with three drafts, overwrites a record with an
 * object of the wrong shape, and reads the lists through the store. The first covers executions
 * outside the send queue, the second finished ones in it.
 */
import { expect, test } from 'vitest';
import { bindingOf, buildDelivery, identity, openPhone, sampleQuestions, shortForm, uuid } from '../testWork';
import { planExecutionPreparation } from './preparing/preparationPlan';

const ids = [uuid(101), uuid(102), uuid(103)] as const;

/** A phone with three executions that have one answer each. */
async function openDay() {
  const phone = await openPhone();
  for (const id of ids) {
    const input = { ...identity, ...(await bindingOf(id, shortForm)) };
    await phone.store.prepare(
      id,
      await planExecutionPreparation(input, await buildDelivery({ id, snapshot: shortForm })),
    );
    const answer = { pergunta_id: sampleQuestions.text.id, valor_texto: 'ok' };
    await phone.store.save(id, answer, { trackActive: true });
  }
  const damage = (id: string, key: 'head' | 'draft') =>
    phone.records(id, (tx) => tx.put(tx.keys[key], { kind: 'something else' }));
  return { store: phone.store, damage };
}

const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id);

test.each([
  ['head', [ids[0], ids[2]]],
  // an execution with a damaged draft is no conflict, as it can still be opened from the worker's list
  ['draft', [ids[0]]],
] as const)(
  'still lists a cancelled execution if the phone’s %s record of another execution is damaged',
  async (key, listed) => {
    const { store, damage } = await openDay();
    const [lost, drafted, damaged] = ids;
    await store.markPackageConflict(lost, 'LOCALFIRST_EXECUTION_CANCELLED');
    await damage(damaged, key);
    expect(idsOf(await store.listRetainedConflicts(lost))).toEqual(listed);
    const { views } = await store.auxiliaryGridState(lost, ids);
    // Not an exact match, as a damaged head leaves no view, while a damaged draft still has one
    // from its head.
    expect(Object.keys(views)).toEqual(expect.arrayContaining([lost, drafted]));
    expect(await store.countPendingWork(lost)).toBe(3);
    // an update of the app waits only for the draft that can be sent
    expect(await store.countRefusedExecutions(lost)).toBe(2);
  },
);

test('an execution with damaged records keeps its place in the send queue, and others are still listed', async () => {
  const { store, damage } = await openDay();
  const [first, second, third] = ids;
  // One after another, as the order of finishing becomes the order of the queue that is expected
  // below.
  for (const id of ids) await store.finalize(id);
  await damage(second, 'head');
  expect(idsOf(await store.pendingFinished(first))).toEqual(ids);
  expect(idsOf(await store.finished(first))).toEqual([first, third]);
  expect(await store.countPendingWork(first)).toBe(3);
  await damage(first, 'head');
  // The count skips places 0 and 1 as damaged and stops at the third execution, which is readable
  // and not blocked, so its place, 2, is the result.
  expect(await store.countRefusedExecutions(first)).toBe(2);
});
