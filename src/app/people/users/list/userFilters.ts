import type { UserFilterOptions } from '../../../../client/records/people/user';
import { countText } from '../../../../text/numbers';
import type { ChoiceFilter, MultipleFilter } from '../../../core/grid/filters/filterDefinitions';

const selectedCountText = (chosen: string[]) =>
  chosen.length === 0 ? 'Todos' : countText(chosen.length, 'selecionado(a)', 'selecionado(s)');

const STATUS: MultipleFilter = {
  type: 'multiple',
  label: 'Status',
  options: [
    { value: 'ATIVO', label: 'Ativo' },
    { value: 'INATIVO', label: 'Inativo' },
  ],
  initial: ['ATIVO'],
  closedText: selectedCountText,
};

const MEMBERSHIP = [
  { value: 'COM_VINCULO', label: 'Com vínculo' },
  { value: 'SEM_VINCULO', label: 'Sem vínculo' },
];

const BLOCK: ChoiceFilter = {
  type: 'choice',
  label: 'Bloqueio',
  initial: 'TODOS',
  options: [
    { value: 'TODOS', label: 'Todos' },
    { value: 'NAO_BLOQUEADOS', label: 'Não bloqueados' },
    { value: 'BLOQUEADOS', label: 'Bloqueados' },
  ],
};

export function buildUserFilters(teams: UserFilterOptions['estruturas'] = []) {
  const estrutura: MultipleFilter = {
    type: 'multiple',
    label: 'Estrutura',
    options: [...MEMBERSHIP, ...teams.map(({ id, nome }) => ({ value: id, label: nome }))],
    closedText: selectedCountText,
  };
  return { status: STATUS, estrutura, bloqueio: BLOCK };
}

/** Returns the selected one of two opposite values, or "TODOS" if both or none are selected. */
const singleValueOrAll = ([one = 'TODOS', other]: string[]) => (other ? 'TODOS' : one);

/** Converts the filters to request parameters. `estrutura` holds teams as well as "with team" and "without team". */
export function toUserListParams(chosen: Record<string, string>) {
  const { status = '', estrutura = '', ...others } = chosen;
  const places = estrutura.split(',').filter(Boolean);
  const isMembership = (place: string) => MEMBERSHIP.some(({ value }) => value === place);
  const teams = places.filter((place) => !isMembership(place));
  return {
    ...others,
    status: singleValueOrAll(status.split(',').filter(Boolean)),
    estrutura: singleValueOrAll(places.filter(isMembership)),
    // "with team" already includes the users of the selected teams
    ...(teams.length > 0 && !places.includes('COM_VINCULO') && { equipe_ids: teams.join(',') }),
    includeInactive: 'true',
  };
}
