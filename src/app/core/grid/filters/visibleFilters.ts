/**
 * Shows only the filters that are in the user's stored preference. This program reads that preference, but has no
 * screen to change it.
 */
import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';
import type { FilterDefinitions } from './filterDefinitions';

/**
 * Returns the names under which the preference stores a list's filters. The search is one of them; start and end of a
 * period have separate names.
 */
export function listFilterPreferenceKeys(definitions: FilterDefinitions): string[] {
  const keys = Object.entries(definitions).flatMap(([name, definition]) =>
    definition.type === 'period' ? definition.params : (definition.keptAs ?? name),
  );
  return ['busca', ...keys];
}

/**
 * Returns the stored filters that still exist; null if there are none. `later` lists newer filters: they are always
 * shown, as most stored preferences don't contain them.
 */
export function parseStoredFilterKeys(stored: unknown, known: string[], later: string[]): string[] | null {
  if (!Array.isArray(stored)) return null;
  const kept = stored.filter((key) => known.includes(key));
  return kept.length > 0 ? [...new Set([...kept, ...later])] : null;
}

interface VisibleFiltersOptions {
  /** Name under which the list's preferences are stored. */
  screen: string;
  later?: string[];
  legacyKeys?: string[];
}

export function useVisibleFilters<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  { screen, later = [], legacyKeys }: VisibleFiltersOptions,
): Partial<Definitions> {
  const user = useAuth().session?.user;
  const known = listFilterPreferenceKeys(definitions);
  const [kept] = useUiPreference({
    context: { userId: user?.id, empresaId: user?.empresa_id },
    screen,
    preference: 'filters',
    fallback: known,
    validate: (stored) => parseStoredFilterKeys(stored, known, later),
    legacyKeys,
  });
  const shown: FilterDefinitions = {};
  for (const [name, definition] of Object.entries(definitions)) {
    if (definition.type === 'period') {
      const [from, to] = definition.params.map((end) => kept.includes(end));
      if (from || to) shown[name] = { ...definition, ends: [from === true, to === true] };
    } else if (kept.includes(definition.keptAs ?? name)) shown[name] = definition;
  }
  return shown as Partial<Definitions>;
}
