/** Schemas for what a form's automation did after an execution was finished. */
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

/** Reference to an execution from another record. */
export const executionRef = record({
  id: text(null),
  numero: executionNumber,
  formulario_nome: text(null),
  /** Whether the current user may open the execution. */
  pode_acessar: flag(),
});
export type ExecutionRef = Infer<typeof executionRef>;

/** Condition of an automated action, with the answers that it was applied to. */
export const automationConditionOutcome = record({
  /** Complete sentence to show. */
  descricao: text(),
  /** PONTUACAO_FINAL if the final score was compared, RESPOSTA if an answer was. */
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
