import {
  evidenceFigures,
  executiveSummary,
  formFigures,
  targetFigures,
  teamFigures,
  userFigures,
} from '../../../../client/records/figures/views';
import { list, type Schema } from '../../../../text/data/schema';
import { chosenFilters, useFigures } from '../useFigures';
import { type BiFilters, VIEW_FILTERS } from './biFilters';

/** Sends one request per view, each with only the filters that the view supports. */
export function useBiViews(filters: BiFilters) {
  return {
    summary: useView('resumo-executivo', executiveSummary, filters),
    teams: useView('equipes', list(teamFigures), filters),
    targets: useView('alvos', list(targetFigures), filters),
    forms: useView('formularios', list(formFigures), filters),
    users: useView('usuarios-produtividade', list(userFigures), filters),
    evidence: useView('evidencias', list(evidenceFigures), filters),
  };
}

const useView = <Data>(view: keyof typeof VIEW_FILTERS, description: Schema<Data>, filters: BiFilters) => {
  const params = chosenFilters(filters, [...VIEW_FILTERS[view]]);
  return useFigures(['bi-native', view], `/bi/${view}`, description, params);
};
