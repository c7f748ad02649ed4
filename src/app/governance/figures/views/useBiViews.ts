/*
 * Queries the six BI views with the same cache keys and paths as useBiStatistics, so equal filters
 * lead to the same cache entries from either hook. A change to a key or a response schema here
 * therefore affects data that the other hook reads.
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
export function useBiViews(filters: BiFilters) {
  return {
    summary: useBiView('resumo-executivo', executiveSummary, filters),
    teams: useBiView('equipes', list(teamFigures), filters),
    targets: useBiView('alvos', list(targetFigures), filters),
    forms: useBiView('formularios', list(formFigures), filters),
    users: useBiView('usuarios-produtividade', list(userFigures), filters),
    evidence: useBiView('evidencias', list(evidenceFigures), filters),
  };
}

const useBiView = <Data>(view: keyof typeof VIEW_FILTERS, description: Schema<Data>, filters: BiFilters) => {
  // Unsupported filters are dropped before the key is built: changing usuario_id leaves the key of
  // 'alvos' as it was.
  const params = getActiveFilters(filters, [...VIEW_FILTERS[view]]);
  return useStatistics(['bi-native', view], `/bi/${view}`, description, params);
};
