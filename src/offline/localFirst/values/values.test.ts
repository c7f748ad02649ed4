/*
 * Checks that answers survive the conversion into cells and intents, and that malformed input is
 * refused with the right code. The number table covers the lowest layer, and the round trip then
 * sends one answer per row through cell, answer and intent. Applying the intent to an empty base
 * must give the same cell as converting the answer directly, which ties both routes together. The
 * remaining tests cover clearing, cells that aren't canonical and invalid intents. The tests share
 * no state that changes, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { AnswerCell, AnswerIntent } from '../../../form/records/uploadRecords';
import { sampleQuestions, uuid } from '../testWork';
import { answerPayloadToCell, cellToAnswerPayload, validateReconciliationCell } from './cells';
import { answerPayloadToIntent, applyIntentToCell } from './intents';
import { canonicalNumberText } from './numbers';

const { text, longText, number, yesNo, choice, several, date, time, photo } = sampleQuestions;

/**
 * Matches the code alone, since the message of this error is a text for workers.
 */
const imprecise = expect.objectContaining({ code: 'RECONCILIATION_NUMERIC_PRECISION_INVALID' });

// The two large numbers mark the limit. With four decimals, 900719925474 becomes the integer
// 9007199254740000, which is still below the largest safe one, 9007199254740991, while
// 900719925475 exceeds it. The sum 0.1 + 0.2 is refused because it differs from 0.3, its value
// after rounding to four decimals. '007' matches the pattern but isn't how the number 7 is written
// back.
test.each([
  [7.5, '7.5000'],
  ['7.5', '7.5000'],
  [-0, '0.0000'],
  ['-0', '0.0000'],
  [1.2345, '1.2345'],
  [0.1 + 0.2, null],
  [1.23456, null],
  [900_719_925_474, '900719925474.0000'],
  [900_719_925_475, null],
  [Number.NaN, null],
  ['007', null],
  ['1.', null],
  ['1e3', null],
  [null, null],
])('converts the number %j into the canonical text %s (null: refused)', (given, expected) => {
  if (expected) expect(canonicalNumberText(given)).toBe(expected);
  else expect(() => canonicalNumberText(given)).toThrow(imprecise);
});

// The last column is what the intent carries. It is given only where that differs from the cell:
// an intent keeps 12.5 and '08:30' as the phone has them, while the cell has '12.5000' and
// '08:30:00'.
test.each<[string, FormQuestion, Partial<AnswerPayload>, object, object?]>([
  ['a text', text, { valor_texto: 'Ok' }, { valor_texto: 'Ok' }],
  ['a comment alone', text, { valor_texto: null, observacao: 'Fechado' }, { observacao: 'Fechado' }],
  ['a number', number, { valor_numero: 12.5 }, { valor_numero: '12.5000' }, { valor_numero: 12.5 }],
  ['a “no”', yesNo, { valor_booleano: false }, { valor_booleano: false }],
  ['one option', choice, { opcao_id: uuid(71) }, { opcao_id: uuid(71) }],
  ['options', several, { opcao_ids: [uuid(81), uuid(83)] }, { opcao_ids: [uuid(81), uuid(83)] }],
  ['a date', date, { valor_data: '2026-02-28' }, { valor_data: '2026-02-28' }],
  ['a time', time, { valor_hora: '08:30' }, { valor_hora: '08:30:00' }, { valor_hora: '08:30' }],
  ['a time with seconds', time, { valor_hora: '08:30:15' }, { valor_hora: '08:30:15' }],
  ['a comment on photos', photo, { observacao: 'Fachada' }, { observacao: 'Fachada' }],
])('converts %s into the format for sync and back', (_, question, values, payload, sent = payload) => {
  const answer: AnswerPayload = { pergunta_id: question.id, ...values };
  const cell = answerPayloadToCell(question, answer);
  expect(cell).toEqual({ state: 'VALUE', payload });
  // The way back adds a null observation where the question allows one, so the expected answer
  // needs it too.
  expect(cellToAnswerPayload(question, cell)).toEqual({
    ...answer,
    ...(question.permite_observacao && { observacao: answer.observacao ?? null }),
  });
  const intent = answerPayloadToIntent(question, answer);
  expect(intent).toEqual({ operation: 'SET', payload: sent });
  // Starts from an empty cell, so that everything in the result must come from the intent.
  expect(applyIntentToCell(question, { state: 'EMPTY' }, intent)).toEqual(cell);
});

