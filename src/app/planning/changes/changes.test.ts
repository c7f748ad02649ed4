/*
 * Checks the rules for editing an execution and the counts and texts of a batch cancellation. It
 * calls the plain functions behind the dialogs directly, so nothing is rendered or requested. The
 * texts are compared in Portuguese, with two vocabularies, because articles and participles must
 * agree with the noun a Portal uses.
 */
import { describe, expect, it } from 'vitest';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { buildCancelOutcome, formatBatchCancelSummary, formatRefusals } from './cancel/batchCancel';
import { findChangedFields, type OptionStatuses, validateExecutionEdit } from './edit/executionEdit';

const words = toPortalWords(DEFAULT_VOCABULARY);
/**
 * A masculine noun, unlike the default "execução", so that a text with fixed feminine endings
 * would fail.
 */
const calls = toPortalWords({
  ...DEFAULT_VOCABULARY,
  execucao: { singular: 'Chamado', plural: 'Chamados' },
});

describe('editing an execution', () => {
  const base = { formulario_id: 'f1', alvo_id: 'a1', usuario_id: 'u1' };
  // The cast is enough because the functions under test read only the status and these three ids
  // of a row.
  const row = (status: string) => ({ ...base, status }) as ExecutionSummary;
  // The starting point of the table below, where each case overrides only the status it is about.
  const fits: OptionStatuses = { form: 'offered', executor: 'offered' };

  it('editing a started execution changes only its assigned user, not its form', () => {
    // The target stays `a1`, so it is missing from both results. Once the execution is started,
    // the new form `f2` is dropped as well, and only the user remains.
    const choice = { formulario_id: 'f2', alvo_id: 'a1', usuario_id: 'u2' };
    expect(findChangedFields(row('PENDENTE'), choice)).toEqual({ formulario_id: 'f2', usuario_id: 'u2' });
    expect(findChangedFields(row('EM_ANDAMENTO'), choice)).toEqual({ usuario_id: 'u2' });
  });

  // If neither the form nor the user fits, only the form is reported, because the executors depend
  // on it and can't be chosen before it. Options that failed to load are reported for both fields.
  // A missing form does no harm as long as form and target are unchanged.
  it.each<[string, Partial<typeof base>, Partial<OptionStatuses>, string[]]>([
    ['the new user fits', { usuario_id: 'u2' }, {}, []],
    ['the form no longer exists, but isn’t changed', {}, { form: 'missing' }, []],
    [
      'neither the form nor the user fits the target',
      { alvo_id: 'a2' },
      { form: 'missing', executor: 'missing' },
      ['formulario_id'],
    ],
    ['the user doesn’t fit the target', { alvo_id: 'a2' }, { executor: 'missing' }, ['usuario_id']],
    [
      'the options could not be loaded',
      { alvo_id: 'a2' },
      { form: 'failed', executor: 'failed' },
      ['formulario_id', 'usuario_id'],
    ],
    ['no user is chosen', { usuario_id: '' }, { form: 'unasked', executor: 'missing' }, ['usuario_id']],
  ])('editing an execution reports errors in the fields $3 if %s', (_what, change, offers, refused) => {
    const errors = validateExecutionEdit(
      row('PENDENTE'),
      { ...base, ...change },
      { ...fits, ...offers },
      words,
    );
    // Compares the order too: the error of the form is added before that of the user.
    expect(Object.keys(errors)).toEqual(refused);
  });
});

describe('cancelling several executions', () => {
  // The second execution has no number, so its line falls back to the first 8 characters of its
  // id.
  const chosen = [
    { id: 'e1', numero_execucao: 128 },
    { id: '1234567890', numero_execucao: '' },
    { id: 'e3', numero_execucao: 130 },
  ];
  // The numbers are left empty, as if the server had omitted them, so that they must be taken from
  // `chosen`.
  const refused = (...ids: string[]) => ({
    items: ids.map((id) => ({ id, numero_execucao: '', sucesso: false, motivo_recusa: 'Já finalizada.' })),
  });
  const nobody = new Set<string>();

  // The counts are passed in directly, one case for each severity.
  it.each([
    [3, 0, 'success', 'Sucesso! Todas as 3 execuções selecionadas foram canceladas.'],
    [2, 3, 'warning', '2 execuções foram canceladas. 3 não puderam ser canceladas:'],
    [0, 2, 'error', 'Nenhuma das execuções pôde ser cancelada (2 não canceladas):'],
  ])('after %i cancellations and %i refusals, shows $3', (cancelledCount, refusedCount, severity, text) => {
    expect(formatBatchCancelSummary({ cancelledCount, refusedCount }, words)).toEqual({ severity, text });
  });

  it('names each execution that could not be cancelled, in the words of the Portal', () => {
    const outcome = buildCancelOutcome(refused('e1', '1234567890', 'e3'), chosen, nobody);
    expect(formatBatchCancelSummary(outcome, calls).text).toContain('Nenhum dos chamados pôde ser cancelado');
    expect(formatRefusals(outcome, calls).map(({ text }) => text)).toEqual([
      'Chamado #128: Já finalizada.',
      'ID 12345678...: Já finalizada.',
      'Chamado #130: Já finalizada.',
    ]);
  });

  // In the last case 2 items are refused, but `e3` is already cancelled. That leaves 2 - (2 - 1) =
  // 1 refusal, and 3 - 1 = 2 cancellations.
  it.each([
    ['a response without details', {}, nobody, [3, 0]],
    ['a response with only a number', { nao_canceladas: 1 }, nobody, [2, 1]],
    ['a response that refuses a cancelled execution', refused('e1', 'e3'), new Set(['e3']), [2, 1]],
  ])('counts the executions that could be cancelled, given %s', (_what, response, cancelled, counts) => {
    const { cancelledCount, refusedCount } = buildCancelOutcome(response, chosen, cancelled);
    expect([cancelledCount, refusedCount]).toEqual(counts);
  });
});
