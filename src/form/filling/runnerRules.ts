/** Which sections and questions are shown, and which answers required, for what has been entered so far. */
import { readTypedNumber } from '../../text/numbers';
import { canonicalId } from '../formItems';
import type { FormQuestion, FormSection } from '../records/formRecords';
import { evaluateRules, type RuleBook, readRules } from '../rules/evaluation';
import type { AnswerDraft } from './answerDraft';
import { draftSelectedOptionIds } from './draftContent';
import { emptyAnswerDraft } from './draftValues';

/** Each set holds the `id` of sections or questions. */
export interface RuleVisibilityState {
  hiddenSections: ReadonlySet<string>;
  /** Hidden by rules of their own: the questions of a hidden section are not listed. */
  hiddenQuestions: ReadonlySet<string>;
  /** Nothing that is hidden. */
  required: ReadonlySet<string>;
}

interface OpenForm {
  rules: RuleBook;
  /** What hasn't changed stays the same object and needn't be drawn again. */
  last?: RuleVisibilityState;
}

/** The rules are asked again after every letter, while the form stays as it is. */
const openForms = new WeakMap<readonly FormSection[], OpenForm>();

export function evaluateRunnerRules(
  sections: readonly FormSection[],
  drafts: Readonly<Record<string, AnswerDraft>>,
): RuleVisibilityState {
  const form = openForms.get(sections) ?? { rules: readRules(sections) };
  openForms.set(sections, form);
  const result = evaluateRules(form.rules, (question) => {
    const draft = drafts[question.id] ?? emptyAnswerDraft(question);
    return {
      selectedOptionIds: draftSelectedOptionIds(question, draft),
      numericValue: String(readTypedNumber(draft.number)),
    };
  });
  const questions = sections.flatMap((section) => section.questions);
  const state: RuleVisibilityState = {
    hiddenSections: ownIds(sections, result.hiddenSections),
    hiddenQuestions: ownIds(questions, result.hiddenQuestions),
    required: ownIds(questions, result.required),
  };
  if (!form.last || !isSameState(form.last, state)) form.last = state;
  return form.last;
}

/** Rules name items as the living form does; the screen knows them by the ids that they have in this execution. */
function ownIds(
  items: readonly (FormSection | FormQuestion)[],
  canonicalIds: ReadonlySet<string>,
): ReadonlySet<string> {
  return new Set(items.filter((item) => canonicalIds.has(canonicalId(item))).map(({ id }) => id));
}

function isSameState(one: RuleVisibilityState, other: RuleVisibilityState): boolean {
  return (['hiddenSections', 'hiddenQuestions', 'required'] as const).every(
    (set) => one[set].size === other[set].size && [...one[set]].every((id) => other[set].has(id)),
  );
}
