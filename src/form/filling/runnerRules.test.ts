/*
 * Checks which sections and questions the rules hide or require for unsaved drafts. Drafts are
 * keyed by the ids of the form at hand, while rules may name the original ids, and results must
 * use the former again. Results are cached by the `sections` array, so calls that share one array
 * can return an earlier object; the last test depends on this.
 */
import { expect, test } from 'vitest';
import { choice, option, question, rule, section } from '../testForm';
import type { AnswerDraft } from './answerDraft';
import { emptyAnswerDraft } from './draftValues';
import { evaluateRunnerRules } from './runnerRules';

const entered = (questionId: string, draft: Partial<AnswerDraft>) => ({
  [questionId]: { ...emptyAnswerDraft(), ...draft },
});

test('applies a form’s rules to unsaved answers, even in a copy of the form with new question ids', () => {
  const sections = [
    section('s1', [
      choice('source', [rule('OCULTAR_SECAO', 'old-s2'), rule('OBRIGAR_PERGUNTA', 'old-x')], {
        id_original: 'old-source',
        options: [option('new-yes', { id_original: 'yes' })],
      }),
      question('x', { id_original: 'old-x' }),
    ]),
    section('s2', [question('y', { id_original: 'old-y', obrigatoria: true })], { id_original: 'old-s2' }),
  ];
  // y is required by its own setting, without a rule.
  expect(evaluateRunnerRules(sections, {})).toEqual({
    hiddenSections: new Set(),
    hiddenQuestions: new Set(),
    required: new Set(['y']),
  });
  // y is no longer required, because its section is now hidden.
  expect(evaluateRunnerRules(sections, entered('source', { optionId: 'new-yes' }))).toEqual({
    hiddenSections: new Set(['s2']),
    hiddenQuestions: new Set(),
    required: new Set(['x']),
  });
});

test('a “no” triggers the rules of the option “Não”, and a number triggers rules that compare numbers', () => {
  const byNumber = rule('OCULTAR_PERGUNTA', 'y', {
    tipo_condicao: 'NUMERICO',
    operador_comparacao: 'GT',
    valor_comparacao: 2,
  });
  // The option with the id `yes` is named “Não”, so a “no” has to be matched by the option's name.
  const options = [option('a', { descricao: 'Sim' }), option('yes', { descricao: 'Não' })];
  const sections = [
    section('s', [
      choice('b', [rule('OCULTAR_PERGUNTA', 'x')], { tipo_pergunta_codigo: 'SIM_NAO', options }),
      question('n', { tipo_pergunta_codigo: 'NUMERO', rules: [byNumber] }),
      question('x'),
      question('y'),
    ]),
  ];
  const hidden = (drafts: Record<string, AnswerDraft>) => [
    ...evaluateRunnerRules(sections, drafts).hiddenQuestions,
  ];
  // "2,5" is read as 2.5, which is greater than 2.
  expect(hidden({ ...entered('b', { boolean: 'false' }), ...entered('n', { number: '2,5' }) })).toEqual([
    'x',
    'y',
  ]);
  // A lone minus sign is no number, so the comparison doesn't hold.
  expect(hidden({ ...entered('b', { boolean: 'true' }), ...entered('n', { number: '-' }) })).toEqual([]);
  // "3.000" is ambiguous, so it can't be saved
  expect(hidden(entered('n', { number: '3.000' }))).toEqual([]);
});

test('returns the same object if typing doesn’t change the result of any rule', () => {
  const sections = [section('s', [choice('a', [rule('MOSTRAR_PERGUNTA', 'x')]), question('x')])];
  const before = evaluateRunnerRules(sections, entered('x', { text: 'a' }));
  // No rule depends on x, so the last state is reused; `toBe` checks that it is the identical
  // object.
  expect(evaluateRunnerRules(sections, entered('x', { text: 'ab' }))).toBe(before);
  const shown = evaluateRunnerRules(sections, entered('a', { optionId: 'yes' }));
  expect(shown.hiddenQuestions.size).toBe(0);
  // Equal but not identical: the latest result is now the one that shows x, so a new object is
  // built.
  expect(evaluateRunnerRules(sections, {})).toEqual(before);
});
