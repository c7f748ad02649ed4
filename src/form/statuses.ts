/**
 * Labels and colours of execution and review statuses, for every screen. If a screen shows a status differently on
 * purpose, the status has a member for that screen.
 */
import type { ListStatus } from './executionLists/executionFilters';
import type { ExecutionStatus, ReviewStatus } from './records/executionRecords';

/** Colours of the theme that have a meaning. */
export type StatusColor = 'primary' | 'secondary' | 'success' | 'error' | 'info' | 'warning';

export interface StatusDisplay {
  label: string;
  /** Grey if missing. */
  color?: StatusColor;
  /** Distinguishes two statuses of the same colour. */
  isOutlined?: boolean;
}

/** Heading above open executions or reviews in the worker's lists. The cards below it have the same colour. */
interface StatusHeading {
  title: string;
  color: StatusColor;
  /** Colour on phones, where green marks what can be started. */
  phoneColor?: StatusColor;
}

interface ExecutionStatusDisplay extends StatusDisplay {
  /** Label for chips, which have little space. */
  shortLabel?: string;
  /** Ends the sentence "A execução está …". */
  phrase: string;
  heading?: StatusHeading;
}

export const EXECUTION_STATUSES: Readonly<Record<ExecutionStatus, ExecutionStatusDisplay>> = {
  PENDENTE: {
    label: 'Pendente',
    color: 'warning',
    phrase: 'pendente',
    heading: { title: 'Pendentes', color: 'warning', phoneColor: 'success' },
  },
  EM_ANDAMENTO: {
    label: 'Em andamento',
    shortLabel: 'Andamento',
    color: 'info',
    phrase: 'em andamento',
    heading: { title: 'Em andamento', color: 'info', phoneColor: 'info' },
  },
  AGUARDANDO_REVISAO: {
    label: 'Aguardando revisão',
    color: 'info',
    isOutlined: true,
    phrase: 'aguardando revisão',
  },
  CORRECAO_SOLICITADA: {
    label: 'Correção solicitada',
    color: 'warning',
    isOutlined: true,
    phrase: 'com correção solicitada',
    heading: { title: 'Correções solicitadas', color: 'secondary' },
  },
  FINALIZADA: { label: 'Finalizada', color: 'success', phrase: 'finalizada' },
  REPROVADA: { label: 'Reprovada', color: 'error', phrase: 'reprovada' },
  CANCELADA: { label: 'Cancelada', color: 'error', phrase: 'cancelada' },
};

/** How lists show overdue executions. Overdue isn't a status, but is shown in place of one. */
export const OVERDUE_DISPLAY = {
  label: 'Atrasada',
  color: 'error',
  heading: { title: 'Em atraso', color: 'warning', phoneColor: 'error' },
} as const satisfies StatusDisplay & { heading: StatusHeading };

interface ReviewStatusDisplay extends StatusDisplay {
  /** Colours in the list of reviews, which highlights what was sent back to the worker. */
  inList?: Omit<StatusDisplay, 'label'>;
  heading?: StatusHeading;
}

export const REVIEW_STATUSES: Readonly<Record<ReviewStatus, ReviewStatusDisplay>> = {
  PENDENTE: {
    label: 'Pendente',
    color: 'warning',
    heading: { title: 'Para revisar', color: 'warning' },
  },
  EM_ANALISE: {
    label: 'Em análise',
    color: 'info',
    heading: { title: 'Em análise', color: 'info' },
  },
  APROVADA: { label: 'Aprovada', color: 'success' },
  REPROVADA: { label: 'Reprovada', color: 'error' },
  AJUSTE_SOLICITADO: {
    label: 'Correção solicitada',
    color: 'info',
    inList: { color: 'warning', isOutlined: true },
  },
  CANCELADA: { label: 'Cancelada' },
};

type StatusDisplays = Readonly<Partial<Record<string, StatusDisplay>>>;

/** Returns the code as label for an unknown status of a newer server. */
export const getStatusDisplay = (table: StatusDisplays, status: string): StatusDisplay =>
  table[status] ?? { label: status || '—' };
export const getStatusLabel = (table: StatusDisplays, status: string) =>
  getStatusDisplay(table, status).label;

type StatusTable<Status extends string> = Readonly<
  Record<Status, StatusDisplay & { heading?: StatusHeading }>
>;

/** Returns the statuses in which something is left to do, in the order of the workflow. */
export function listOpenStatuses<Status extends string>(table: StatusTable<Status>) {
  return (Object.keys(table) as Status[]).flatMap((status) => {
    const { label, heading } = table[status];
    return heading ? [{ status: status as Status & ListStatus, label, ...heading }] : [];
  });
}
