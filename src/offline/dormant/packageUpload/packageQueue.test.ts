/*
 * Runs the queue against a test phone with two finished executions and a fake server, whose
 * response to the next package is set through `fate`. The fake records each attempt in `sent` and
 * builds receipts from the package it gets, so the checks of the real confirmation code apply to
 * them. The tests compare three things: the totals of a run, the executions that reached the
 * server, and the state and error stored in the head of each. `beforeEach` renews all shared
 * variables, so no test depends on another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { CodedError } from '../../../text/data/codedErrors';
import { buildDisplayedExecution } from '../../localFirst/runner/displayedExecution';
import { planExecutionPreparation } from '../../localFirst/store/preparing/preparationPlan';
import {
  bindingOf,
  buildDelivery,
  identity,
  sampleQuestions,
  shortForm,
  uuid,
} from '../../localFirst/testWork';
import { fillAndFinish, openTestPhone, refusal } from '../testPhone';
import { PackageQueue } from './packageQueue';
import { recoverOwnReceipt } from './receiptRecovery';

vi.mock('../../../boot/buildSettings', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  DB_FIRST_ENABLED: false,
}));

const [first, second] = [uuid(100), uuid(101)];

let testPhone: Awaited<ReturnType<typeof openTestPhone>>;
let queue: PackageQueue;
let sent: string[];
/** How the server responds to the next package. */
let fate: 'taken' | 'response lost' | 'other receipt' | Error;

beforeEach(async () => {
  testPhone = await openTestPhone();
  sent = [];
  fate = 'taken';
  queue = new PackageQueue(testPhone.work, { sendPackage });
  // Both executions are prepared, filled and finished in this order, which is the order in which
  // the queue is expected to send them.
  for (const id of [first, second]) {
    const binding = { ...identity, ...(await bindingOf(id, shortForm)) };
    await testPhone.store.prepare(
      id,
      await planExecutionPreparation(binding, await buildDelivery({ id, snapshot: shortForm })),
    );
    await fillAndFinish(testPhone, id, [{ pergunta_id: sampleQuestions.text.id, valor_texto: 'Fechado' }]);
  }
});

async function sendPackage(executionId: string, body: object) {
  const happens = fate;
  // Applies the chosen fate to one package only. If the queue went on after a failure, the second
  // package would be accepted and appear in `sent`, and the test would notice.
  fate = 'taken';
  // Recorded before any failure is thrown, so `sent` lists attempts and not successes.
  sent.push(executionId);
  if (happens instanceof Error) throw happens;
  if (happens === 'response lost') throw new CodedError('NETWORK_UNAVAILABLE');
  const receipt = await receiptFor(body as LocalPackage);
  return {
    status: 200,
    data: { data: happens === 'other receipt' ? { ...receipt, package_id: uuid(7) } : receipt },
  };
}

/**
 * The hash covers the whole package, so a receipt fits only the package for which it was built.
 * Each answer gets the same response id, which is enough here because each execution is filled
 * with one answer.
 */
const receiptFor = async (packet: LocalPackage) => ({
  kind: 'tovalin.localfirst.receipt',
  version: 1,
  state: 'CONFIRMED',
  package_id: packet.package_id,
  execution_id: packet.binding.executionId,
  snapshot_digest: packet.binding.snapshotDigest,
  request_hash: await digestCanonicalJson(packet),
  execution_status: 'FINALIZADA',
  answers: packet.answers.map(({ pergunta_id }) => ({ question_id: pergunta_id, response_id: uuid(500) })),
});

const stateOf = async (id: string) => {
  const { state, error } = await testPhone.records(id, (tx) => tx.readExecutionHead());
  return [state, error];
};

test('sends finished executions in order, and removes each from the queue after the server’s receipt', async () => {
  expect(await queue.sync(identity)).toMatchObject({ total: 2, confirmed: 2, suspended: false });
  expect(sent).toEqual([first, second]);
  expect(await stateOf(first)).toEqual(['CONFIRMADA_SERVIDOR', null]);
  // Confirming an execution removes its id from the queue, so a second run finds nothing to count.
  expect(await queue.sync(identity)).toMatchObject({ total: 0 });
});

