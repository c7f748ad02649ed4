/*
 * Fetches everything the dashboard shows: a summary that depends on the filters, and four option
 * lists that don't. The lists serve twice, as choices in the filter panel and as rows to count for
 * the indicators. Each query loads and fails separately.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { operationalSummary } from '../../../../client/records/figures/operational';
import { flag, type Infer, id, list, record, text, withAliases } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { getActiveFilters, useStatistics } from '../useStatistics';
import type { Loadable } from './indicators';
import type { OperationalFilters } from './operationalFilters';

/** The fields of teams, forms, targets and users that are needed to choose and count them. */
const filterOption = record({
  id,
  nome: withAliases(text(), 'label', 'email', 'codigo_externo', 'id'),
  email: text(),
  codigo_externo: text(),
  ativo: flag(true),
});

/**
 * `name` must be different for each list, since it is the only part of the key that tells them
 * apart.
 */
const useFilterOptions = (name: string, path: string) =>
  useStatistics(['bi-filtros', name], path, list(filterOption));

export function useOperationalStatistics(filters: OperationalFilters) {
  return {
    summary: useStatistics(
      cacheKeys.operationalFigures,
      '/bi/operacional/resumo',
      operationalSummary,
      getActiveFilters(filters),
    ),
    teams: useFilterOptions('equipes', '/equipes'),
    forms: useFilterOptions('formularios', '/formularios'),
    targets: useFilterOptions('alvos', '/alvos/lookup'),
    users: useFilterOptions('usuarios', '/usuarios'),
  };
}

export type OperationalStatistics = ReturnType<typeof useOperationalStatistics>;

/**
 * Null results only from an error without any data; after a failed reload, the earlier data still
 * wins.
 */
export const dataOrNullOnError = <Data>({ data, isError }: UseQueryResult<Data>): Loadable<Data> =>
  data ?? (isError ? null : undefined);

/** Adds the e-mail address or code, as names may not be unique. */
export function formatFilterOption({ nome, email, codigo_externo }: Infer<typeof filterOption>): string {
  // The e-mail address takes precedence over the code: "Ana" with only the code "A7" gives "Ana ·
  // A7", and with neither just "Ana".
  return [nome, email || codigo_externo].filter(Boolean).join(' · ');
}
