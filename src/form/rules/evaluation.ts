/**
 * Conditional rules: the answer to one question shows, hides, requires or frees others. The runner evaluates them
 * on what is being typed, the score and the finish on what is stored, and all of them do it here.
 *
 * Each rule is looked at once, in the order of the form, and the last one that fires for a target decides. Nothing
 * is repeated until it settles, so rules that point at each other in a circle do no harm.
 */
import { type AnswerIndex, chosenOptionIds, expandOptionIds, findAnswer } from '../answers';
import { activeSectionsAndQuestions, allIdsOf, canonicalId, isActiveItem } from '../formItems';
import type { FormQuestion, FormRule, FormSection, RuleAction } from '../records/formRecords';
import {
  actsOnSection,
  isKnownAction,
  ruleConditionMet,
  targetIdsOf,
  waitsForInactiveOption,
} from './conditions';

/** What the conditions of a question's rules read of its answer. */
export interface QuestionSelection {
  selectedOptionIds: ReadonlySet<string>;
  /** Empty when there is no number. */
  numericValue: string;
}

/** Sets of canonical ids. */
export interface RuleEvaluation {
  hiddenSections: Set<string>;
  /** Hidden by rules of their own: the questions of a hidden section are not listed. */
  hiddenQuestions: Set<string>;
  required: Set<string>;
  applicableQuestionIds: Set<string>;
  /** What the finish asks for: the same as `required`, which holds no question that is out of sight. */
  effectiveRequiredIds: Set<string>;
}

/** A question with those of its rules that can have an effect. */
interface RuleSource {
  question: FormQuestion;
  rules: { rule: FormRule; target: string }[];
}

/** Rules that point at inactive or missing items fall out here, as only active ones are looked up. */
function findRuleSources(sections: FormSection[], questions: FormQuestion[]): RuleSource[] {
  const sectionIds = indexCanonicalIds(sections);
  const questionIds = indexCanonicalIds(questions);
  return questions.flatMap((question) => {
    const rules = question.rules.flatMap((rule) => {
      const known = actsOnSection(rule) ? sectionIds : questionIds;
      const target = targetIdsOf(rule)
        .map((id) => known.get(id))
        .find((id) => id !== undefined);
      const isInForce = target && isActiveItem(rule) && !waitsForInactiveOption(question, rule);
      return isInForce ? [{ rule, target }] : [];
    });
    return rules.length > 0 ? [{ question, rules }] : [];
  });
}

function indexCanonicalIds(items: (FormSection | FormQuestion)[]): Map<string, string> {
  return new Map(items.flatMap((item) => allIdsOf(item).map((id) => [id, canonicalId(item)])));
}

/** What of a form its rules depend on, whatever is answered. */
export interface RuleBook {
  sections: FormSection[];
  questions: FormQuestion[];
  sources: RuleSource[];
}

export function readRules(allSections: readonly FormSection[]): RuleBook {
  const sections = activeSectionsAndQuestions(allSections);
  const questions = sections.flatMap((section) => section.questions);
  return { sections, questions, sources: findRuleSources(sections, questions) };
}

type Selections = (question: FormQuestion, id: string) => QuestionSelection;

export const evaluateConditionalRules = (sections: readonly FormSection[], selectionOf: Selections) =>
  evaluateRules(readRules(sections), selectionOf);

/** `selectionOf` is asked once for each question whose rules can have an effect. */
export function evaluateRules(
  { sections, questions, sources }: RuleBook,
  selectionOf: Selections,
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

  // what a rule may show is hidden until one does
  for (const { rule, target } of sources.flatMap((source) => source.rules)) {
    if (rule.tipo_acao === 'MOSTRAR_PERGUNTA') hiddenQuestions.add(target);
    if (rule.tipo_acao === 'MOSTRAR_SECAO') hiddenSections.add(target);
  }
  for (const { question, rules } of sources) {
    const { selectedOptionIds, numericValue } = selectionOf(question, canonicalId(question));
    for (const { rule, target } of rules) {
      const { tipo_acao } = rule;
      if (!isKnownAction(tipo_acao) || !ruleConditionMet(rule, selectedOptionIds, numericValue)) continue;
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

/** The rules as the stored answers decide them. */
export function evaluateRulesForAnswers(
  { secoes }: { secoes: readonly FormSection[] },
  answers: AnswerIndex,
): RuleEvaluation {
  return evaluateConditionalRules(secoes, (question) => {
    const answer = findAnswer(question, answers);
    return {
      selectedOptionIds: expandOptionIds(question, answer ? chosenOptionIds(question, answer) : []),
      numericValue: String(answer?.valor_numero ?? ''),
    };
  });
}
