/*
 * Checks which questions a condition can use, how a condition is worded and validated, and when it
 * counts as outdated. Small builders create the conditions, which are compared with the shared
 * test questions. A condition stores the question type it was made for, so the tables can pair a
 * question with a type that no longer matches.
 */
import { expect, test } from 'vitest';
import type { AutomationActionDraft, ConditionDraft } from './actionDraft';
import { formatCondition, isConditionOutdated, validateCondition } from './conditions';
import { questions } from './testReferences';

test('a condition can use only questions whose answers can be compared', () => {
  // "antiga" is left out as inactive and the photo question "fachada" as not comparable. "motivos"
  // stays although its section is inactive.
  expect(questions.map(({ label }) => label)).toEqual([
    'Visita — preço',
    'Visita — funciona',
    'Fechada — motivos',
  ]);
});

const score = (operador: string, valor_numero?: number): ConditionDraft => ({
  fonte: 'PONTUACAO_FINAL',
  operador,
  valor_numero,
});
/**
 * `pergunta_tipo` is the type saved in the condition and may differ from the question's present
 * type.
 */
const answer = (
  pergunta_id: string,
  pergunta_tipo: ConditionDraft['pergunta_tipo'],
  rest: ConditionDraft,
): ConditionDraft => ({ fonte: 'RESPOSTA', pergunta_id, pergunta_tipo, ...rest });
const reasons = (opcao_ids: string[]) =>
  answer('motivos', 'MULTIPLA_ESCOLHA', { operador: 'CONTAINS_ANY', opcao_ids });

// Text and errors are independent: a score with CONTAINS is still worded as "não contém 7", but
// its operator is rejected. Options are named in the question's order, so "chuva, frio" becomes
// "frio, chuva". The inactive "greve" keeps its name but makes the value invalid.
test.each<[ConditionDraft, string, string[]]>([
  [{}, 'Complete a condição', ['fonte']],
  [score('GTE', 7.5), 'Pontuação final maior ou igual a 7,5', []],
  [score('CONTAINS', 7), 'Pontuação final não contém 7', ['operador']],
  [score('EQ'), 'Complete a condição', ['valor']],
  [answer('preço', 'NUMERO', { operador: 'GT', valor_numero: 0 }), 'Se “preço” maior que 0', []],
  [answer('funciona', 'SIM_NAO', { operador: 'EQ', valor_booleano: false }), 'Se “funciona” é Não', []],
  [answer('funciona', 'SIM_NAO', { operador: 'EQ' }), 'Complete a condição', ['valor']],
  [
    answer('funciona', 'TEXTO_CURTO', { operador: 'EQ', valor_texto: 'sim' }),
    'Se “Pergunta indisponível” igual “sim”',
    ['pergunta'],
  ],
  [reasons(['chuva', 'frio']), 'Se “motivos” contém qualquer uma: frio, chuva', []],
  [reasons(['frio', 'greve']), 'Se “motivos” contém qualquer uma: frio, greve', ['valor']],
  [reasons(['apagada']), 'Se “motivos” contém qualquer uma: Opções não selecionadas', ['valor']],
])('the condition %j is shown as %j, with errors in the fields %j', (condicao, text, missing) => {
  // Without `runs`, or with "SEMPRE", the text would be decided before the condition is looked at.
  const action: AutomationActionDraft = { id: 'a', ativa: true, runs: 'CONDICAO', condicao };
  expect(formatCondition(action, questions)).toBe(text);
  expect(Object.keys(validateCondition(condicao, questions))).toEqual(missing);
});

// Outdated is not the same as incomplete: a missing operator or option gives false. "preço" now
// holds numbers, so a condition saved for text no longer finds it and gives true.
test.each<[boolean, string, ConditionDraft]>([
  [false, 'the score', score('GTE', 7.5)],
  [false, 'an answer that the user hasn’t selected yet', { fonte: 'RESPOSTA' }],
  [false, 'an option that the user hasn’t selected yet', answer('motivos', 'MULTIPLA_ESCOLHA', {})],
  [false, 'active options', reasons(['chuva', 'frio'])],
  [false, 'an option that the user has just removed', { ...reasons([]), opcao_id: '' }],
  [true, 'an inactive option', reasons(['frio', 'greve'])],
  [true, 'a deleted question', answer('apagada', 'SIM_NAO', { operador: 'EQ', valor_booleano: false })],
  [true, 'a question whose answers were text before', answer('preço', 'TEXTO_CURTO', { operador: 'EQ' })],
  [false, 'a question that was a rating before', answer('preço', 'NOTA', { operador: 'GT' })],
  [false, 'a question of an unknown type', answer('mapa', 'MAPA', { operador: 'EQ' })],
])('isConditionOutdated returns %s for a condition about %s', (isOutdated, _, condition) => {
  expect(isConditionOutdated(condition, questions)).toBe(isOutdated);
});
