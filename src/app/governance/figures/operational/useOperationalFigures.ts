/*
 * Loads the filtered summary and the four lists of choices, each as a query of its own. Only the
 * summary gets the filters, so a changed filter leaves the choices complete. `readingOf` reduces a
 * query to the three states that the indicators tell apart, and `choiceText` labels a choice.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { operationalSummary } from '../../../../client/records/figures/operational';
import { flag, type Infer, id, list, record, text, withAliases } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { chosenFilters, useFigures } from '../useFigures';
import type { Reading } from './indicators';
import type { OperationalFilters } from './operationalFilters';

/** The fields of teams, forms, targets and users that are needed to choose and count them. */
const listed = record({
  id,
  nome: withAliases(text(), 'label', 'email', 'codigo_externo', 'id'),
  email: text(),
  codigo_externo: text(),
  ativo: flag(true),
});

/**
 * The name separates the four lists in the cache, as the rest of their key is the same.
 */
const useChoices = (name: string, path: string) => useFigures(['bi-filtros', name], path, list(listed));

export function useOperationalFigures(filters: OperationalFilters) {
  return {
    summary: useFigures(
      cacheKeys.operationalFigures,
      '/bi/operacional/resumo',
      operationalSummary,
      chosenFilters(filters),
    ),
    teams: useChoices('equipes', '/equipes'),
    forms: useChoices('formularios', '/formularios'),
    targets: useChoices('alvos', '/alvos/lookup'),
    users: useChoices('usuarios', '/usuarios'),
  };
}

export type OperationalFigures = ReturnType<typeof useOperationalFigures>;

/**
 * Data comes before the error, so figures that survive a failed reload are still returned.
 */
export const readingOf = <Data>({ data, isError }: UseQueryResult<Data>): Reading<Data> =>
  data ?? (isError ? null : undefined);

/** Adds the e-mail address or code, as names may not be unique. */
export function choiceText({ nome, email, codigo_externo }: Infer<typeof listed>): string {
  // Blank parts are dropped together with their separator.
  return [nome, email || codigo_externo].filter(Boolean).join(' · ');
}
