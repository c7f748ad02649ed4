/**
 * What people read and see of how far an execution is, or its review. Every screen takes it from these tables;
 * where a place shows a status otherwise on purpose, it has a column.
 */
import type { ListStatus } from './executionLists/executionFilters';
import type { ExecutionStatus, ReviewStatus } from './records/executionRecords';

/** The colours of the theme that carry a meaning. */
export type StatusColor = 'primary' | 'secondary' | 'success' | 'error' | 'info' | 'warning';

export interface StatusLook {
  label: string;
  /** Grey without one. */
  color?: StatusColor;
  /** Tells apart two statuses of the same colour. */
  isOutlined?: boolean;
}

/** What still has to be done stands under such a heading in the worker's lists; the colour is that of its cards, too. */
interface StatusHeading {
  title: string;
  color: StatusColor;
  /** On phones, where green invites to begin. */
  phoneColor?: StatusColor;
}

interface ExecutionStatusLook extends StatusLook {
  /** On a chip, where room is scarce. */
  shortLabel?: string;
  /** Ends the sentence "A execução está …". */
  phrase: string;
  heading?: StatusHeading;
}

export const EXECUTION_STATUSES: Readonly<Record<ExecutionStatus, ExecutionStatusLook>> = {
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

/** How lists show that an execution is late. That isn't a status of its own, but stands where one does. */
export const LATENESS = {
  label: 'Atrasada',
  color: 'error',
  heading: { title: 'Em atraso', color: 'warning', phoneColor: 'error' },
} as const satisfies StatusLook & { heading: StatusHeading };

interface ReviewStatusLook extends StatusLook {
  /** In the list of reviews, where what went back to the worker is still of interest. */
  inList?: Omit<StatusLook, 'label'>;
  heading?: StatusHeading;
}

export const REVIEW_STATUSES: Readonly<Record<ReviewStatus, ReviewStatusLook>> = {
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

type StatusLooks = Readonly<Partial<Record<string, StatusLook>>>;

/** A status that only a newer server knows is shown as its code. */
export const statusLook = (table: StatusLooks, status: string): StatusLook =>
  table[status] ?? { label: status || '—' };
export const statusLabel = (table: StatusLooks, status: string) => statusLook(table, status).label;

type StatusTable<Status extends string> = Readonly<Record<Status, StatusLook & { heading?: StatusHeading }>>;

/** The statuses with something left to do, in the order of the work. */
export function openStatuses<Status extends string>(table: StatusTable<Status>) {
  return (Object.keys(table) as Status[]).flatMap((status) => {
    const { label, heading } = table[status];
    return heading ? [{ status: status as Status & ListStatus, label, ...heading }] : [];
  });
}
