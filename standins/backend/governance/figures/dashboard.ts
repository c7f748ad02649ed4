/** Figures of the home page. They count only what the caller may see, so that they match the lists behind them. */
import type { DashboardSummary } from '../../../../src/client/records/figures/dashboard';
import { canSeeExecutionStatus } from '../../../../src/form/access/executionAccess';
import { visibleReviewStatuses } from '../../../../src/form/access/reviewAccess';
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { EXECUTION_STATUSES } from '../../../../src/form/statuses';
import { dayKeyOf, todayInSaoPaulo } from '../../../../src/text/time/dates';
import { type Caller, hasPermission, hasPermissionFor } from '../../access';
import type { BackendData } from '../../data/backendData';
import { createReviewFilter, createVisibilityFilter } from '../../executions/rights';
import { listVisibleTargets } from '../../targets/targetAccess';
import { countWithStatus, listDaysUpTo } from './counting';

/**
 * Cards hold null where the caller may not see a figure, and 0 where there is nothing to count.
 * The charts have no null: a status or day without visible executions shows 0.
 */
export function dashboardSummary(data: BackendData, caller: Caller, now: number): DashboardSummary {
  const all = [...caller.portal.execucoes.values()];
  const executions = all.filter(createVisibilityFilter(data, caller));
  const countIfVisible = (status: ExecutionStatus) =>
    canSeeExecutionStatus(status, (code) => hasPermission(code)(caller))
      ? countWithStatus(executions, status)
      : null;
  // Starts from all executions instead of the visible ones, since createReviewFilter makes its own
  // selection. Being a function, it does this work only if the card is shown.
  const pendingReviews = () =>
    all.filter(({ revisao }) => revisao?.status === 'PENDENTE').filter(createReviewFilter(data, caller))
      .length;

  // Counts all days in one pass, so that the chart needs just a lookup for each day. Executions
  // for which dayKeyOf finds no day gather under null, which the chart never looks up.
  const perDay = new Map<string | null, number>();
  for (const { record } of executions) {
    const day = dayKeyOf(record.created_at);
    perDay.set(day, (perDay.get(day) ?? 0) + 1);
  }
  // The daily chart ends with today in São Paulo, not in the server's time zone: if today is the
  // 10th, it covers the 4th to the 10th.
  return {
    cards: {
      execucoesPendentes: countIfVisible('PENDENTE'),
      execucoesEmAndamento: countIfVisible('EM_ANDAMENTO'),
      execucoesFinalizadas: countIfVisible('FINALIZADA'),
      revisoesPendentes: visibleReviewStatuses(caller.permissions).includes('PENDENTE')
        ? pendingReviews()
        : null,
      alvosAtivos: hasPermissionFor('LOCAIS_')(caller)
        ? listVisibleTargets(data, caller).filter(({ ativo }) => ativo).length
        : null,
    },
    graficos: {
      execucoesPorStatus: Object.entries(EXECUTION_STATUSES).map(([status, { label }]) => ({
        ...{ status, label },
        total: countWithStatus(executions, status),
      })),
      execucoesUltimos7Dias: listDaysUpTo(todayInSaoPaulo(new Date(now)), 7).map((data) => ({
        data,
        total: perDay.get(data) ?? 0,
      })),
    },
  };
}
