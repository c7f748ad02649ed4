/** The counters of the home page, and the lists that they link to. */
import type { DashboardCounter, DashboardSummary } from '../../../client/records/figures/dashboard';
import { EXECUTION_VIEW_PERMISSIONS } from '../../../client/session/permissionLists';
import type { StatusColor } from '../../../form/statuses';
import { inflect } from '../../../text/words/agreement';
import { LINKED_LISTS } from '../../core/grid/address/linkedLists';
import { canViewReviews } from '../../core/routes/menuPages';
import type { PortalWords } from '../../core/vocabulary/portalWords';

export interface HomeDashboardCard {
  key: DashboardCounter;
  label: string;
  caption: string;
  color: StatusColor;
  /** Text of the link to the list. */
  action: string;
  path: string;
  /** Key of the list's saved filters, which the link must reset. */
  list?: string;
}

const VIEW_PERMISSIONS = ['*', ...EXECUTION_VIEW_PERMISSIONS, 'EXECUCOES_GERENCIAR'];

/** False for users who only fill executions, as their routine already lists these. */
export const canViewExecutionCards = (permissions: readonly string[] | undefined): boolean =>
  permissions?.some((code) => VIEW_PERMISSIONS.includes(code)) ?? false;

/** Leaves out counters that the user may not see, or for which the server returned no number. */
export function homeDashboardCards(
  counters: DashboardSummary['cards'] | undefined,
  permissions: readonly string[] | undefined,
  { Executions, Reviews, Targets }: PortalWords,
): (HomeDashboardCard & { value: number })[] {
  const execution = { action: Executions, list: LINKED_LISTS.executions };
  const executions: HomeDashboardCard[] = [
    {
      ...execution,
      key: 'execucoesPendentes',
      label: `${Executions} pendentes`,
      caption: 'Aguardando início',
      color: 'warning',
      path: '/execucoes?status=PENDENTE',
    },
    {
      ...execution,
      key: 'execucoesEmAndamento',
      label: 'Em andamento',
      caption: 'Preenchimentos em curso',
      color: 'info',
      path: '/execucoes?status=EM_ANDAMENTO',
    },
    {
      ...execution,
      key: 'execucoesFinalizadas',
      label: inflect('Finalizadas', Executions),
      caption: `${inflect('Concluídas', Executions)} no escopo permitido`,
      color: 'success',
      path: '/execucoes?status=FINALIZADA',
    },
  ];
  const reviews: HomeDashboardCard = {
    key: 'revisoesPendentes',
    label: `${Reviews} pendentes`,
    caption: 'Aguardando decisão',
    color: 'warning',
    action: Reviews,
    path: '/execucoes/revisoes?status=PENDENTE',
    list: LINKED_LISTS.reviews,
  };
  const targets: HomeDashboardCard = {
    key: 'alvosAtivos',
    label: `${Targets} ${inflect('ativas', Targets)}`,
    caption: 'Disponíveis no Portal',
    color: 'primary',
    action: Targets,
    path: '/alvos?status=ATIVO',
  };
  const offered = [
    ...(canViewExecutionCards(permissions) ? executions : []),
    ...(canViewReviews(permissions) ? [reviews] : []),
    targets,
  ];
  return offered.flatMap((card) => {
    const value = counters?.[card.key] ?? null;
    return value === null ? [] : { ...card, value };
  });
}
