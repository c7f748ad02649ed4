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

type Drafts = Readonly<Record<string, AnswerDraft>>;

interface OpenForm {
  rules: RuleBook;
  /** What hasn't changed stays the same object and needn't be drawn again. */
  last?: { drafts: Drafts; state: RuleVisibilityState };
}

/** The rules are asked again after every letter, while the form stays as it is. */
const openForms = new WeakMap<readonly FormSection[], OpenForm>();

export function evaluateRunnerRules(sections: readonly FormSection[], drafts: Drafts): RuleVisibilityState {
  const form: OpenForm = openForms.get(sections) ?? { rules: readRules(sections) };
  openForms.set(sections, form);
  const { rules, last } = form;
  const asked = rules.sources.map(({ question }) => question.id);
  // most letters are typed where no rule looks, and mustn't wait for them
  if (last && asked.every((id) => drafts[id] === last.drafts[id])) return last.state;

  const result = evaluateRules(rules, (question) => {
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
  form.last = { drafts, state: last && isSameState(last.state, state) ? last.state : state };
  return form.last.state;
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
