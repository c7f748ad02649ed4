/*
 * Runs the checks on answers mostly as tables of cases, each pairing a question and an answer with
 * the expected message or result. Finished payloads go through `assertOfflineAnswerPayload`, which
 * throws, while typed drafts go through the two validators that return a message or null. The
 * other cases cover the replacement of option ids, what counts as an answered question and the
 * final observation. The questions are built once at module level and shared between cases.
 */
import { describe, expect, it } from 'vitest';
import {
  assertOfflineAnswerPayload,
  canonicalizeAnswerOptions,
  normalizeFinalObservation,
  validateAnswerBeforeSaving,
  validateAnswerWhileTyping,
} from './answerChecks';
import { answerHasContent } from './answers';
import { type AnswerDraft, INCOMPLETE } from './filling/answerDraft';
import { emptyAnswerDraft } from './filling/draftValues';
import type { AnswerPayload } from './records/executionRecords';
import type { FormQuestion } from './records/formRecords';
import { option, question } from './testForm';

/**
 * The messages are written out here instead of imported, so a changed wording in the checks fails
 * these tests.
 */
const INCOMPATIBLE = 'Resposta incompatível com o tipo ou com as opções desta pergunta.';
const OUTSIDE_LIMITS = 'O número deve respeitar os limites desta pergunta.';
const TOO_LONG = 'O texto é longo demais. O limite é de 20.000 caracteres.';
const OBSERVATION = 'Observacao nao permitida ou acima de 5.000 caracteres.';

const text = question('q');
/**
 * An observation passes only if `permite_observacao` is exactly true, so `text` serves as the
 * counterpart that refuses one.
 */
const remarkable = question('q', { permite_observacao: true });
const photo = question('q', { tipo_pergunta_codigo: 'FOTO' });
const day = question('q', { tipo_pergunta_codigo: 'DATA' });
const time = question('q', { tipo_pergunta_codigo: 'HORA' });
const yesNo = question('q', { tipo_pergunta_codigo: 'SIM_NAO' });
const rating = question('q', { tipo_pergunta_codigo: 'NOTA', nota_maxima: 10 });
/**
 * `permite_negativo: false` raises the lower limit to 0, which zero itself would still meet. Zero
 * is refused by the separate test of `permite_zero`, so 9 passes while 0, -1 and 10 fail.
 */
const number = question('q', {
  tipo_pergunta_codigo: 'NUMERO',
  permite_negativo: false,
  permite_zero: false,
  valor_maximo: 9,
});
/**
 * The first option can be found by several ids, of which `first` is the canonical one. The last is
 * inactive, so choosing it makes the payload invalid.
 */
const several = question('q', {
  tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA',
  options: [
    option('copy', { id_original: 'first', snapshot_id: 'frozen' }),
    option('second'),
    option('gone', { ativa: false }),
  ],
});

describe('offline answers', () => {
  // Null clears an answer, but a choice of several options is cleared by an empty list. An empty
  // observation passes even where observations aren't allowed. A photo question has no value
  // field, so its payload must hold `observacao` instead, if only as null.
  it.each<[FormQuestion, Partial<AnswerPayload>]>([
    [text, { valor_texto: null }],
    [text, { valor_texto: 'ok', observacao: '' }],
    [photo, { observacao: null }],
    [day, { valor_data: '2024-02-29' }],
    [time, { valor_hora: '23:59:59' }],
    [yesNo, { valor_booleano: false }],
    [number, { valor_numero: 9 }],
    [several, { opcao_ids: [] }],
    [several, { opcao_ids: ['frozen', 'second'] }],
  ])('accepts the answer $1 to a question of the type $tipo_pergunta_codigo', (asked, payload) => {
    expect(() => assertOfflineAnswerPayload(asked, { pergunta_id: 'q', ...payload })).not.toThrow();
  });

  // The shape of the payload is checked first, then the observation, then the value. A missing
  // value differs from null: `{}` is refused, although `valor_texto: null` is accepted. A field of
  // another question type is refused even if it holds null.
  it.each<[string, FormQuestion, Partial<AnswerPayload>]>([
    [INCOMPATIBLE, text, { pergunta_id: 'other', valor_texto: 'ok' }],
    [INCOMPATIBLE, text, {}],
    [INCOMPATIBLE, text, { valor_texto: 'ok', valor_numero: null }],
    [TOO_LONG, text, { valor_texto: 'a'.repeat(20_001) }],
    [INCOMPATIBLE, question('q', { ativa: false }), { valor_texto: 'ok' }],
    [OBSERVATION, text, { valor_texto: 'ok', observacao: 'why' }],
    [OBSERVATION, remarkable, { valor_texto: 'ok', observacao: 'a'.repeat(5_001) }],
    [INCOMPATIBLE, photo, {}],
    [INCOMPATIBLE, day, { valor_data: '2025-02-29' }],
    [INCOMPATIBLE, time, { valor_hora: '24:00' }],
    [INCOMPATIBLE, several, { opcao_ids: null }],
    [INCOMPATIBLE, several, { opcao_ids: ['gone'] }],
    ['Informe um número válido.', number, { valor_numero: Number.NaN }],
    [OUTSIDE_LIMITS, number, { valor_numero: 0 }],
    [OUTSIDE_LIMITS, number, { valor_numero: -1 }],
    [OUTSIDE_LIMITS, number, { valor_numero: 10 }],
    ['Informe uma nota entre 0 e 10.', rating, { valor_numero: 11 }],
  ])('refuses the answer $2 with the error “%s”', (message, asked, payload) => {
    // Compares the code as well as the message, because `toThrow` with a plain string would check
    // the message alone.
    const refusal = expect.objectContaining({ code: 'OFFLINE_PAYLOAD_UNSUPPORTED', message });
    // The payload is spread last so that a row can replace `pergunta_id`, as the first one does
    // with `other`.
    expect(() => assertOfflineAnswerPayload(asked, { pergunta_id: 'q', ...payload })).toThrow(refusal);
  });

  it('replaces the ids of selected options by those of the original form, each only once', () => {
    // `frozen` and `copy` belong to the same option, so the ids map to first, second, first, and
    // the set keeps the first two.
    const payload = { pergunta_id: 'q', opcao_ids: ['frozen', 'second', 'copy'] };
    expect(canonicalizeAnswerOptions(several, payload).opcao_ids).toEqual(['first', 'second']);
    // The caller's payload must stay unchanged, as the canonical ids belong in a copy.
    expect(payload.opcao_ids).toHaveLength(3);
  });

  // Values are compared as trimmed text, so false and 0 count as answers but blanks and an empty
  // list don't. Limits play no part: 0 counts although `number` refuses it. An observation counts
  // only where the question allows one.
  it.each<[boolean, FormQuestion, Partial<AnswerPayload>]>([
    [true, yesNo, { valor_booleano: false }],
    [true, number, { valor_numero: 0 }],
    [false, text, { valor_texto: '  ' }],
    [false, several, { opcao_ids: [] }],
    [true, remarkable, { valor_texto: null, observacao: 'why' }],
    [false, text, { valor_texto: null, observacao: 'why' }],
  ])('a question with the answer $2 counts as answered: %s', (expected, asked, payload) => {
    expect(answerHasContent(asked, { pergunta_id: 'q', ...payload })).toBe(expected);
  });
});

