/*
 * Checks the label texts of the diagram with two sets of terms: the default vocabulary, and one
 * with its own words for target and execution. Connections and conditions come from the `testFlow`
 * helpers, and a case overrides just the fields it is about. The expected texts are the exact
 * Portuguese ones, so a change of wording has to be made here too.
 */
import { expect, it } from 'vitest';
import type { FlowTargetAction } from '../../../form/records/processRecords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import {
  actionLabel,
  assigneeRuleLabel,
  conditionShortLabel,
  estimateLabelWidth,
  getConnectionLabel,
  targetActionLabel,
} from './flowLabels';
import { buildProcessTerms } from './processTerms';
import { flowCondition, flowConnection } from './testFlow';

const usual = buildProcessTerms(DEFAULT_VOCABULARY);
/**
 * The stray spaces and capitals are deliberate: the expected "Ativar loja" holds only if the terms
 * are trimmed and put in lower case first.
 */
const own = buildProcessTerms({
  ...DEFAULT_VOCABULARY,
  alvo: { singular: '  LOJA ', plural: 'lojas' },
  execucao: { singular: 'visita', plural: 'visitas' },
});

it('replaces the default words in the server’s labels by those of the Portal', () => {
  const labelled = (tipo_rotulo: string) =>
    actionLabel(flowConnection('AB', { tipo: 'OUTRO', tipo_rotulo }), own);
  expect(actionLabel(flowConnection('AB'), usual)).toBe('Criar execução');
  expect(labelled('Criar Execuções vinculadas')).toBe('Criar Visitas vinculadas');
  // Whole words are compared, so a longer word that contains a default term stays as it is.
  expect(labelled('Reexecução')).toBe('Reexecução');
  const action = (tipo: string, tipo_rotulo = '') => ({ tipo, tipo_rotulo }) as FlowTargetAction;
  expect(targetActionLabel(action('ATIVAR_ALVO'), own)).toBe('Ativar loja');
  expect(targetActionLabel(action('MOVER', 'Mover Alvo'), own)).toBe('Mover Loja');
  // With neither a known type nor a label, the raw type is the last resort.
  expect(targetActionLabel(action('MOVER'), own)).toBe('MOVER');
});

it.each([
  ['RESPONSAVEL_PRINCIPAL_ALVO', '', 'Responsável principal da loja'],
  ['OUTRA', 'Supervisor do alvo', 'Supervisor da loja'],
  ['OUTRA', 'Alvo mais próximo', 'Loja mais próximo'],
  ['OUTRA', '', 'OUTRA'],
])('the assignee rule %s, named "%s" by the server, is shown as "%s"', (regra, regra_rotulo, label) => {
  const nobody = { usuario_id: '', usuario_nome: '', usuario_codigo: '' };
  expect(assigneeRuleLabel({ regra, regra_rotulo, ...nobody }, own)).toBe(label);
});

// In the second case "Sim" is only the start of "Simples", so the ending stays, while the opening
// quote goes with the prefix. The titles of 18 and 19 letters lie on either side of the length
// limit.
it.each([
  ["Resposta 'Aprovado' = Sim", '', 'Aprovado'],
  ['Resposta "Cor" = Simples', '', 'Cor" = Simples'],
  ['', 'Motivo da REJEIÇÃO', 'Reavaliação'],
  ['', 'Teste de firmware', 'Falha em Carga'],
  ['', 'Com dezoito letras', 'Com dezoito letras'],
  ['', 'Com dezenove letras', 'Com dezenove let…'],
  ['', '', 'Condicional'],
])('shortens the condition "%s" of the question "%s" to "%s"', (descricao, pergunta_titulo, label) => {
  const condicao = flowCondition({ descricao, pergunta_titulo });
  expect(conditionShortLabel(flowConnection('AB', { condicao }))).toBe(label);
});

// Lanes count from 0 but labels from 1, so lane 1 reads "R2". A loop without the return flag
// ignores its lane.
it('labels a connection back to an earlier stage with a number, and a forbidden loop with a warning', () => {
  const condicao = flowCondition({ descricao: "Resposta 'Refazer' = Sim" });
  const back = { is_ciclo: true, retornar_tarefa_anterior: true };
  expect(getConnectionLabel(flowConnection('BA', back), usual, 1)).toBe('[R2] ↺ Retorno');
  expect(getConnectionLabel(flowConnection('BA', { ...back, condicao }), usual, 0)).toBe('[R1] ⚡ Refazer');
  expect(getConnectionLabel(flowConnection('BB', { is_ciclo: true }), usual)).toBe('↺ Auto-ciclo');
  expect(getConnectionLabel(flowConnection('BA', { is_ciclo: true }), usual, 2)).toContain(
    'Ciclo não autorizado',
  );
  expect(getConnectionLabel(flowConnection('AB', { condicao }), usual)).toBe('⚡ Condição');
});

// 4 letters give 54 and are raised to 104; 40 give 256 + 28 = 284; 60 give 412 and are cut to 340.
it('estimates the width of a label by its length', () => {
  expect([4, 40, 60].map((length) => estimateLabelWidth('x'.repeat(length)))).toEqual([104, 284, 340]);
});
