/*
 * Describes the filters of the audit list as data, from which the filter hook, the drawer and the
 * report texts are derived. The keys and `params` are named as in the server's records and
 * queries.
 */
import type { PortalSummary } from '../../../client/records/account';
import type { ChoiceFilter, FilterDefinitions } from '../../core/grid/filters/filterDefinitions';

/**
 * The period is one filter with two parameters. The export overrides `data_fim` by name, so
 * renaming it here requires a change there too.
 */
export const EVENT_FILTERS: FilterDefinitions = {
  momento: {
    type: 'period',
    label: 'Data/Hora',
    params: ['data_inicio', 'data_fim'],
    withTime: true,
    endLabels: ['Data inicial', 'Data final'],
  },
  acao: { type: 'text', label: 'Ação' },
  entidade: { type: 'text', label: 'Entidade' },
  usuario_id: { type: 'text', label: 'ID do usuário' },
  sucesso: {
    type: 'choice',
    label: 'Resultado',
    options: [
      { value: '', label: 'Todos' },
      { value: 'true', label: 'Sucesso' },
      { value: 'false', label: 'Falha' },
    ],
  },
};

/** Only for users who can see the events of several Portals. */
export function buildPortalFilter(portals: PortalSummary[] = []): ChoiceFilter {
  // While the Portals load, the list is undefined and only the entry for all permitted Portals is
  // offered.
  return {
    type: 'choice',
    label: 'Portal',
    options: [
      { value: '', label: 'Todos permitidos' },
      ...portals.map(({ empresa_id, nome }) => ({ value: empresa_id, label: nome })),
    ],
  };
}
