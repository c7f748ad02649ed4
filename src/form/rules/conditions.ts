/** Evaluates a single conditional rule: what it affects, and whether its condition is met. */
import { allIdsOf, isActiveItem } from '../formItems';
import {
  type FormQuestion,
  type FormRule,
  RULE_OPERATORS,
  type RuleAction,
  type RuleOperator,
} from '../records/formRecords';
import { roundDecimalHalfUp } from '../scores/decimals';

type OptionalId = string | null | undefined;

export const RULE_ACTIONS: readonly RuleAction[] = [
  'MOSTRAR_PERGUNTA',
  'OCULTAR_PERGUNTA',
  'OBRIGAR_PERGUNTA',
  'DESOBRIGAR_PERGUNTA',
  'MOSTRAR_SECAO',
  'OCULTAR_SECAO',
];

/** Newer servers may send unknown actions, which have no effect. */
export const isKnownRuleAction = (action: string): action is RuleAction =>
  RULE_ACTIONS.some((known) => known === action);

const COMPARISONS: Readonly<Record<RuleOperator, (answer: number, expected: number) => boolean>> = {
  EQ: (answer, expected) => answer === expected,
  NE: (answer, expected) => answer !== expected,
  GT: (answer, expected) => answer > expected,
  GTE: (answer, expected) => answer >= expected,
  LT: (answer, expected) => answer < expected,
  LTE: (answer, expected) => answer <= expected,
};

export const isKnownRuleOperator = (operator: string | null): operator is RuleOperator =>
  RULE_OPERATORS.some((known) => known === operator);

export const isSectionRule = ({ tipo_acao }: Pick<FormRule, 'tipo_acao'>) =>
  tipo_acao === 'MOSTRAR_SECAO' || tipo_acao === 'OCULTAR_SECAO';

/** Ids of the section or question that the rule affects, starting with that of the editable form. */
export function ruleTargetIds(rule: FormRule): string[] {
  const ids: OptionalId[] = isSectionRule(rule)
    ? [rule.secao_destino_id, rule.secao_destino_snapshot_id]
    : [rule.pergunta_destino_id, rule.pergunta_destino_snapshot_id];
  return ids.filter((id) => id != null);
}

/**
 * Rules that depend on an inactive option are ignored: it can't be chosen any more, although old answers may contain
 * it.
 */
export function ruleDependsOnInactiveOption(source: FormQuestion, rule: FormRule): boolean {
  if (rule.tipo_condicao !== 'OPCAO') return false;
  const optionIds: OptionalId[] = [rule.opcao_origem_id, rule.opcao_origem_snapshot_id];
  return source.options.some(
    (option) => !isActiveItem(option) && allIdsOf(option).some((id) => optionIds.includes(id)),
  );
}

type RuleCondition = Pick<
  FormRule,
  | 'tipo_condicao'
  | 'opcao_origem_id'
  | 'opcao_origem_snapshot_id'
  | 'operador_comparacao'
  | 'valor_comparacao'
>;

export function ruleConditionMet(
  rule: RuleCondition,
  selectedOptionIds: ReadonlySet<string>,
  numericText: string,
): boolean {
  if (rule.tipo_condicao !== 'NUMERICO') {
    const optionIds: OptionalId[] = [rule.opcao_origem_id, rule.opcao_origem_snapshot_id];
    return optionIds.some((id) => id != null && selectedOptionIds.has(id));
  }
  const { operador_comparacao: operator, valor_comparacao: expected } = rule;
  const typed = numericText.trim().replace(',', '.');
  const answer = Number(typed);
  if (!typed || !Number.isFinite(answer) || !isKnownRuleOperator(operator) || expected === null) return false;
  return COMPARISONS[operator](roundDecimalHalfUp(answer, 4), expected);
}
