/** Which filters the drawer shows: those that somebody keeps, and may use. */
import { useUiPreference } from '../../../core/preferences/useUiPreference';
import { useAuth } from '../../../core/session/authContext';
import type { PlanningRights } from '../../planningRights';
import { LIST_SCREEN } from '../useArrival';
import type { ExecutionFilters, ExecutionFilterValues } from './executionFilters';

/** The names under which the choice is stored. */
export const FILTER_FIELDS = [
  'busca',
  'numero_execucao',
  'status',
  'escopo',
  'executor',
  'executor_real',
  'responsavel_alvo',
  'alvo',
  'formulario',
  'criacao_de',
  'criacao_ate',
  'data_programada_de',
  'data_programada_ate',
  'conclusao_de',
  'conclusao_ate',
];

/** These two came later: whoever had chosen before gets them as well. */
const LATER_FIELDS = ['numero_execucao', 'responsavel_alvo'];

export function readFilterFields(stored: unknown): string[] | null {
  if (!Array.isArray(stored)) return null;
  const known = stored.filter((field) => FILTER_FIELDS.includes(field));
  return known.length > 0 ? [...new Set([...known, ...LATER_FIELDS])] : null;
}

export function useFilterFields(): string[] {
  const user = useAuth().session?.user;
  const [fields] = useUiPreference({
    context: { userId: user?.id, empresaId: user?.empresa_id },
    screen: LIST_SCREEN,
    preference: 'filters',
    fallback: FILTER_FIELDS,
    validate: readFilterFields,
    legacyKeys: ['tovalin.execucoes.grid.filters.v2'],
  });
  return fields;
}

/** Without the number and the periods, which have fields of their own. */
export function menuFilters(
  definitions: ExecutionFilters,
  fields: string[],
  { escopo }: ExecutionFilterValues,
  rights: PlanningRights,
): Partial<ExecutionFilters> {
  const { status, escopo: scope, designado, executor, responsavel_alvo, alvos, formularios } = definitions;
  const shows = (field: string) => fields.includes(field);
  return {
    ...(shows('status') && { status }),
    ...(shows('escopo') && { escopo: scope }),
    ...(shows('executor') && escopo !== 'PROPRIAS' && { designado }),
    ...(shows('executor_real') && { executor }),
    ...(shows('responsavel_alvo') && { responsavel_alvo }),
    ...(shows('alvo') && rights.seesTargets && { alvos }),
    ...(shows('formulario') && rights.seesForms && { formularios }),
  };
}
