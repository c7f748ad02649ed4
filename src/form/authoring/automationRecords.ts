/** Automation of a form: actions that run when one of its executions is finished. */
import {
  choice,
  choiceOrUnknown,
  flag,
  type Infer,
  id,
  list,
  optional,
  record,
  required,
  text,
} from '../../text/data/schema';

/** Compares the score or an answer with a value. The question's type decides which member holds the value. */
const automationCondition = record({
  /** What is compared: PONTUACAO_FINAL or RESPOSTA. */
  fonte: text(),
  pergunta_id: optional(required.text),
  pergunta_tipo: optional(required.text),
  operador: text(),
  valor_numero: optional(required.number),
  valor_texto: optional(required.text),
  valor_booleano: optional(required.flag),
  valor_data: optional(required.text),
  valor_hora: optional(required.text),
  opcao_id: optional(required.text),
  opcao_ids: optional(list(required.text)),
});
export type AutomationCondition = Infer<typeof automationCondition>;

export type AutomationActionKind =
  'CRIAR_EXECUCAO' | 'ASSOCIAR_CLASSIFICACAO' | 'DESASSOCIAR_CLASSIFICACAO' | 'ATIVAR_ALVO' | 'INATIVAR_ALVO';

/** Rules for who gets the execution that an action creates. */
const DESIGNATION_RULES = [
  'MESMO_DESIGNADO_ORIGEM',
  'RESPONSAVEL_PRINCIPAL_ALVO',
  'USUARIO_ESPECIFICO',
  'PRIMEIRO_SUPERIOR_DISPONIVEL',
] as const;
export type DesignationRule = (typeof DESIGNATION_RULES)[number];

const SCHEDULES = ['DATA_ATUAL', 'APOS_PERIODO', 'DEFINIR_FINALIZACAO'] as const;
/** When the execution that an action creates is due. */
export const automationSchedule = choice(SCHEDULES, 'DATA_ATUAL');
export type AutomationSchedule = Infer<typeof automationSchedule>;

const PERIOD_UNITS = ['DIAS', 'DIAS_UTEIS'] as const;
export type PeriodUnit = (typeof PERIOD_UNITS)[number];

/** Members without a value must be absent: the server refuses to save null. */
const automationAction = record({
  id,
  /** Not limited to known kinds, so that saving a form keeps the kinds of newer servers. */
  tipo: text(),
  ativa: flag(true),
  programacao_modo: choiceOrUnknown(SCHEDULES, 'DATA_ATUAL'),
  /** Condition for running the action; without one it always runs. */
  condicao: optional(automationCondition),
  classificacao_id: optional(required.text),
  formulario_destino_id: optional(required.text),
  designado_regra: optional(required.choiceOrUnknown(DESIGNATION_RULES)),
  designado_usuario_id: optional(required.text),
  /** For display only; the server ignores it when saving. */
  designado_usuario_nome: optional(required.text),
  anexar_pdf_origem: optional(required.flag),
  programacao_quantidade: optional(required.number),
  programacao_unidade: optional(required.choiceOrUnknown(PERIOD_UNITS)),
  aguardar_convergencia: optional(required.flag),
  convergencia_grupo_id: optional(required.text),
  convergencia_grupo_nome: optional(required.text),
  /** Forms of the convergence group, starting with the form of this automation. */
  convergencia_participante_formulario_ids: optional(list(required.text)),
  retornar_tarefa_anterior: optional(required.flag),
});
export type AutomationAction = Infer<typeof automationAction>;

export const formAutomation = record({
  /** Missing until the automation is saved. */
  id: optional(required.text),
  ativa: flag(),
  acoes: list(automationAction),
});
export type FormAutomation = Infer<typeof formAutomation>;
