/** Evaluates which sections and questions are shown, and which answers are required, while the user types. */
import { parseTypedNumber } from '../../text/numbers';
import { canonicalId } from '../formItems';
import type { FormQuestion, FormSection } from '../records/formRecords';
import { collectActiveItemsAndRules, evaluateRules, type PreparedRules } from '../rules/evaluation';
import type { AnswerDraft } from './answerDraft';
import { draftSelectedOptionIds } from './draftContent';
import { emptyAnswerDraft } from './draftValues';

/** Each set contains the `id` of sections or questions. */
export interface RuleVisibilityState {
  hiddenSections: ReadonlySet<string>;
  /** Questions that rules hide individually. Questions of a hidden section are not listed. */
  hiddenQuestions: ReadonlySet<string>;
  /** Never contains hidden questions. */
  required: ReadonlySet<string>;
}

type Drafts = Readonly<Record<string, AnswerDraft>>;

interface CachedRules {
  rules: PreparedRules;
  /** The screen shows two states of a form at a time: each must get its own result again, or React renders forever. */
  results: WeakMap<Drafts, RuleVisibilityState>;
  /** Latest result, reused for other drafts while it stays the same, so that React doesn't render again. */
  last?: { drafts: Drafts; state: RuleVisibilityState };
}

/** Cache by form: rules are evaluated after every keystroke, while the form stays the same. */
const rulesCache = new WeakMap<readonly FormSection[], CachedRules>();

export function evaluateRunnerRules(sections: readonly FormSection[], drafts: Drafts): RuleVisibilityState {
  const form = rulesCache.get(sections) ?? {
    rules: collectActiveItemsAndRules(sections),
    results: new WeakMap(),
  };
  rulesCache.set(sections, form);
  const known = form.results.get(drafts);
  if (known) return known;
  const state = evaluateChangedDrafts(sections, drafts, form);
  form.results.set(drafts, state);
  form.last = { drafts, state };
  return state;
}

function evaluateChangedDrafts(
  sections: readonly FormSection[],
  drafts: Drafts,
  { rules, last }: CachedRules,
): RuleVisibilityState {
  const sourceIds = rules.sources.map(({ question }) => question.id);
  // skip the evaluation if the answers on which rules depend haven't changed
  if (last && sourceIds.every((id) => drafts[id] === last.drafts[id])) return last.state;

  const result = evaluateRules(rules, (question) => {
    const draft = drafts[question.id] ?? emptyAnswerDraft(question);
    return {
      selectedOptionIds: draftSelectedOptionIds(question, draft),
      numericValue: String(parseTypedNumber(draft.number)),
    };
  });
  const questions = sections.flatMap((section) => section.questions);
  const state: RuleVisibilityState = {
    hiddenSections: findItemIdsByCanonicalId(sections, result.hiddenSections),
    hiddenQuestions: findItemIdsByCanonicalId(questions, result.hiddenQuestions),
    required: findItemIdsByCanonicalId(questions, result.required),
  };
  return last && isSameVisibility(last.state, state) ? last.state : state;
}

/** Converts the canonical ids that rules use to the ids in this execution's form. */
function findItemIdsByCanonicalId(
  items: readonly (FormSection | FormQuestion)[],
  canonicalIds: ReadonlySet<string>,
): ReadonlySet<string> {
  return new Set(items.filter((item) => canonicalIds.has(canonicalId(item))).map(({ id }) => id));
}

function isSameVisibility(one: RuleVisibilityState, other: RuleVisibilityState): boolean {
  return (['hiddenSections', 'hiddenQuestions', 'required'] as const).every(
    (set) => one[set].size === other[set].size && [...one[set]].every((id) => other[set].has(id)),
  );
}
