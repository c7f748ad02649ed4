import type { FilterOption } from '../../core/grid/filters/filterDefinitions';
import type { PlanningWords } from '../planningWords';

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

export function scopeOptions({ allowed }: ScopeOffer, words: PlanningWords): FilterOption[] {
  const { Executions, executions, agreeing } = words;
  const labels: Record<PlanningScope, string> = {
    PROPRIAS: `${agreeing('Minhas', 'Meus')} ${executions}`,
    EQUIPE: `${Executions} da minha equipe`,
    TODAS: agreeing('Todas permitidas', 'Todos permitidos'),
  };
  return allowed.map((value) => ({ value, label: labels[value] }));
}
