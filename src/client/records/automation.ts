/** What a form's automation has done after an execution was finished, as timelines tell it. */
import {
  flag,
  type Infer,
  list,
  number,
  optional,
  orNull,
  record,
  required,
  text,
  unchecked,
} from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';

/** An execution that is named beside another record. */
export const executionRef = record({
  id: text(null),
  numero: executionNumber,
  formulario_nome: text(null),
  /** Worked out for whoever reads it. */
  pode_acessar: flag(),
});
export type ExecutionRef = Infer<typeof executionRef>;

/** The condition of an action, with what the answers held. */
export const automationConditionOutcome = record({
  /** A finished sentence. */
  descricao: text(),
  /** PONTUACAO_FINAL or RESPOSTA */
  fonte: text(),
  operador: text(),
  pergunta_titulo: text(null),
  pergunta_tipo: optional(required.text),
  valor_texto: optional(required.text),
  valor_numero: optional(required.number),
  valor_booleano: optional(required.flag),
  valor_data: optional(required.text),
  valor_hora: optional(required.text),
  valor_observado: unchecked,
  opcao_titulo: optional(required.text),
  opcoes_observadas: optional(list(record({ titulo: text() }))),
});
export type AutomationConditionOutcome = Infer<typeof automationConditionOutcome>;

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
export type AutomationOutcome = Infer<typeof automationOutcome>;
