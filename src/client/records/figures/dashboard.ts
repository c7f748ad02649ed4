import { type Infer, list, number, orDefaults, record, text } from '../../../text/data/schema';

/** Null for whoever may not open the list behind it. */
const counter = number(null);

const statusTotal = record({ status: text(), label: text(), total: number() });
export type StatusTotal = Infer<typeof statusTotal>;

const dayTotal = record({
  /** YYYY-MM-DD */
  data: text(),
  total: number(),
});
export type DayTotal = Infer<typeof dayTotal>;

/** The work that somebody sees, counted. */
export const dashboardSummary = record({
  cards: orDefaults(
    record({
      execucoesPendentes: counter,
      execucoesEmAndamento: counter,
      execucoesFinalizadas: counter,
      revisoesPendentes: counter,
      alvosAtivos: counter,
    }),
  ),
  graficos: orDefaults(
    record({
      /** In the order of the work. */
      execucoesPorStatus: list(statusTotal),
      /** By the day of creation; today comes last. */
      execucoesUltimos7Dias: list(dayTotal),
    }),
  ),
});
export type DashboardSummary = Infer<typeof dashboardSummary>;
export type DashboardCounter = keyof DashboardSummary['cards'];