test('an empty answer clears the previous one when answers are synchronised', () => {
  // Neither the blanks nor the empty comment count as content, so the intent is CLEAR and the cell
  // EMPTY.
  const blank = { pergunta_id: text.id, valor_texto: '  ', observacao: '' };
  const before: AnswerCell = { state: 'VALUE', payload: { valor_texto: 'Ok' } };
  const intent = answerPayloadToIntent(text, blank);
  expect(answerPayloadToCell(text, blank)).toEqual({ state: 'EMPTY' });
  expect(applyIntentToCell(text, before, intent)).toEqual({ state: 'EMPTY' });
  expect(applyIntentToCell(text, before, { operation: 'UNCHANGED' })).toEqual(before);
});

// Each row breaks one rule of the canonical format. Blanks around a text and options out of order
// hold usable values, but normalising would change them, so that equal answers could have
// different cells.
test.each<[string, FormQuestion, unknown]>([
  ['marked as empty, but with content', text, { state: 'EMPTY', payload: {} }],
  ['marked as filled, but without content', text, { state: 'VALUE', payload: {} }],
  ['an empty comment', text, { state: 'VALUE', payload: { observacao: '' } }],
  ['a comment where none is allowed', number, { state: 'VALUE', payload: { observacao: 'x' } }],
  ['a text with blanks around it', longText, { state: 'VALUE', payload: { valor_texto: ' a' } }],
  ['the value of another type', longText, { state: 'VALUE', payload: { valor_numero: '1.0000' } }],
  ['options out of order', several, { state: 'VALUE', payload: { opcao_ids: [uuid(83), uuid(81)] } }],
  ['no options', several, { state: 'VALUE', payload: { opcao_ids: [] } }],
  ['a time without seconds', time, { state: 'VALUE', payload: { valor_hora: '08:30' } }],
])('refuses a synchronised answer in an invalid format: %s', (_, question, cell) => {
  // Given a text, `toThrow` looks for it in the message of the error, unlike the matcher for
  // numbers above, which compares the code.
  expect(() => validateReconciliationCell(question, cell)).toThrow('RECONCILIATION_CELL_INVALID');
});

// The same value is accepted as the number 7.5 and refused as the text '7.5': only a number is
// converted, while a text must already have its four decimals.
test('synchronises a number as text with four decimal places', () => {
  const cellWith = (valor_numero: unknown) => ({ state: 'VALUE', payload: { valor_numero } });
  expect(validateReconciliationCell(number, cellWith(7.5))).toEqual(cellWith('7.5000'));
  expect(() => validateReconciliationCell(number, cellWith('7.5'))).toThrow(imprecise);
});

// The rows fail at different steps: the unknown operation in the switch, the empty payload and the
// foreign field at the check of the names, and the blank text only after it has been normalised.
test.each<[string, unknown]>([
  ['an unknown kind of change', { operation: 'MERGE' }],
  ['no new value', { operation: 'SET', payload: {} }],
  ['a value of another type', { operation: 'SET', payload: { valor_numero: 1 } }],
  ['an empty text', { operation: 'SET', payload: { valor_texto: ' ' } }],
])('refuses an invalid change of an answer: %s', (_, intent) => {
  // The cast lets the rows hold intents that the type forbids. The call is wrapped in a function
  // so that `expect` can catch what it throws.
  const apply = () => applyIntentToCell(text, { state: 'EMPTY' }, intent as AnswerIntent);
  expect(apply).toThrow('RECONCILIATION_INTENT_INVALID');
});
