import { type Infer, list, number, orDefaults, record, text } from '../../../text/data/schema';

/** Null if the user may not open the list that is counted. */
const counter = number(null);

const statusTotal = record({ status: text(), label: text(), total: number() });
export type StatusTotal = Infer<typeof statusTotal>;

const dayTotal = record({
  /** YYYY-MM-DD */
  data: text(),
  total: number(),
});
export type DayTotal = Infer<typeof dayTotal>;

/** Number of executions, reviews and targets that the user may see. */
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
      /** In the order in which an execution passes through the statuses. */
      execucoesPorStatus: list(statusTotal),
      /** Executions by day of creation; today comes last. */
      execucoesUltimos7Dias: list(dayTotal),
    }),
  ),
});
export type DashboardSummary = Infer<typeof dashboardSummary>;
export type DashboardCounter = keyof DashboardSummary['cards'];
