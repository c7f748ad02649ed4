/*
 * Checks the helpers behind the rule editors: which destinations are offered, when a rule is
 * complete, what is sent on saving and how a rule is summed up in one line. All cases but one use
 * the small form below, in which a question's or section's title also serves as its id.
 */
import { expect, it } from 'vitest';
import type { RuleValues } from '../../../../../../form/authoring/structure';
import { choice, question, rule, section } from '../../../../../../form/testForm';
import {
  buildEmptyRule,
  buildRuleRequest,
  isRuleComplete,
  listRuleDestinations,
  ruleSummary,
} from './ruleValues';

/**
 * The cases below rely on this question having an option with the id "yes" and none called
 * "maybe".
 */
const source = choice('Possui extintor?', []);
/**
 * Rated questions stand for the numeric kind of condition, which needs a value instead of an
 * option.
 */
const rated = question('Nota', { tipo_pergunta_codigo: 'NOTA' });
const form = { sections: [section('Segurança', [source, question('Validade')]), section('Fim', [rated])] };

it('a rule can show or hide any other question, or any section', () => {
  const names = (tipo_acao: RuleValues['tipo_acao']) =>
    listRuleDestinations(form, source, { tipo_acao }).map(({ label }) => label);
  // The source "Possui extintor?" is left out, as a rule cannot target its own question.
  expect(names('OCULTAR_PERGUNTA')).toEqual(['Validade', 'Nota']);
  // Sections are not filtered that way: "Segurança" contains the source and is still offered.
  expect(names('OCULTAR_SECAO')).toEqual(['Segurança', 'Fim']);
});

it('puts the section before titles that occur more than once', () => {
  // Different ids with one title, so only the section can tell the two apart.
  const temperature = (id: string) => question(id, { titulo: 'Temperatura' });
  const sections = [
    section('Cozinha', [source, temperature('t1')]),
    section('Salão', [temperature('t2'), question('Limpeza')]),
  ];
  const labels = listRuleDestinations({ sections }, source, { tipo_acao: 'MOSTRAR_PERGUNTA' });
  // "Limpeza" occurs once and keeps its plain title.
  expect(labels.map(({ label }) => label)).toEqual([
    'Cozinha — Temperatura',
    'Salão — Temperatura',
    'Limpeza',
  ]);
});

// The comparison with 0 guards against treating 0 as a missing value. In the last row the action
// is still the one from the empty rule, which targets a question, so a section does not count as
// its destination.
it.each<[string, typeof source, Partial<RuleValues>, boolean]>([
  ['an option and a destination', source, { opcao_origem_id: 'yes', pergunta_destino_id: 'Nota' }, true],
  ['no option', source, { pergunta_destino_id: 'Nota' }, false],
  ['a deleted option', source, { opcao_origem_id: 'maybe', pergunta_destino_id: 'Nota' }, false],
  ['a deleted destination', source, { opcao_origem_id: 'yes', pergunta_destino_id: 'Cor' }, false],
  ['a comparison with 0', rated, { valor_comparacao: 0, pergunta_destino_id: 'Validade' }, true],
  ['a comparison without a value', rated, { pergunta_destino_id: 'Validade' }, false],
  ['a destination of another kind', rated, { valor_comparacao: 0, secao_destino_id: 'Fim' }, false],
])('a rule with %s counts as complete (expected: $3)', (_what, from, values, complete) => {
  expect(isRuleComplete(form, from, { ...buildEmptyRule(from), ...values })).toBe(complete);
});

it('when a rule is saved, removes the fields that belong to another type of rule', () => {
  // The name is a single space, which has to arrive as null.
  const values = { ...buildEmptyRule(source), nome: ' ', opcao_origem_id: 'yes', secao_destino_id: 'Fim' };
  expect(
    buildRuleRequest({ ...values, tipo_acao: 'MOSTRAR_SECAO', pergunta_destino_id: 'Nota' }),
  ).toMatchObject({
    nome: null,
    operador_comparacao: null,
    pergunta_destino_id: null,
    secao_destino_id: 'Fim',
  });
});

it('summarises a rule in one line, even if its option or destination was deleted', () => {
  expect(ruleSummary(form, source, rule('MOSTRAR_SECAO', 'Fim'))).toBe('Se "yes" → Mostrar seção: Fim');
  // The operator and the action are not given here, so ">=" and "Mostrar pergunta" in the expected
  // text come from the empty rule.
  const numeric = { ...buildEmptyRule(rated), valor_comparacao: 7.5, pergunta_destino_id: 'Cor' };
  // The number is written with a decimal comma. No question has the id "Cor", so the general word
  // "Destino" takes its place.
  expect(ruleSummary(form, rated, numeric)).toBe('Se valor >= 7,5 → Mostrar pergunta: Destino');
  // The option "x" does not exist either and is shown as "Opção".
  expect(ruleSummary(form, source, rule('OCULTAR_PERGUNTA', 'Nota', { opcao_origem_id: 'x' }))).toBe(
    'Se "Opção" → Ocultar pergunta: Nota',
  );
});
