/** The groups under which the worker's lists show their rows. */
import { type ListStatus, OVERDUE_STATUS } from '../../../form/executionLists/executionFilters';
import type { StatusColor, StatusGroup } from '../../../form/executionLists/executionGroups';
import type { RoutineTab } from '../../../form/executionLists/routineParameters';
import { overdueExecutions } from '../../../form/executionLists/schedule';
import type { ReviewRoutineRow } from '../../../form/executionRecords';
import type { RoutineListRow } from '../data/routineRows';

interface Group {
  status: ListStatus;
  title: string;
  color: StatusColor;
}

const EXECUTION_GROUPS: readonly Group[] = [
  { status: 'PENDENTE', title: 'Pendentes', color: 'warning' },
  { status: 'EM_ANDAMENTO', title: 'Em andamento', color: 'info' },
  { status: 'CORRECAO_SOLICITADA', title: 'Correções solicitadas', color: 'secondary' },
];

const REVIEW_GROUPS: readonly (Group & { action: ReviewRoutineRow['acao_disponivel'] })[] = [
  { status: 'PENDENTE', title: 'Para revisar', color: 'warning', action: 'REVISAR' },
  { status: 'EM_ANALISE', title: 'Em análise', color: 'info', action: 'CONTINUAR_REVISAO' },
];

export const EXECUTION_STATUS_LABELS: Readonly<Partial<Record<string, string>>> = {
  PENDENTE: 'Pendente',
  EM_ANDAMENTO: 'Em andamento',
  CORRECAO_SOLICITADA: 'Correção solicitada',
  [OVERDUE_STATUS]: 'Em atraso',
};

export const REVIEW_STATUS_LABELS: Readonly<Partial<Record<string, string>>> = {
  PENDENTE: 'Pendente',
  EM_ANALISE: 'Em análise',
};

export const STATUS_LABELS: Record<RoutineTab, typeof EXECUTION_STATUS_LABELS> = {
  execucoes: EXECUTION_STATUS_LABELS,
  revisoes: REVIEW_STATUS_LABELS,
};

export function groupExecutions(rows: RoutineListRow[]): StatusGroup<RoutineListRow>[] {
  return EXECUTION_GROUPS.map((group) => ({
    ...group,
    items: rows.filter(({ status }) => status === group.status),
  }));
}

/** On a phone, what is late stands once more in a group of its own. */
export function groupForPhone(rows: RoutineListRow[]): StatusGroup<RoutineListRow>[] {
  const late = {
    status: OVERDUE_STATUS,
    title: 'Em atraso',
    color: 'warning',
    items: overdueExecutions(rows),
  };
  return [...groupExecutions(rows), late as StatusGroup<RoutineListRow>];
}

/** A review whose action doesn't fit its status is somebody else's turn. */
export function groupReviews(rows: ReviewRoutineRow[]): StatusGroup<ReviewRoutineRow>[] {
  return REVIEW_GROUPS.map(({ action, ...group }) => ({
    ...group,
    items: rows.filter((row) => row.status === group.status && row.acao_disponivel === action),
  }));
}
