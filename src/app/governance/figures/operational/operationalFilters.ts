import { isoDateToBr } from '../../../../text/time/dates';

/** An empty string means that a filter isn't set. */
export const NO_FILTERS = {
  data_inicio: '',
  data_fim: '',
  status: '',
  equipe_id: '',
  formulario_id: '',
  alvo_id: '',
  usuario_id: '',
};

export type OperationalFilters = typeof NO_FILTERS;

/** Whether both dates are complete: while the user types 2026, the field briefly contains the year 0202. */
export const hasCompleteDates = ({ data_inicio, data_fim }: OperationalFilters) =>
  [data_inicio, data_fim].every((day) => !day || day >= '1000');

export function describePeriod({ data_inicio, data_fim }: OperationalFilters): string {
  if (!data_inicio && !data_fim) return 'Todo o período disponível';
  return `${isoDateToBr(data_inicio) || 'início'} até ${isoDateToBr(data_fim) || 'hoje'}`;
}

/** Texts for tables without rows. */
export const NO_ROWS_TEXTS = [
  'Nenhum dado encontrado para os filtros selecionados.',
  'Altere o período ou remova filtros para visualizar indicadores.',
] as const;
