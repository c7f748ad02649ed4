/** Which sections, pages and questions the rules show for what has been entered so far. */
import { compareByOrderThenId, paginateSections } from '../../../form/filling/pages';
import { evaluateRunnerRules, type RuleVisibilityState } from '../../../form/filling/runnerRules';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { RunnerState } from './runnerState';

export interface Filling {
  rules: RuleVisibilityState;
  /** In the order of the form. */
  sections: FormSection[];
  pages: FormSection[][];
}

/** One execution is open at a time, and many parts of its screen ask after each letter. */
let last: { sections: unknown; drafts: unknown; filling: Filling } | null = null;

/** The same object as long as the rules show the same. */
export function fillingOf({ sections, drafts }: Pick<RunnerState, 'sections' | 'drafts'>): Filling {
  const known = last?.sections === sections ? last : null;
  if (known?.drafts === drafts) return known.filling;
  const rules = evaluateRunnerRules(sections, drafts);
  const filling = known?.filling.rules === rules ? known.filling : layOut(sections, rules);
  last = { sections, drafts, filling };
  return filling;
}

function layOut(sections: readonly FormSection[], rules: RuleVisibilityState): Filling {
  const visible = sections.filter(({ id }) => !rules.hiddenSections.has(id)).sort(compareByOrderThenId);
  return { rules, sections: visible, pages: paginateSections(visible) };
}

/** In the order of the form. */
export const shownQuestions = (
  { questions }: FormSection,
  { hiddenQuestions: hidden }: RuleVisibilityState,
) => questions.filter(({ id }) => !hidden.has(id)).sort(compareByOrderThenId);

/** Nobody is asked them any more: what is wrong with their answers keeps the worker from nothing. */
export function hiddenQuestions(state: Pick<RunnerState, 'sections' | 'drafts'>): FormQuestion[] {
  const { hiddenSections, hiddenQuestions: hidden } = fillingOf(state).rules;
  return state.sections.flatMap((section) =>
    section.questions.filter(({ id }) => hiddenSections.has(section.id) || hidden.has(id)),
  );
}

/** Pages disappear while one fills: whoever stood on the last one then stands on the new last one. */
export const shownPage = ({ pages }: Pick<Filling, 'pages'>, pageIndex: number) =>
  Math.max(0, Math.min(pageIndex, pages.length - 1));

/** An answer may show or hide pages before the one that somebody stands on: nobody is taken to another by that. */
export function pageAfterAnswer(
  { sections, drafts, pageIndex }: Pick<RunnerState, 'sections' | 'drafts' | 'pageIndex'>,
  answered: RunnerState['drafts'],
): number {
  const before = fillingOf({ sections, drafts });
  const after = fillingOf({ sections, drafts: answered });
  if (after === before) return pageIndex;
  const here = before.pages[shownPage(before, pageIndex)] ?? [];
  const index = after.pages.findIndex((page) => page.some((section) => here.includes(section)));
  return index < 0 ? pageIndex : index;
}
