/** Filters for the phone's list of targets, stored in the URL. */
import type { OfflineTarget } from '../../../../offline/targets/offlineTarget';
import { createTextSearch } from '../../../../text/textSearch';
import { targetCoordinates } from '../phoneTarget';

/**
 * An empty string, an empty list and false each mean that the filter does not restrict the list.
 */
export interface PhoneTargetFilters {
  search: string;
  status: string;
  cidade: string;
  uf: string;
  coords: string;
  classificacoes: string[];
  responsaveis: string[];
  semResponsavel: boolean;
}

const STATUSES = ['ATIVOS', 'INATIVOS'];
const COORDS = ['COM', 'SEM'];

/**
 * Accepts any query, as users can edit the URL. An unknown status or coordinates value, such as
 * "ativos" in lower case, becomes '' and restricts nothing.
 */
export function parseTargetFilters(query: URLSearchParams): PhoneTargetFilters {
  const text = (key: string) => query.get(key) ?? '';
  const oneOf = (key: string, known: string[]) => (known.includes(text(key)) ? text(key) : '');
  // Trims the items and drops empty and repeated ones: " y ,,x,y" gives y and x. A missing
  // parameter gives an empty list.
  const list = (key: string) => {
    const items = text(key).split(',');
    return [...new Set(items.map((item) => item.trim()))].filter(Boolean);
  };
  return {
    search: text('q'),
    status: oneOf('status', STATUSES),
    cidade: text('cidade'),
    uf: text('uf'),
    coords: oneOf('coords', COORDS),
    classificacoes: list('classificacoes'),
    responsaveis: list('responsaveis'),
    semResponsavel: text('sem_responsavel') === '1',
  };
}

/** Keeps the other parameters of the URL. */
export function withTargetFilterParams(
  current: URLSearchParams,
  filters: PhoneTargetFilters,
): URLSearchParams {
  // Works on a copy, so the caller's query stays unchanged.
  const query = new URLSearchParams(current);
  // The filters left in `choices` have the same names as their URL parameters. The others need a
  // different name or a conversion to text.
  const { search, classificacoes, responsaveis, semResponsavel, ...choices } = filters;
  const values = {
    q: search,
    ...choices,
    classificacoes: classificacoes.join(),
    responsaveis: responsaveis.join(),
    sem_responsavel: semResponsavel ? '1' : '',
  };
  // A blank value removes its parameter, which keeps unused filters out of the URL. Other values
  // are written untrimmed, so a space typed at the end of a word is not lost from the search
  // field.
  for (const [key, value] of Object.entries(values)) {
    if (value.trim()) query.set(key, value);
    else query.delete(key);
  }
  return query;
}

/** Leaves out the search, as its text is always visible. */
export function countTargetFilters({ search: _, ...filters }: PhoneTargetFilters): number {
  // A list counts as one filter, however many items it has.
  return Object.values(filters).filter((value) => (Array.isArray(value) ? value.length > 0 : value)).length;
}

const findTarget = createTextSearch(({ nome, codigo_externo, cidade, estado }: OfflineTarget) => [
  nome,
  codigo_externo,
  cidade,
  estado,
]);

/**
 * A target must pass every filter that is set. The cheap checks come first, and the responsible
 * users are gathered only if a filter asks for them.
 */
export function filterTargets(targets: OfflineTarget[], filters: PhoneTargetFilters): OfflineTarget[] {
  const { status, cidade, uf, coords, classificacoes, responsaveis, semResponsavel } = filters;
  const isFound = findTarget(filters.search);
  const asksForPeople = semResponsavel || responsaveis.length > 0;

  return targets.filter((target) => {
    if (!isFound(target)) return false;
    if (status && target.ativo !== (status === 'ATIVOS')) return false;
    if ((cidade && target.cidade !== cidade) || (uf && target.estado !== uf)) return false;
    // Both sides are booleans: for "COM", a target without coordinates gives false !== true and is
    // left out, and for "SEM" false !== false lets it pass.
    if (coords && (targetCoordinates(target) !== null) !== (coords === 'COM')) return false;
    // One matching classification is enough.
    if (classificacoes.length > 0 && !target.classificacao_ids.some((id) => classificacoes.includes(id))) {
      return false;
    }
    if (!asksForPeople) return true;
    const people = targetResponsibleIds(target);
    // together, both filters show targets without responsible users and those of the selected users
    return (semResponsavel && people.length === 0) || people.some((id) => responsaveis.includes(id));
  });
}

/**
 * May hold the same user twice, which does not matter to the callers' checks for an empty list or
 * a match.
 */
function targetResponsibleIds(target: OfflineTarget): string[] {
  const { responsaveis, responsavel_usuario_id, responsavel_apoio_usuario_id } = target;
  const ids = [
    ...responsaveis.map(({ usuario_id }) => usuario_id),
    responsavel_usuario_id,
    responsavel_apoio_usuario_id,
  ];
  // Without this, the two single fields would leave nulls in the list, and no target would count
  // as having nobody responsible.
  return ids.filter((id) => id !== null);
}
