/**
 * Decides whether the phone can evaluate a form's rules offline. Newer servers may send actions or conditions that this
 * version doesn't know, or rules in unknown places: such forms need a connection.
 */
import { isRecord } from '../../text/data/records';
import {
  activeSectionsAndQuestions,
  allIdsOf,
  findActiveOption,
  isActiveItem,
  isYesOrNo,
} from '../formItems';
import { answerKindOf, questionTypeTraits } from '../questionTypes';
import type { FormQuestion, FormRule, FormSection, FormSnapshot } from '../records/formRecords';
import {
  isKnownRuleAction,
  isKnownRuleOperator,
  isSectionRule,
  ruleDependsOnInactiveOption,
  ruleTargetIds,
} from './conditions';

/** Malformed rules count as active. */
export function carriesNoActiveRule(item: unknown): boolean {
  // A value that is no record, such as a missing `formulario`, can hold no rules and passes.
  if (!isRecord(item)) return true;
  // Both keys must pass. A missing key, null or an empty list is fine, but a value of another kind
  // fails, and so does a rule unless its `ativa` is exactly false.
  return [item.rules, item.regras].every(
    (rules) =>
      rules == null ||
      (Array.isArray(rules) && rules.every((rule: unknown) => isRecord(rule) && rule.ativa === false)),
  );
}

/**
 * Looks at the form, its `formulario`, and the sections and questions that
 * `activeSectionsAndQuestions` returns. One active rule at any of these levels is enough.
 */
export function formHasActiveRules(form: Partial<FormSnapshot>, sections: FormSection[]): boolean {
  const activeSections = activeSectionsAndQuestions(sections);
  const questions = activeSections.flatMap((section) => section.questions);
  return ![form, form.formulario, ...activeSections, ...questions].every(carriesNoActiveRule);
}

/** Ids of a form's sections and questions, to look up what a rule affects. */
interface ItemIds {
  sections: ReadonlySet<string>;
  questions: ReadonlySet<string>;
}

/**
 * An item is entered under each id that `allIdsOf` gives for it, so a rule can name it by any of
 * them.
 */
const collectItemIds = (sections: FormSection[], questions: FormQuestion[]): ItemIds => ({
  sections: new Set(sections.flatMap(allIdsOf)),
  questions: new Set(questions.flatMap(allIdsOf)),
});

/**
 * Questions of an inactive section count as inactive even if they are active themselves, because
 * they go with their section.
 */
function collectInactiveItemIds(sections: FormSection[]): ItemIds {
  const isInactive = (item: FormSection | FormQuestion) => !isActiveItem(item);
  const questions = sections.flatMap((section) =>
    isInactive(section) ? section.questions : section.questions.filter(isInactive),
  );
  return collectItemIds(sections.filter(isInactive), questions);
}

/**
 * Section rules are looked up among section ids and other rules among question ids, so an id that
 * occurs in both can't be mixed up. One matching target is enough.
 */
function includesTargetOfRule(ids: ItemIds, rule: FormRule): boolean {
  const known = isSectionRule(rule) ? ids.sections : ids.questions;
  return ruleTargetIds(rule).some((id) => known.has(id));
}

/** Whether the rule has no effect because it depends on an inactive item. */
export function isRuleOrphaned(inactive: ItemIds, source: FormQuestion, rule: FormRule): boolean {
  return includesTargetOfRule(inactive, rule) || ruleDependsOnInactiveOption(source, rule);
}

/**
 * Tells whether the source question, as it is now, can still meet the kind of condition that the
 * rule states.
 */
function isRuleConditionSupportedOffline(source: FormQuestion, rule: FormRule): boolean {
  const { kind, valueField } = questionTypeTraits(source.tipo_pergunta_codigo);
  // A numeric condition needs a question that stores a number. A comparison value of 0 is
  // accepted, as the check is for null and not for a falsy value.
  if (rule.tipo_condicao === 'NUMERICO') {
    return (
      valueField === 'valor_numero' &&
      isKnownRuleOperator(rule.operador_comparacao) &&
      rule.valor_comparacao !== null
    );
  }
  if (rule.tipo_condicao !== 'OPCAO') return false;
  // The snapshot id is tried if no active option has the first id.
  const option =
    findActiveOption(source, rule.opcao_origem_id) ?? findActiveOption(source, rule.opcao_origem_snapshot_id);
  if (!option || kind !== 'choice') return false;
  // A boolean answer names no option, so the option's description must tell whether it stands for
  // yes or no.
  return valueField !== 'valor_booleano' || isYesOrNo(option.descricao);
}

/** Whether no answer can meet an active rule any more, as the question's type was changed or its option deleted. */
export const isRuleImpossible = (source: FormQuestion, rule: FormRule) =>
  isActiveItem(rule) &&
  answerKindOf(source) !== null &&
  !ruleDependsOnInactiveOption(source, rule) &&
  !isRuleConditionSupportedOffline(source, rule);

export function isRuleSupportedOffline(
  rule: FormRule,
  source: FormQuestion,
  active: ItemIds,
  inactive: ItemIds,
): boolean {
  // A rule that names no source leaves this list empty and passes the check below: the question
  // that carries the rule is its source.
  const namedSources = [rule.pergunta_origem_id, rule.pergunta_origem_snapshot_id].filter((id) => id != null);
  if (!isKnownRuleAction(rule.tipo_acao)) return false;
  if (!namedSources.every((id) => allIdsOf(source).includes(id))) return false;
  // This comes before the check of target and condition: a rule without effect needs no
  // evaluation, so it can't make the form unsupported.
  if (isRuleOrphaned(inactive, source, rule)) return true;
  // A target in neither set is unknown to the phone, which makes the rule unsupported.
  return includesTargetOfRule(active, rule) && isRuleConditionSupportedOffline(source, rule);
}

export function isRuleSetSupportedOffline(form: Partial<FormSnapshot>, sections: FormSection[]): boolean {
  const activeSections = activeSectionsAndQuestions(sections);
  // Offline, rules are evaluated for questions alone. An active rule on the form or on a section
  // therefore makes the whole form unsupported.
  if (![form, form.formulario, ...activeSections].every(carriesNoActiveRule)) return false;
  const questions = activeSections.flatMap((section) => section.questions);
  const active = collectItemIds(activeSections, questions);
  const inactive = collectInactiveItemIds(form.secoes ?? sections);
  return questions.every((question) =>
    question.rules
      .filter(isActiveItem)
      .every((rule) => isRuleSupportedOffline(rule, question, active, inactive)),
  );
}
