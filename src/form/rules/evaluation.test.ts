/*
 * Checks which sections and questions of a form end up hidden, required and applicable for given
 * answers, and when a single condition is met. Most cases build a small form with the helpers of
 * `testForm` and send it with an answer index through `evaluate`; the last table calls
 * `ruleConditionMet` directly.
 */
import { expect, it } from 'vitest';
import type { AnswerIndex } from '../answers';
import type { FormSection } from '../records/formRecords';
import { choice, form, option, question, rule, section } from '../testForm';
import { ruleConditionMet } from './conditions';
import { evaluateRulesForAnswers } from './evaluation';

/** Creates an answer of "yes" for each question id. */
const yesTo = (...ids: string[]): AnswerIndex =>
  new Map(ids.map((id) => [id, { pergunta_id: id, opcao_id: 'yes' }]));

/**
 * Turns the sets into arrays in insertion order, hidden sections before hidden questions, so
 * `toEqual` also checks the order. A question in a hidden section is missing from both `hidden`
 * and `applicable`.
 */
function evaluate(sections: FormSection[], answers: AnswerIndex) {
  const { hiddenSections, hiddenQuestions, required, applicableQuestionIds } = evaluateRulesForAnswers(
    form(...sections),
    answers,
  );
  return {
    hidden: [...hiddenSections, ...hiddenQuestions],
    required: [...required],
    applicable: [...applicableQuestionIds],
  };
}

it('hides a question until the rule that shows it is triggered', () => {
  const sections = [section('s', [choice('a', [rule('MOSTRAR_PERGUNTA', 'x')]), question('x')])];
  // Without answers `x` is hidden, because targets of "show" rules are hidden before conditions
  // are evaluated.
  expect(evaluate(sections, yesTo())).toMatchObject({ hidden: ['x'], applicable: ['a'] });
  expect(evaluate(sections, yesTo('a'))).toMatchObject({ hidden: [], applicable: ['a', 'x'] });
});

it('if rules contradict each other, applies the last triggered one in the order of the form', () => {
  const hides = choice('h', [rule('OCULTAR_PERGUNTA', 'x')]);
  const shows = choice('s', [rule('MOSTRAR_PERGUNTA', 'x')]);
  // Both rules are triggered: `h` hides `x`, then `s` removes it from the hidden set. In the
  // reverse order below, `h` has the last word.
  expect(evaluate([section('1', [hides, shows, question('x')])], yesTo('h', 's')).hidden).toEqual([]);
  expect(evaluate([section('1', [shows, hides, question('x')])], yesTo('h', 's')).hidden).toEqual(['x']);

  const frees = choice('f', [rule('DESOBRIGAR_PERGUNTA', 'x'), rule('OBRIGAR_PERGUNTA', 'y')]);
  const questions = [frees, question('x', { obrigatoria: true }), question('y')];
  expect(evaluate([section('1', questions)], yesTo('f')).required).toEqual(['y']);
});

it('requires no answers to hidden questions', () => {
  const sections = [
    section('1', [
      choice('a', [rule('OCULTAR_SECAO', '2'), rule('OBRIGAR_PERGUNTA', 'x'), rule('OCULTAR_PERGUNTA', 'x')]),
    ]),
    section('2', [question('y', { obrigatoria: true })]),
    section('3', [question('x')]),
  ];
  // `x` became required before it was hidden, yet `required` is empty: hidden questions are
  // removed from it after all rules have run. `y` drops out through its section, so only '2' is
  // listed for it.
  expect(evaluate(sections, yesTo('a'))).toEqual({ hidden: ['2', 'x'], required: [], applicable: ['a'] });
});

it('the answer to a hidden question still triggers rules, but a deleted answer doesn’t', () => {
  const sections = [
    section('1', [
      choice('a', [rule('OCULTAR_PERGUNTA', 'b')]),
      choice('b', [rule('OCULTAR_PERGUNTA', 'x')]),
      question('x'),
    ]),
  ];
  // Conditions look only at the answers, not at what is hidden already, so `b` still hides `x`.
  expect(evaluate(sections, yesTo('a', 'b')).hidden).toEqual(['b', 'x']);
  const deleted = { pergunta_id: 'b', opcao_id: 'yes', deleted_at: '2025-03-05T12:00:00.000Z' };
  expect(evaluate(sections, new Map([['b', deleted]])).hidden).toEqual([]);
});

it.each([
  ['is inactive', choice('a', [rule('MOSTRAR_PERGUNTA', 'x', { ativa: false })])],
  ['refers to an inactive question', choice('a', [rule('MOSTRAR_PERGUNTA', 'gone')])],
  ['refers to a question in a deleted section', choice('a', [rule('MOSTRAR_PERGUNTA', 'lost')])],
  [
    'is triggered by an inactive option',
    choice('a', [rule('MOSTRAR_PERGUNTA', 'x')], {
      options: [option('yes', { ativa: false }), option('no')],
    }),
  ],
])('ignores a rule with inactive or deleted parts: it %s', (_, source) => {
  const sections = [
    section('1', [source, question('x'), question('gone', { ativa: false })]),
    section('2', [question('lost')], { deleted_at: '2025-03-05T12:00:00.000Z' }),
  ];
  // No answer is needed here: a "show" rule in force would hide its target from the start.
  expect(evaluate(sections, yesTo())).toMatchObject({ hidden: [], applicable: ['a', 'x'] });
});

it('a “no” triggers the rule of the option “Não”, even in a copy of the form with new ids', () => {
  // The option is found by `id_original`, and its text must match “Não” despite capitals and
  // spaces.
  const frozenOption = option('new', { id_original: 'yes', snapshot_id: 'frozen-yes', descricao: ' NÃO ' });
  const source = choice('copy', [rule('OCULTAR_PERGUNTA', 'x')], {
    tipo_pergunta_codigo: 'SIM_NAO',
    id_original: 'a',
    options: [option('sim', { descricao: 'Sim' }), frozenOption],
  });
  const sections = [section('1', [source, question('x-copy', { id_original: 'x' })])];
  const answer = (valor_booleano: boolean) => new Map([['copy', { pergunta_id: 'copy', valor_booleano }]]);
  // Results carry the original ids `x` and `a`, not those of the copy.
  expect(evaluate(sections, answer(false))).toMatchObject({ hidden: ['x'], applicable: ['a'] });
  expect(evaluate(sections, answer(true)).hidden).toEqual([]);
});

it.each([
  ['2.00005', 'GTE', 2.0001, true],
  ['2.00004', 'GTE', 2.0001, false],
  ['2,5', 'EQ', 2.5, true],
  ['', 'NE', 1, false],
  ['-', 'NE', 1, false],
  ['0', 'LTE', null, false],
  ['-1', 'LT', 0, true],
] as const)('condition “%s” %s %s is met: %s', (typed, operador_comparacao, valor_comparacao, expected) => {
  const condition = {
    ...rule('MOSTRAR_PERGUNTA', 'x'),
    tipo_condicao: 'NUMERICO' as const,
    operador_comparacao,
  };
  // The set of options can be empty, as numeric conditions don't read it.
  expect(ruleConditionMet({ ...condition, valor_comparacao }, new Set(), typed)).toBe(expected);
});
