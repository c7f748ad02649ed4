/** Labels of conditional rules in the form builder. */
import type { RuleAction, RuleOperator } from '../records/formRecords';

const ACTION_LABELS: Record<RuleAction, string> = {
  MOSTRAR_PERGUNTA: 'Mostrar pergunta',
  OCULTAR_PERGUNTA: 'Ocultar pergunta',
  MOSTRAR_SECAO: 'Mostrar seção',
  OCULTAR_SECAO: 'Ocultar seção',
  OBRIGAR_PERGUNTA: 'Tornar pergunta obrigatória',
  DESOBRIGAR_PERGUNTA: 'Tornar pergunta opcional',
};

const OPERATORS: Record<RuleOperator, { label: string; sign: string }> = {
  EQ: { label: 'Igual a', sign: '=' },
  NE: { label: 'Diferente de', sign: '≠' },
  GT: { label: 'Maior que', sign: '>' },
  GTE: { label: 'Maior ou igual a', sign: '>=' },
  LT: { label: 'Menor que', sign: '<' },
  LTE: { label: 'Menor ou igual a', sign: '<=' },
};

/** Choices in the order in which they are offered. */
export const RULE_ACTION_CHOICES = Object.entries(ACTION_LABELS).map(([value, label]) => ({ value, label }));
export const RULE_OPERATOR_CHOICES = Object.entries(OPERATORS).map(([value, { label }]) => ({
  value,
  label,
}));

/** Returns the code itself for an unknown action of a newer server. */
export const ruleActionLabel = (action: string): string =>
  (ACTION_LABELS as Partial<Record<string, string>>)[action] ?? action;

export const ruleOperatorSign = (operator: string): string =>
  (OPERATORS as Partial<Record<string, { sign: string }>>)[operator]?.sign ?? operator;