const NO_NUMBER = 'Informe um número válido antes de salvar.';
const TOO_MANY_DIGITS = 'Use até 11 algarismos antes da vírgula e 4 depois dela.';
const weight = question('q', { tipo_pergunta_codigo: 'NUMERO' });

// The fourth column is needed only where saving gives another result than typing. A lone minus is
// tolerated while typing but refused on saving. For a rating, `1.500` gets the rating's own
// message while typing, whereas saving stops earlier, at the text that can't be parsed.
it.each<[FormQuestion, string, string | null, onSaving?: string | null]>([
  [weight, ' - ', null, NO_NUMBER],
  [weight, ' ', null],
  [weight, '1,5', null],
  [weight, '0.500', null],
  [weight, '1.25', null],
  // ambiguous: 1500 for some users, 1.5 for others
  [weight, '1.500', NO_NUMBER],
  [weight, '1.234.567', NO_NUMBER],
  [weight, '1.234,5', NO_NUMBER],
  // numbers with too many digits to be stored exactly
  [weight, '8955010012345678901', TOO_MANY_DIGITS],
  [weight, '0,0000001', TOO_MANY_DIGITS],
  [number, '10', OUTSIDE_LIMITS],
  [rating, '7,00001', 'Informe no máximo 4 casas decimais.'],
  [rating, '1.500', 'Informe um valor numérico válido.', NO_NUMBER],
])('typing $1 into a number field shows the error $2', (asked, typed, mistake, onSaving = mistake) => {
  const draft = { ...emptyAnswerDraft(), number: typed };
  expect([validateAnswerWhileTyping(asked, draft), validateAnswerBeforeSaving(asked, draft)]).toEqual([
    mistake,
    onSaving,
  ]);
});

// An empty entry means no answer and is fine, whereas `INCOMPLETE` stands for one that was begun
// but not finished.
it.each<[FormQuestion, Partial<AnswerDraft>, string | null]>([
  [day, { date: '' }, null],
  [day, { date: '2026-12-31' }, null],
  [day, { date: INCOMPLETE }, 'Informe uma data válida.'],
  // the app ended while the year was typed
  [day, { date: '0026-12-31' }, 'Informe uma data válida.'],
  [time, { time: '' }, null],
  [time, { time: INCOMPLETE }, 'Informe uma hora válida.'],
])('the entry $1 shows the error $2', (asked, entered, mistake) => {
  expect(validateAnswerWhileTyping(asked, { ...emptyAnswerDraft(), ...entered })).toBe(mistake);
});

it('trims the final observation and refuses one that is too long', () => {
  expect(normalizeFinalObservation('  pronto ')).toBe('pronto');
  expect(normalizeFinalObservation('  ')).toBeNull();
  // The limit applies after trimming: these 5,002 characters pass because 5,000 remain.
  expect(normalizeFinalObservation(` ${'a'.repeat(5_000)} `)).toHaveLength(5_000);
  expect(() => normalizeFinalObservation('a'.repeat(5_001))).toThrow(
    'A observacao final deve ter ate 5.000 caracteres.',
  );
});
