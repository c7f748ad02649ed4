/*
 * Checks which server receipts are accepted for an offline start, and that stored records are tied
 * to one version of the form. `started` builds a matching set of first answer, server answer and
 * receipt, and each table row then changes one part of it before `verifyStart2Receipt` runs. The
 * last test uses the record keys and the envelope check directly, without a receipt.
 */
import { expect, test } from 'vitest';
import { bindingOf, sampleQuestions, uuid } from '../../localFirst/testWork';
import { buildStart2AnswerBody, verifyStart2Receipt } from './startReceipt';
import { assertStart2Envelope, type StartingAnswer, start2RecordKeys } from './startRecords';

const questions = [sampleQuestions.text, sampleQuestions.number];
/**
 * Has the 64 hex digits that the receipt check demands of a revision.
 */
const revision = 'b'.repeat(64);

/**
 * The argument is only the number that the phone sent. The server's answer is fixed at '12.5000',
 * so a row can make the two differ.
 */
async function started(valor_numero: number) {
  const binding = await bindingOf(uuid(100));
  const first: StartingAnswer = {
    operation_id: uuid(1),
    question_id: sampleQuestions.number.id,
    answer_type: 'NUMERO',
    base_revision: revision,
    snapshot_digest: binding.snapshotDigest,
    payload: { pergunta_id: sampleQuestions.number.id, valor_numero },
  };
  // Taking the body apart gives the receipt exactly the `offline` fields that would be sent.
  const { offline, ...payload } = buildStart2AnswerBody(first);
  const continuation = {
    question_id: sampleQuestions.text.id,
    answer_type: 'TEXTO_CURTO',
    base_revision: revision,
    response_id: null,
  };
  const receipt = {
    ...offline,
    response_id: uuid(2),
    state: 'CONFIRMED',
    execution_status: 'EM_ANDAMENTO',
    execution_id: binding.executionId,
    result_revision: revision,
    started_at: '2026-03-02T10:00:00.000Z',
    confirmed_at: '2026-03-02T10:00:01.000Z',
    continuations: [continuation],
  };
  const answer = { ...payload, id: uuid(2), execucao_id: binding.executionId, valor_numero: '12.5000' };
  return { context: { binding, first }, answer, receipt, continuation };
}

type Started = Awaited<ReturnType<typeof started>>;

// 12.50004 differs from the stored 12.5000 by 0.00004, which is within the rounding limit of about
// 0.00005; 12.6 differs by 0.1. In the last row the number of continuations is still right, so
// only the lookup by question id can refuse it.
test.each<[string, number, (reply: Started) => object, boolean]>([
  ['the answer that was sent', 12.5, () => ({}), true],
  ['a number that the server has rounded', 12.50004, () => ({}), true],
  ['another number', 12.6, () => ({}), false],
  ['another operation', 12.5, () => ({ operation_id: uuid(3) }), false],
  ['no next question', 12.5, () => ({ continuations: [] }), false],
  [
    'the first question as the next one',
    12.5,
    ({ continuation }) => ({ continuations: [{ ...continuation, question_id: sampleQuestions.number.id }] }),
    false,
  ],
])('accepts the server’s receipt for an offline start with %s: $3', async (_, sent, change, isSound) => {
  const reply = await started(sent);
  const offline_receipt = { ...reply.receipt, ...change(reply) };
  const verify = () =>
    verifyStart2Receipt(reply.context, { questions }, { ...reply.answer, offline_receipt });
  if (isSound) expect(verify).not.toThrow();
  else expect(verify).toThrow('START2_RECEIPT_INVALID');
});

test('refuses the phone’s records of an execution if they belong to another version of its form', async () => {
  const binding = await bindingOf(uuid(100));
  const changed = { ...binding, snapshotDigest: '0'.repeat(64) };
  const keys = await start2RecordKeys(binding);
  // Both bindings give the same key, so the key alone can't tell the form versions apart. The
  // envelope check below has to.
  expect((await start2RecordKeys(changed)).question(uuid(1))).toBe(keys.question(uuid(1)));
  expect(() => keys.question('1')).toThrow('START2_INVALID_QUESTION');

  const record = { kind: 'tovalin.start2.context', version: 1, binding, generation: uuid(5) };
  expect(() => assertStart2Envelope(record, record.kind, binding, uuid(5))).not.toThrow();
  // No generation is passed, so the refusal can come only from the changed digest.
  expect(() => assertStart2Envelope(record, record.kind, changed)).toThrow('START2_ENVELOPE_MISMATCH');
});
