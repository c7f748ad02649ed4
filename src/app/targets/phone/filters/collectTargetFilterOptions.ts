/** Collects the options of the phone's filters from its targets. */
import type { OfflineTarget } from '../../../../offline/targets/offlineTarget';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import type { FilterOption } from '../../../core/grid/filters/filterDefinitions';

/**
 * Goes through the targets once and fills a map from value to label for each filter. Cities and
 * states are their own labels, so "Santos" and "santos" remain two options, in line with the exact
 * comparison in `filterTargets`.
 */
export function collectTargetFilterOptions(targets: readonly OfflineTarget[]) {
  const cities = new Map<string, string>();
  const states = new Map<string, string>();
  const classifications = new Map<string, string>();
  const responsibles = new Map<string, string>();
  /** Keeps the first name that is found for an id. */
  const addOption = (found: Map<string, string>, id: string | null, label = id) => {
    // Skips null and empty values, so a target without a city adds no option.
    if (id && label && !found.has(id)) found.set(id, label);
  };

  for (const target of targets) {
    addOption(cities, target.cidade);
    addOption(states, target.estado);
    for (const { id, nome } of target.classificacoes) addOption(classifications, id, nome);
    for (const { usuario_id, nome, codigo_identificacao } of target.responsaveis) {
      addOption(responsibles, usuario_id, responsibleUserLabel(usuario_id, nome, codigo_identificacao));
    }
    // These two users are stored in fields of their own. `targetResponsibleIds` reads the same
    // fields, so a user offered from here also finds targets.
    for (const role of ['responsavel', 'responsavel_apoio'] as const) {
      const id = target[`${role}_usuario_id`];
      addOption(
        responsibles,
        id,
        responsibleUserLabel(id, target[`${role}_nome`], target[`${role}_codigo_identificacao`]),
      );
    }
  }
  return {
    cities: toSortedOptions(cities),
    states: toSortedOptions(states),
    classifications: toSortedOptions(classifications),
    responsibles: toSortedOptions(responsibles),
  };
}

export type PhoneFilterOptions = ReturnType<typeof collectTargetFilterOptions>;

/**
 * Code "7" and name "Ana" give "7 · Ana", and a user with neither is shown by id. A null id
 * without code and name stays null, which `addOption` skips.
 */
const responsibleUserLabel = (id: string | null, name: string | null, code: string | null) =>
  [code, name].filter(Boolean).join(' · ') || id;

/**
 * Sorts by the label that users see, not by id.
 */
function toSortedOptions(found: Map<string, string>): FilterOption[] {
  return Array.from(found, ([value, label]) => ({ value, label })).sort((a, b) =>
    ROUTINE_TEXT_COLLATOR.compare(a.label, b.label),
  );
}
