/*
 * Checks the sentences and conditions of automations as a user would read them. Each case states
 * only the fields that matter, which are laid over a basic record and passed through the client's
 * schema before they are described. Sentences are joined into one string, so the cases check the
 * text but not which parts become links.
 */
import { describe, expect, it } from 'vitest';
import {
  type AutomationConditionOutcome,
  type AutomationOutcome,
  automationConditionOutcome,
  automationOutcome,
} from '../../../../client/records/automation';
import { parse } from '../../../../text/data/schema';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { toPortalWords } from '../../vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../vocabulary/vocabulary';
import { describeAutomationAction } from './describeAutomationAction';
import { formatAutomationCondition } from './formatAutomationCondition';

/**
 * Basis of the sentence cases: a finished creation that is scheduled but has no related execution.
 */
const created = {
  tipo: 'CRIAR_EXECUCAO',
  status: 'CONCLUIDO',
  formulario_nome: 'Vistoria',
  programacao: { data_programada: '2026-03-05', modo: 'DIAS' },
};
/**
 * The number 12 appears as “000012” in the expected sentences.
 */
const related = { id: 'e1', numero: 12, formulario_nome: 'Vistoria', pode_acessar: true };
/**
 * The expected sentences say just “Piso = Ruim”, as the leading word “Resposta” is removed.
 */
const because = { descricao: 'Resposta Piso = Ruim' };

function sentenceOf(change: object, words = DEFAULT_VOCABULARY): string {
  // The spread replaces whole fields: a case that gives `programacao` must give both its date and
  // its mode, and null removes the schedule.
  const action = parse(automationOutcome, { ...created, ...change }) as AutomationOutcome;
  return describeAutomationAction(action, toPortalWords(words))
    .map((part) => (typeof part === 'string' ? part : formatExecutionNumber(part.numero)))
    .join('');
}

describe('the creation of an execution by an automation', () => {
  // The cases cover each branch of a creation. The same date is told as 05/03/2026 with the mode
  // DIAS but left out with DATA_ATUAL. The waiting case has a related execution that must not
  // appear in its sentence.
  it.each<[string, object]>([
    ['Criou 000012. Programada para 05/03/2026.', { execucao_relacionada: related }],
    ['Criou a Execução — Vistoria.', { programacao: { data_programada: '2026-03-05', modo: 'DATA_ATUAL' } }],
    ['Não foi possível criar a Execução.', { status: 'FALHOU', formulario_nome: null, programacao: null }],
    [
      'Retorno para Vistoria: criou 000012.',
      { retorno_nova_rodada: true, execucao_relacionada: related, programacao: null },
    ],
    [
      'A automação criará a próxima Execução — Vistoria após a conclusão das execuções relacionadas. Condição: Piso = Ruim.',
      { status: 'AGUARDANDO_CONVERGENCIA', execucao_relacionada: related, condicao: because },
    ],
    [
      'A automação criou 000012 após a conclusão das execuções relacionadas. Condição: Piso = Ruim. Programada para 05/03/2026.',
      { convergencia_liberada: true, execucao_relacionada: related, condicao: because },
    ],
  ])('describes an execution created by an automation as “%s”', (sentence, change) => {
    expect(sentenceOf(change)).toBe(sentence);
  });
});

it('describes what an automation did to a target in the Portal’s own words', () => {
  // The singular is in capitals on purpose for this check: the sentence must contain “Loja”, not
  // “LOJA”.
  const words = { ...DEFAULT_VOCABULARY, alvo: { singular: 'LOJA', plural: 'Lojas' } };
  expect(sentenceOf({ tipo: 'INATIVAR_ALVO' }, words)).toBe('Inativou a Loja.');
  expect(sentenceOf({ tipo: 'ASSOCIAR_CLASSIFICACAO', status: 'FALHOU', classificacao_nome: 'Ouro' })).toBe(
    'Não foi possível associar a Classificação “Ouro”.',
  );
});

// Edge cases: “Respostas” must survive, as only the separate word “Resposta” is removed; an
// observed `false` must read “Não” instead of counting as missing; and an empty list of options
// must give no text at all, even though `valor_texto` is set.
it.each<[string, object]>([
  ['Respostas demais', { descricao: 'Respostas demais' }],
  ['Pontuação final LTE 7', { fonte: 'PONTUACAO_FINAL', operador: 'LTE', valor_numero: 7 }],
  ['Piso ≠ Não', { pergunta_tipo: 'SIM_NAO', operador: 'NE', valor_observado: false }],
  ['Piso contém A, B', { operador: 'CONTAINS', opcoes_observadas: [{ titulo: 'A' }, { titulo: 'B' }] }],
  ['', { operador: 'EQ', opcoes_observadas: [], valor_texto: 'x' }],
])('describes the condition of an automation as "%s"', (text, condition) => {
  // The spread comes last, so the case about the final score can replace the source RESPOSTA.
  const answered = { fonte: 'RESPOSTA', pergunta_titulo: 'Piso', ...condition };
  const told = parse(automationConditionOutcome, answered) as AutomationConditionOutcome;
  expect(formatAutomationCondition(told)).toBe(text);
});
