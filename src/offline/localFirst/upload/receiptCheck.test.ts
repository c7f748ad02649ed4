/*
 * Tests `validateDbFirstReceipt` with receipts that a test server issued for a draft and for the
 * finish that follows it. Both uploads are shared by the tests, which never change them but pass
 * altered copies. Most alterations go through `forge`, which makes the digests match again, so
 * that a refusal comes from the rule under test and not from a broken digest.
 */
import { beforeEach, expect, test } from 'vitest';
import { type DownloadedExecution, TestWorker } from '../../../../standins/backend/field/testWorker';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt, DbFirstRequest } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { getActiveFormStructure } from '../values/formSnapshot';
import { validateDbFirstReceipt } from './receiptCheck';

/**
 * A receipt can only be judged against the request that it answers, so the two are kept together.
 */
interface Upload {
  request: DbFirstRequest;
  receipt: DbFirstReceipt;
}

/**
 * Filled by `beforeEach` and then only read. Changing one of them in a test would affect the tests
 * after it.
 */
let questions: FormQuestion[];
let draft: Upload;
let finish: Upload;

/** Runs once for all tests: the server stops after the first one, but its receipts stay usable. */
beforeEach(async () => {
  // `finish` is assigned last, so once it is set, `questions` and `draft` are set too. If a step
  // fails before that, the next test starts over.
  if (finish) return;
  const worker = await TestWorker.start();
  const work = await worker.ready('Produtos próximos do vencimento');
  questions = getActiveFormStructure(work.form).questions;
  const filling = { answers: answersTo(work), observacao_final: 'Tudo visto.' };
  const upload = async (request: DbFirstRequest) => ({ request, receipt: (await worker.send(request)).data });
  // The order is fixed: the finish is built from the receipt of the draft.
  draft = await upload(worker.draft(work, filling));
  finish = await upload(worker.finishAfter(draft.receipt, work, filling));
});

/**
 * Answers two questions and leaves the date question open, which the test of a deleted execution
 * later clears. The form must therefore contain a short text, a number and a date.
 */
function answersTo({ form }: DownloadedExecution) {
  const idOf = (type: string) =>
    getActiveFormStructure(form).questions.find((question) => question.tipo_pergunta_codigo === type)?.id ??
    '';
  return [
    { pergunta_id: idOf('TEXTO_CURTO'), valor_texto: 'Iogurte' },
    { pergunta_id: idOf('NUMERO'), valor_numero: 12.5 },
  ];
}

/**
 * The binding comes from the request itself, so a mismatch can only stem from the receipt.
 */
const check = ({ request, receipt }: Upload) =>
  validateDbFirstReceipt(receipt, request, request.original_package.binding, questions);

/** Renews the digests of a changed receipt, so that only the change itself can be detected. */
async function forge({ request, receipt }: Upload, changes: object): Promise<Upload> {
  // The old receipt digest is dropped because it isn't part of what it covers. The changes are
  // applied before the projections are read, so a changed list gets a digest that fits it.
  const { receipt_digest: _, ...content } = { ...receipt, ...changes };
  const { projection, media_projection } = content;
  const signed = {
    ...content,
    projection_digest: await digestCanonicalJson(projection),
    media_projection_digest: await digestCanonicalJson(media_projection),
  };
  // Computed last, since this digest also covers the two projection digests.
  return { request, receipt: { ...signed, receipt_digest: await digestCanonicalJson(signed) } };
}

test('accepts the server’s receipts for sent answers, but none that was changed on the way', async () => {
  await expect(check(draft)).resolves.toEqual(draft.receipt);
  await expect(check(finish)).resolves.toEqual(finish.receipt);
  // Each receipt is sound in itself, but this one answers another request.
  await expect(check({ ...draft, receipt: finish.receipt })).rejects.toThrow('DBFIRST_RECEIPT_INVALID');
  // The new time is valid, but `receipt_digest` is left as it was and no longer fits the content.
  const later = { ...draft.receipt, processed_at: '2026-03-02T10:00:00.000Z' };
  await expect(check({ ...draft, receipt: later })).rejects.toThrow('DBFIRST_RECEIPT_INVALID');
});

