import type {
  EvidenceFigures,
  ExecutiveSummary,
  FormFigures,
  TargetFigures,
  TeamFigures,
  UserFigures,
} from '../../../../client/records/figures/views';
import { chosenFilters, useFigures } from '../useFigures';
import { type BiFilters, VIEW_FILTERS } from './biFilters';

/** One request for each: a filter that a view doesn't take leaves it as it is. */
export function useBiViews(filters: BiFilters) {
  return {
    summary: useView<ExecutiveSummary>('resumo-executivo', filters),
    teams: useView<TeamFigures[]>('equipes', filters),
    targets: useView<TargetFigures[]>('alvos', filters),
    forms: useView<FormFigures[]>('formularios', filters),
    users: useView<UserFigures[]>('usuarios-produtividade', filters),
    evidence: useView<EvidenceFigures[]>('evidencias', filters),
  };
}

const useView = <Data>(view: keyof typeof VIEW_FILTERS, filters: BiFilters) =>
  useFigures<Data>(['bi-native', view], `/bi/${view}`, chosenFilters(filters, [...VIEW_FILTERS[view]]));
