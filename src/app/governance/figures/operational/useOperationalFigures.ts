import type { UseQueryResult } from '@tanstack/react-query';
import type { OperationalSummary } from '../../../../client/records/figures/operational';
import { cacheKeys } from '../../../core/cacheKeys';
import { chosenFilters, useFigures } from '../useFigures';
import type { Reading } from './indicators';
import type { OperationalFilters } from './operationalFilters';

/** As far as the panel reads the Portal's teams, forms, targets and people: to choose one, and to count them. */
interface Listed {
  id: string;
  nome: string;
  email?: string;
  codigo_externo?: string | null;
  ativo?: boolean;
}

const useChoices = (name: string, path: string) => useFigures<Listed[]>(['bi-filtros', name], path);

export function useOperationalFigures(filters: OperationalFilters) {
  return {
    summary: useFigures<OperationalSummary>(
      cacheKeys.operationalFigures,
      '/bi/operacional/resumo',
      chosenFilters(filters),
    ),
    teams: useChoices('equipes', '/equipes'),
    forms: useChoices('formularios', '/formularios'),
    targets: useChoices('alvos', '/alvos/lookup'),
    users: useChoices('usuarios', '/usuarios'),
  };
}

export type OperationalFigures = ReturnType<typeof useOperationalFigures>;

export const readingOf = <Data>({ data, isError }: UseQueryResult<Data>): Reading<Data> =>
  data ?? (isError ? null : undefined);

/** What tells it apart in a menu. */
export function choiceText({ nome, email, codigo_externo }: Listed): string {
  return [nome, email ?? codigo_externo].filter(Boolean).join(' · ');
}
