/*
 * Turns one set of dashboard filters into six independent queries, one per BI view. Each view's
 * name selects its supported filters, its cache key and its request path, so the names in
 * VIEW_FILTERS must match the server's paths.
 */
import {
  evidenceFigures,
  executiveSummary,
  formFigures,
  targetFigures,
  teamFigures,
  userFigures,
} from '../../../../client/records/figures/views';
import { list, type Schema } from '../../../../text/data/schema';
import { getActiveFilters, useStatistics } from '../useStatistics';
import { type BiFilters, VIEW_FILTERS } from './biFilters';

/** Sends one request per view, each with only the filters that the view supports. */
export function useBiStatistics(filters: BiFilters) {
  return {
    summary: useBiViewStatistics('resumo-executivo', executiveSummary, filters),
    teams: useBiViewStatistics('equipes', list(teamFigures), filters),
    targets: useBiViewStatistics('alvos', list(targetFigures), filters),
    forms: useBiViewStatistics('formularios', list(formFigures), filters),
    users: useBiViewStatistics('usuarios-produtividade', list(userFigures), filters),
    evidence: useBiViewStatistics('evidencias', list(evidenceFigures), filters),
  };
}

const useBiViewStatistics = <Data>(
  view: keyof typeof VIEW_FILTERS,
  description: Schema<Data>,
  filters: BiFilters,
) => {
  // With data_inicio and alvo_id set, 'equipes' sends only data_inicio. The spread makes a mutable
  // copy, since the period list is a readonly tuple and getActiveFilters takes a plain array.
  const params = getActiveFilters(filters, [...VIEW_FILTERS[view]]);
  return useStatistics(['bi-native', view], `/bi/${view}`, description, params);
};
