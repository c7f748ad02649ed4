/** What a form's automation has done after an execution was finished, as timelines tell it. */
import {
  asSent,
  flag,
  list,
  needed,
  number,
  optional,
  orNull,
  type Read,
  record,
  text,
} from '../../text/data/door';
import { executionNumber } from '../../text/executionNumbers';

/** An execution that is named beside another record. */
export const executionRef = record({
  id: text(null),
  numero: executionNumber,
  formulario_nome: text(null),
  /** Worked out for whoever reads it. */
  pode_acessar: flag(),
});
export type ExecutionRef = Read<typeof executionRef>;

/** The condition of an action, with what the answers held. */
export const automationConditionOutcome = record({
  /** A finished sentence. */
  descricao: text(),
  /** PONTUACAO_FINAL or RESPOSTA */
  fonte: text(),
  operador: text(),
  pergunta_titulo: text(null),
  pergunta_tipo: optional(needed.text),
  valor_texto: optional(needed.text),
  valor_numero: optional(needed.number),
  valor_booleano: optional(needed.flag),
  valor_data: optional(needed.text),
  valor_hora: optional(needed.text),
  valor_observado: asSent,
  opcao_titulo: optional(needed.text),
  opcoes_observadas: optional(list(record({ titulo: text() }))),
});
export type AutomationConditionOutcome = Read<typeof automationConditionOutcome>;

export const automationOutcome = record({
  ordem: number(),
  tipo: text(),
  status: text(),
  formulario_nome: text(null),
  classificacao_nome: text(null),
  execucao_relacionada: orNull(executionRef),
  aguardando_convergencia: flag(),
  convergencia_liberada: flag(),
  retorno_nova_rodada: flag(),
  programacao: orNull(record({ data_programada: text(), modo: text() })),
  condicao: orNull(automationConditionOutcome),
});
export type AutomationOutcome = Read<typeof automationOutcome>;