// Each change receives the valid receipt of the draft and returns the members to replace. The
// third value is the expected code if it isn't the general one. It shows which check strikes
// first: `counts: []` already fails as a record, and `kept_database: 1` fails the draft check,
// which runs before the general rules.
test.each<[string, (receipt: DbFirstReceipt) => object, string?]>([
  ['has an unknown field', () => ({ comment: '' })],
  ['doesn’t settle the queue', () => ({ queue_settled: false })],
  ['is for another form', () => ({ snapshot_digest: '0'.repeat(64) })],
  ['has an unknown status', () => ({ execution_status: 'REPROVADA' })],
  ['has an invalid time', () => ({ processed_at: 'ontem' })],
  ['has an invalid score', () => ({ nota_final: 'dez' })],
  [
    'reports a draft as finished',
    ({ finalization }) => ({
      execution_status: 'FINALIZADA',
      finalization: { ...finalization, outcome: 'FINALIZED', performed: true },
    }),
    'DBFIRST_DRAFT_RECEIPT_INVALID',
  ],
  [
    'reports a finish that didn’t happen',
    ({ finalization }) => ({
      finalization: { ...finalization, outcome: 'FINALIZED' },
    }),
  ],
  [
    'counts more answers than the form has questions',
    ({ counts }) => ({ counts: { ...counts, equivalent: 5 } }),
  ],
  [
    'counts photos that were never uploaded',
    ({ media_counts }) => ({ media_counts: { ...media_counts, applied: 1 } }),
  ],
  [
    'keeps the server’s answer instead of the draft’s',
    ({ counts }) => ({
      counts: { ...counts, kept_database: 1 },
    }),
    'DBFIRST_DRAFT_RECEIPT_INVALID',
  ],
  [
    'has no revision on which the next draft could be based',
    () => ({ draft_revision: null }),
    'DBFIRST_DRAFT_RECEIPT_INVALID',
  ],
  ['lacks one question', ({ projection }) => ({ projection: projection?.slice(1) })],
  [
    'contains a question twice',
    ({ projection }) => ({
      projection: projection?.map((entry, index, all) => (index === 0 ? all[1] : entry)),
    }),
  ],
  [
    'has an invalid photo id',
    ({ media_projection }) => ({
      media_projection: media_projection?.map((entry) => ({ ...entry, media_ids: ['foto'] })),
    }),
  ],
  [
    'has another final observation',
    ({ final_observation }) => ({
      final_observation: { ...final_observation, mobile: 'Nada visto.' },
    }),
  ],
  ['has a broken score summary', () => ({ resumo_pontuacao: {} }), 'OFFLINE_SCORE_RECEIPT_INVALID'],
  ['has no counts', () => ({ counts: [] }), 'START2_INVALID_RECORD'],
])('refuses an invalid receipt for answers: it %s', async (_, change, code = 'DBFIRST_RECEIPT_INVALID') => {
  const checked = check(await forge(draft, change(draft.receipt)));
  await expect(checked).rejects.toMatchObject({ code });
});

/**
 * Two answers and one cleared question make three discarded questions.
 */
const discarded = { applied: 0, equivalent: 0, kept_database: 0, discarded: 3 };
/**
 * What the server reports for a deleted execution: nothing was applied and there are no lists. The
 * media counts are zero because the request carries no media.
 */
const deletion = {
  disposition: 'DISCARDED_DELETED',
  finalization: { outcome: 'NOT_FINALIZED', performed: false, reason: 'EXECUTION_DELETED' },
  counts: discarded,
  media_counts: { applied: 0, discarded: 0, kept_database: 0 },
  projection: null,
  media_projection: null,
};

// The second case reports 2 where the request yields 3. The third has an empty list, but a
// discarded upload must have null.
test.each<[string, object, boolean]>([
  ['all sent answers as discarded', {}, true],
  ['one discarded answer too few', { counts: { ...discarded, discarded: 2 } }, false],
  ['all as discarded, but lists answers', { projection: [] }, false],
])(
  'accepts the server’s receipt for an execution deleted there if it counts %s: $2',
  async (_, change, isValid) => {
    // Without `draft_sync` the draft check is skipped. It would refuse any discarded upload before
    // the rules for a deletion are reached.
    const { draft_sync, ...single } = finish.request;
    const cleared = questions.find((question) => question.tipo_pergunta_codigo === 'DATA')?.id ?? '';
    const request: DbFirstRequest = {
      ...single,
      intents: [{ question_id: cleared, intent: { operation: 'CLEAR' } }],
    };
    // A receipt may contain `draft_revision` only if the request has `draft_sync`, so both are
    // removed together.
    const { draft_revision, ...receipt } = finish.receipt;
    // The request was changed, so its hash has to be computed again; `forge` renews only the
    // digests of the receipt's own content. The original package is untouched, so
    // `original_request_hash` still fits.
    const request_hash = await digestCanonicalJson({
      execution_id: request.original_package.binding.executionId,
      body: request,
    });
    // `change` comes after `deletion`, so that it can replace its counts or lists.
    const checked = check(await forge({ request, receipt }, { ...deletion, request_hash, ...change }));
    if (isValid) await expect(checked).resolves.toMatchObject({ counts: discarded });
    else await expect(checked).rejects.toThrow('DBFIRST_RECEIPT_INVALID');
  },
);