test('shows an execution as finished, with the server’s answer ids, after it was confirmed', async () => {
  await queue.sync(identity);
  const records = await testPhone.store.read(first);
  const { structure, localView } = buildDisplayedExecution(records ?? expect.fail());
  expect(structure.execution).toMatchObject({ status: 'FINALIZADA', respostas: [{ id: uuid(500) }] });
  expect(localView).toMatchObject({
    progress: { confirmedStart: true, localFirstServerStatus: 'FINALIZADA' },
    pendingAnswers: [],
  });
});

// Each row holds the case name, the fate of the first package, the reason reported by the run, and
// the state and error stored in the head. The last two differ for a refusal: the head keeps the
// server's own code, while the run reports that a reconciliation is required.
test.each<[string, typeof fate, string, [string, string]]>([
  [
    'its response was lost',
    'response lost',
    'NETWORK_UNAVAILABLE',
    ['ERRO_RECUPERAVEL', 'NETWORK_UNAVAILABLE'],
  ],
  [
    'its receipt is for another one',
    'other receipt',
    'LOCALFIRST_RECEIPT_INVALID',
    ['ERRO_RECUPERAVEL', 'LOCALFIRST_RECEIPT_INVALID'],
  ],
  [
    'the server refuses it',
    refusal(409, 'LOCALFIRST_REVISION_CONFLICT'),
    'LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION',
    ['CONFLITO', 'LOCALFIRST_REVISION_CONFLICT'],
  ],
])('sends no further executions after one has failed: %s', async (_, happens, suspendedReason, state) => {
  fate = happens;
  // The total is 1 although two executions are queued, as the loop ends before it counts the
  // second.
  expect(await queue.sync(identity)).toMatchObject({ total: 1, confirmed: 0, suspendedReason });
  expect(sent).toEqual([first]);
  expect(await stateOf(first)).toEqual(state);
});

test('sends the other executions if the package of a finished one is damaged', async () => {
  await testPhone.records(first, (tx) => tx.put(tx.keys.packet, { kind: 'something else' }));
  // Both are counted here: the damaged one as pending, the other as confirmed. An error code for
  // damaged records doesn't suspend the run, unlike a lost response.
  expect(await queue.sync(identity)).toMatchObject({ total: 2, confirmed: 1, pending: 1, suspended: false });
  // The first is missing because reading its package fails before the transport is called.
  expect(sent).toEqual([second]);
  expect(await stateOf(first)).toEqual(['ERRO_RECUPERAVEL', 'LOCALFIRST_PACKAGE_INVALID']);
});

test('marks a refused execution as confirmed if the server had already accepted it before', async () => {
  fate = refusal(409, 'LOCALFIRST_REVISION_CONFLICT');
  await queue.sync(identity);
  const packet = (await testPhone.records(first, (tx) => tx.get(tx.keys.packet))) as LocalPackage;
  // The receipt is built from the stored package, so its hash and ids match. The recovery may end
  // the conflict because it confirms with `recovered` set.
  await recoverOwnReceipt(testPhone.work.getStoreAccess(identity), first, async () => ({
    kind: 'tovalin.localfirst.receipt-result',
    version: 1,
    receipt: await receiptFor(packet),
  }));
  expect(await stateOf(first)).toEqual(['CONFIRMADA_SERVIDOR', null]);
  // Only the second execution is left, as the recovery has also taken the first one out of the
  // queue.
  expect(await queue.sync(identity)).toMatchObject({ total: 1, confirmed: 1 });
});

test('sends no package of an execution that another build has begun to send with the current protocol', async () => {
  await testPhone.store.reserveDbFirst(first);
  await queue.sync(identity);
  // The empty list covers the second execution too, although only the first was reserved.
  expect(sent).toEqual([]);
});

test('a form that asks for photos can only be filled with a connection, as a package has no files', async () => {
  // Not awaited here, so that `rejects` below receives the promise. The default sample form is
  // used instead of `shortForm`, as that one can be prepared for packages.
  const planned = planExecutionPreparation(
    { ...identity, ...(await bindingOf(uuid(102))) },
    await buildDelivery({ id: uuid(102) }),
  );
  await expect(planned).rejects.toThrow('START2_FORM_UNSUPPORTED');
});
