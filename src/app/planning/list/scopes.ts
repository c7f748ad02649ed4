/*
 * Turns the allowed scopes into filter options, in the order given, with labels built around the
 * portal's own word for executions.
 */
import type { PlanningScope, ScopeOffer } from '../../../form/records/planningRecords';
import { inflect, phrase } from '../../../text/words/agreement';
import type { FilterOption } from '../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../core/vocabulary/portalWords';

export function buildVisibleScopeOptions({ allowed }: ScopeOffer, words: PortalWords): FilterOption[] {
  const { Executions, executions } = words;
  // Typed by PlanningScope, so that a new scope without a label fails to compile.
  const labels: Record<PlanningScope, string> = {
    PROPRIAS: phrase('Minhas', executions),
    EQUIPE: `${Executions} da minha equipe`,
    TODAS: inflect('Todas permitidas', executions),
  };
  return allowed.map((value) => ({ value, label: labels[value] }));
}
