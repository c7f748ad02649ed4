/** Which filters the drawer shows: people can have some of them left out. That choice is read here, never changed. */
import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';
import type { FilterDefinitions } from './filterDefinitions';

/** The names under which the choice is stored; both ends of a period have one, and so has the search. */
export function keptFilterKeys(definitions: FilterDefinitions): string[] {
  const keys = Object.entries(definitions).flatMap(([name, definition]) =>
    definition.type === 'period' ? definition.params : (definition.keptAs ?? name),
  );
  return ['busca', ...keys];
}

/** `later` names filters that are newer than many a stored choice: everybody gets them. */
export function readKeptFilters(stored: unknown, known: string[], later: string[]): string[] | null {
  if (!Array.isArray(stored)) return null;
  const kept = stored.filter((key) => known.includes(key));
  return kept.length > 0 ? [...new Set([...kept, ...later])] : null;
}

interface KeptFiltersOptions {
  /** The name under which the arrangement of the list is kept. */
  screen: string;
  later?: string[];
  legacyKeys?: string[];
}

export function useKeptFilters<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  { screen, later = [], legacyKeys }: KeptFiltersOptions,
): Partial<Definitions> {
  const user = useAuth().session?.user;
  const known = keptFilterKeys(definitions);
  const [kept] = useUiPreference({
    context: { userId: user?.id, empresaId: user?.empresa_id },
    screen,
    preference: 'filters',
    fallback: known,
    validate: (stored) => readKeptFilters(stored, known, later),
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
