import { list, number, type Read, record, text, whole } from '../../../text/data/door';

/** Null for whoever may not open the list behind it. */
const counter = number(null);

const statusTotal = record({ status: text(), label: text(), total: number() });
export type StatusTotal = Read<typeof statusTotal>;

const dayTotal = record({
  /** YYYY-MM-DD */
  data: text(),
  total: number(),
});
export type DayTotal = Read<typeof dayTotal>;

/** The work that somebody sees, counted. */
export const dashboardSummary = record({
  cards: whole(
    record({
      execucoesPendentes: counter,
      execucoesEmAndamento: counter,
      execucoesFinalizadas: counter,
      revisoesPendentes: counter,
      alvosAtivos: counter,
    }),
  ),
  graficos: whole(
    record({
      /** In the order of the work. */
      execucoesPorStatus: list(statusTotal),
      /** By the day of creation; today comes last. */
      execucoesUltimos7Dias: list(dayTotal),
    }),
  ),
});
export type DashboardSummary = Read<typeof dashboardSummary>;
export type DashboardCounter = keyof DashboardSummary['cards'];
