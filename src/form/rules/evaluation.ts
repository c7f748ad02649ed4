/**
 * Evaluates conditional rules: depending on the answer to one question, others are shown, hidden, required or optional.
 * The runner uses this for drafts, the score and the finish for stored answers.
 *
 * Each rule is evaluated once, in the order of the form, and the last one that applies to a target decides. Rules that
 * refer to each other in a circle are harmless, as no rule is evaluated again.
 */
import {
  type AnswerIndex,
  chosenOptionIds,
  findAnswer,
  getAllIdsOfChosenOptions,
  type StoredAnswer,
} from '../answers';
import { activeSectionsAndQuestions, allIdsOf, canonicalId, isActiveItem } from '../formItems';
import type { FormQuestion, FormRule, FormSection, RuleAction } from '../records/formRecords';
import {
  isKnownRuleAction,
  isSectionRule,
  ruleConditionMet,
  ruleDependsOnInactiveOption,
  ruleTargetIds,
} from './conditions';

/** Parts of an answer that the conditions of rules compare. */
export interface QuestionSelection {
  selectedOptionIds: ReadonlySet<string>;
  /** Empty or "NaN" if the answer has no number. */
  numericValue: string;
}

/** All sets contain ids of the editable form. */
export interface RuleEvaluation {
  hiddenSections: Set<string>;
  /** Questions that rules hide individually. Questions of a hidden section are not listed. */
  hiddenQuestions: Set<string>;
  required: Set<string>;
  applicableQuestionIds: Set<string>;
  /** Answers that are required to finish: the same as `required`, which never contains hidden questions. */
  effectiveRequiredIds: Set<string>;
}

/** A question with those of its rules that can have an effect. */
interface QuestionRules {
  question: FormQuestion;
  rules: { rule: FormRule; target: string }[];
}

/** Leaves out rules that affect an inactive or missing item, as only active items are looked up. */
function groupEffectiveRulesByQuestion(sections: FormSection[], questions: FormQuestion[]): QuestionRules[] {
  const sectionIds = mapItemIdsToCanonicalIds(sections);
  const questionIds = mapItemIdsToCanonicalIds(questions);
  return questions.flatMap((question) => {
    const rules = question.rules.flatMap((rule) => {
      const known = isSectionRule(rule) ? sectionIds : questionIds;
      const target = ruleTargetIds(rule)
        .map((id) => known.get(id))
        .find((id) => id !== undefined);
      const isInForce = target && isActiveItem(rule) && !ruleDependsOnInactiveOption(question, rule);
      return isInForce ? [{ rule, target }] : [];
    });
    return rules.length > 0 ? [{ question, rules }] : [];
  });
}

function mapItemIdsToCanonicalIds(items: (FormSection | FormQuestion)[]): Map<string, string> {
  return new Map(items.flatMap((item) => allIdsOf(item).map((id) => [id, canonicalId(item)])));
}

/** A form's active items and rules, prepared once because they don't change with the answers. */
export interface PreparedRules {
  sections: FormSection[];
  questions: FormQuestion[];
  sources: QuestionRules[];
}

export function collectActiveItemsAndRules(allSections: readonly FormSection[]): PreparedRules {
  const sections = activeSectionsAndQuestions(allSections);
  const questions = sections.flatMap((section) => section.questions);
  return { sections, questions, sources: groupEffectiveRulesByQuestion(sections, questions) };
}

type GetSelection = (question: FormQuestion, id: string) => QuestionSelection;

export const evaluateConditionalRules = (sections: readonly FormSection[], selectionOf: GetSelection) =>
  evaluateRules(collectActiveItemsAndRules(sections), selectionOf);

/** Calls `selectionOf` once for each question whose rules can have an effect. */
export function evaluateRules(
  { sections, questions, sources }: PreparedRules,
  selectionOf: GetSelection,
): RuleEvaluation {
  const hiddenSections = new Set<string>();
  const hiddenQuestions = new Set<string>();
  const required = new Set(questions.filter((question) => question.obrigatoria).map(canonicalId));
  const effects: Record<RuleAction, (target: string) => void> = {
    MOSTRAR_PERGUNTA: (target) => hiddenQuestions.delete(target),
    OCULTAR_PERGUNTA: (target) => hiddenQuestions.add(target),
    MOSTRAR_SECAO: (target) => hiddenSections.delete(target),
    OCULTAR_SECAO: (target) => hiddenSections.add(target),
    OBRIGAR_PERGUNTA: (target) => required.add(target),
    DESOBRIGAR_PERGUNTA: (target) => required.delete(target),
  };

  // items with a "show" rule stay hidden until such a rule applies
  for (const { rule, target } of sources.flatMap((source) => source.rules)) {
    if (rule.tipo_acao === 'MOSTRAR_PERGUNTA') hiddenQuestions.add(target);
    if (rule.tipo_acao === 'MOSTRAR_SECAO') hiddenSections.add(target);
  }
  for (const { question, rules } of sources) {
    const { selectedOptionIds, numericValue } = selectionOf(question, canonicalId(question));
    for (const { rule, target } of rules) {
      const { tipo_acao } = rule;
      if (!isKnownRuleAction(tipo_acao) || !ruleConditionMet(rule, selectedOptionIds, numericValue)) continue;
      effects[tipo_acao](target);
    }
  }

  const applicableQuestionIds = new Set<string>();
  for (const section of sections) {
    const isSectionHidden = hiddenSections.has(canonicalId(section));
    for (const id of section.questions.map(canonicalId)) {
      if (isSectionHidden || hiddenQuestions.has(id)) required.delete(id);
      else applicableQuestionIds.add(id);
    }
  }
  return { hiddenSections, hiddenQuestions, required, applicableQuestionIds, effectiveRequiredIds: required };
}

export function evaluateRulesForAnswers(
  { secoes }: { secoes: readonly FormSection[] },
  answers: AnswerIndex,
): RuleEvaluation {
  return evaluateConditionalRules(secoes, (question) => {
    const answer = findAnswer(question, answers);
    return {
      selectedOptionIds: getAllIdsOfChosenOptions(question, answer ? chosenOptionIds(question, answer) : []),
      numericValue: String(answer?.valor_numero ?? ''),
    };
  });
}

/** Marks the sections and questions that rules hide for these answers with `aplicavel` false, and all others with true. */
export function markApplicableItems(
  secoes: readonly FormSection[],
  answers: readonly StoredAnswer[],
): FormSection[] {
  const answerIndex = new Map(answers.map((answer) => [answer.pergunta_id, answer]));
  const { hiddenSections, applicableQuestionIds } = evaluateRulesForAnswers({ secoes }, answerIndex);
  return secoes.map((section) => ({
    ...section,
    aplicavel: !hiddenSections.has(canonicalId(section)),
    questions: section.questions.map((question) => ({
      ...question,
      aplicavel: applicableQuestionIds.has(canonicalId(question)),
    })),
  }));
}
