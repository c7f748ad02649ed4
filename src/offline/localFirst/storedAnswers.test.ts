/*
 * Runs `normalizeAnswerPayload` and `isQuestionAnswered` on small made-up questions, to fix the
 * form in which answers are stored and which of them count as given.
 */
import { expect, test } from 'vitest';
import type { AnswerPayload } from '../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import { option, question } from '../../form/testForm';
import { isQuestionAnswered, normalizeAnswerPayload } from './storedAnswers';

test('stores selected options in a fixed order and without duplicates', () => {
  // The payload mixes ids of copied options with an original id. `copy-1` becomes `b` and `copy-2`
  // becomes `a`, so the given `b` is a duplicate, and sorting leaves `a`, `b`.
  const options = [option('copy-1', { id_original: 'b' }), option('copy-2', { id_original: 'a' })];
  const several = question('q', { tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA', options });
  const payload = { pergunta_id: 'q', opcao_ids: ['copy-1', 'copy-2', 'b'] };
  expect(normalizeAnswerPayload(several, payload)).toEqual({ pergunta_id: 'q', opcao_ids: ['a', 'b'] });
  // The caller's array must keep its order and ids, so sorting it in place would fail here.
  expect(payload.opcao_ids).toEqual(['copy-1', 'copy-2', 'b']);
});

test.each([
  [' ok ', 'ok'],
  ['  ', null],
  ['', null],
])('stores the text %j of an answer as %j', (valor_texto, stored) => {
  const answer = normalizeAnswerPayload(question('q'), { pergunta_id: 'q', valor_texto });
  expect(answer.valor_texto).toBe(stored);
});

// `0` and `false` are values, so a mere truthiness check would fail. A number given to a text
// question is ignored, because only the field for the question's type is read.
test.each<[QuestionTypeCode, Partial<AnswerPayload>, boolean]>([
  ['NUMERO', { valor_numero: 0 }, true],
  ['SIM_NAO', { valor_booleano: false }, true],
  ['MULTIPLA_ESCOLHA', { opcao_ids: [] }, false],
  ['TEXTO_CURTO', { valor_texto: '  ' }, false],
  ['TEXTO_CURTO', { valor_numero: 7, observacao: 'ver foto' }, false],
  ['FOTO', { observacao: 'fachada' }, false],
])('a %s question with the answer %j counts as answered: %s', (tipo_pergunta_codigo, values, expected) => {
  const asked = question('q', { tipo_pergunta_codigo, permite_observacao: true });
  expect(isQuestionAnswered(asked, { pergunta_id: 'q', ...values })).toBe(expected);
});
