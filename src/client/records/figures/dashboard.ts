/** The work that somebody sees, counted. A counter is null for whoever may not open the list behind it. */
export interface DashboardSummary {
  cards?: Partial<Record<DashboardCounter, number | null>>;
  graficos: {
    /** In the order of the work. */
    execucoesPorStatus?: StatusTotal[];
    /** By the day of creation; today comes last. */
    execucoesUltimos7Dias?: DayTotal[];
  };
}

export type DashboardCounter =
  | 'execucoesPendentes'
  | 'execucoesEmAndamento'
  | 'execucoesFinalizadas'
  | 'revisoesPendentes'
  | 'alvosAtivos';

export interface StatusTotal {
  status: string;
  label: string;
  total: number;
}

export interface DayTotal {
  /** YYYY-MM-DD */
  data: string;
  total: number;
}
