/*
 * Checks how `findBatchFailures` completes a partial list of failures by asking the server
 * repeatedly, with a fake server in place of the real validation. The five targets `a` to `e` make
 * up the batch, and each case compares the ids found, in order.
 */
import { expect, it } from 'vitest';
import { type BatchResult, batchPreview, batchResult } from '../../../../form/records/planningRecords';
import { parse } from '../../../../text/data/schema';
import { targetWith } from '../../targetSelection/testTargets';
import { createEmptyBatch } from './batchPlan';
import type { BatchRequest } from './batchRequests';
import { findBatchFailures } from './findBatchFailures';

const targets = [...'abcde'].map((id) => targetWith({ id }));
const plan = { ...createEmptyBatch('2030-01-15').plan, targets };
const resultOf = (total_falhas: number, ...ids: string[]) =>
  parse(batchResult, { total_falhas, falhas: ids.map((alvo_id) => ({ alvo_id })) }) as BatchResult;

/** Server that names at most two refused targets in each response. */
const serverThatRefuses =
  (...refused: string[]) =>
  async ({ alvo_ids }: BatchRequest) => {
    // Only ids still in the request are refused, so leaving out known failures brings up the next
    // ones.
    const falhas = refused.filter((id) => alvo_ids.includes(id)).map((alvo_id) => ({ alvo_id }));
    // The total counts every refused target, though only two are named.
    const preview = parse(batchPreview, { total_falhas: falhas.length, falhas: falhas.slice(0, 2) });
    if (!preview) throw new Error('This is a preview.');
    return preview;
  };

// In the first case, `b` and `c` are named first, then `e` once those are left out, which reaches
// the total of 3. In the fourth, 4 refusals exceed the 2 missing failures, so none of them can be
// trusted.
it.each([
  [
    'all of them, even if each response names only two',
    resultOf(3),
    serverThatRefuses('b', 'c', 'e'),
    ['b', 'c', 'e'],
  ],
  ['also those that the result doesn’t name', resultOf(2, 'b'), serverThatRefuses('b', 'e'), ['b', 'e']],
  ['none if they were corrected since', resultOf(2), serverThatRefuses(), []],
  ['none if created targets are refused, too', resultOf(2), serverThatRefuses('a', 'b', 'c', 'd'), []],
  ['none without a response', resultOf(2), () => Promise.reject(new Error('Network Error')), []],
])('finds the targets for which a batch created no execution: %s', async (_, result, check, found) => {
  const failures = await findBatchFailures(plan, result, check);
  expect(failures.map(({ alvo_id }) => alvo_id)).toEqual(found);
});
