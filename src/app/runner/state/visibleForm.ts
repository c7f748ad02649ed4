/** Finds the sections, pages and questions that are visible with the present answers. */
import { compareByOrderThenId, paginateSections } from '../../../form/filling/pages';
import { evaluateRunnerRules, type RuleVisibilityState } from '../../../form/filling/runnerRules';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { RunnerState } from './runnerState';

export interface VisibleForm {
  rules: RuleVisibilityState;
  /** The visible sections, in the order of the form, with their visible questions only. */
  sections: FormSection[];
  pages: FormSection[][];
}

/** Cache by the result of the rules, which belongs to one form: components need it after each keystroke. */
const visibleForms = new WeakMap<RuleVisibilityState, VisibleForm>();

/** Returns the same object until an answer shows or hides something. */
export function getVisibleForm({ sections, drafts }: Pick<RunnerState, 'sections' | 'drafts'>): VisibleForm {
  const rules = evaluateRunnerRules(sections, drafts);
  const visibleForm = visibleForms.get(rules) ?? buildVisibleForm(sections, rules);
  visibleForms.set(rules, visibleForm);
  return visibleForm;
}

function buildVisibleForm(sections: readonly FormSection[], rules: RuleVisibilityState): VisibleForm {
  const visible = sections
    .filter(({ id }) => !rules.hiddenSections.has(id))
    .sort(compareByOrderThenId)
    .map((section) => ({
      ...section,
      questions: section.questions
        .filter(({ id }) => !rules.hiddenQuestions.has(id))
        .sort(compareByOrderThenId),
    }));
  return { rules, sections: visible, pages: paginateSections(visible) };
}

/** Lists questions that a rule hides, as mistakes in their answers must not block the worker. */
export function listHiddenQuestions(state: Pick<RunnerState, 'sections' | 'drafts'>): FormQuestion[] {
  const { hiddenSections, hiddenQuestions: hidden } = getVisibleForm(state).rules;
  return state.sections.flatMap((section) =>
    section.questions.filter(({ id }) => hiddenSections.has(section.id) || hidden.has(id)),
  );
}

/** Limits the index to the existing pages, as answers may hide the last ones. */
export const clampPageIndex = ({ pages }: Pick<VisibleForm, 'pages'>, pageIndex: number) =>
  Math.max(0, Math.min(pageIndex, pages.length - 1));

/** Returns the new index of the present page, as an answer may show or hide pages before it. */
export function pageIndexAfterAnswer(
  { sections, drafts, pageIndex }: Pick<RunnerState, 'sections' | 'drafts' | 'pageIndex'>,
  answered: RunnerState['drafts'],
): number {
  const before = getVisibleForm({ sections, drafts });
  const after = getVisibleForm({ sections, drafts: answered });
  if (after === before) return pageIndex;
  const currentSections = before.pages[clampPageIndex(before, pageIndex)]?.map(({ id }) => id) ?? [];
  const index = after.pages.findIndex((page) => page.some(({ id }) => currentSections.includes(id)));
  return index < 0 ? pageIndex : index;
}
