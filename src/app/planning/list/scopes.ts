import { agree, phrase } from '../../../text/words/agreement';
import type { FilterOption } from '../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../core/vocabulary/portalWords';

export const SCOPES = ['PROPRIAS', 'EQUIPE', 'TODAS'] as const;
export type PlanningScope = (typeof SCOPES)[number];

/** Whose executions somebody may list, and whose are listed at first. */
export interface ScopeOffer {
  allowed: PlanningScope[];
  initial: PlanningScope;
}

/** As the server answers it; whoever may do nothing more sees what is their own. */
export function readScopeOffer(answer: { recommended: PlanningScope; allowed: PlanningScope[] }): ScopeOffer {
  const allowed: PlanningScope[] = answer.allowed.length > 0 ? answer.allowed : ['PROPRIAS'];
  const isAllowed = allowed.includes(answer.recommended);
  return { allowed, initial: isAllowed ? answer.recommended : (allowed[0] ?? 'PROPRIAS') };
}

export function scopeOptions({ allowed }: ScopeOffer, words: PortalWords): FilterOption[] {
  const { Executions, executions } = words;
  const labels: Record<PlanningScope, string> = {
    PROPRIAS: phrase('Minhas', executions),
    EQUIPE: `${Executions} da minha equipe`,
    TODAS: agree('Todas permitidas', executions),
  };
  return allowed.map((value) => ({ value, label: labels[value] }));
}
