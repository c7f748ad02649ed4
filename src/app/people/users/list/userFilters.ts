import type { UserFilterOptions } from '../../../../client/records/people/user';
import { countText } from '../../../../text/numbers';
import type { ChoiceFilter, MultipleFilter } from '../../../core/grid/filters/filterDefinitions';

const chosenText = (chosen: string[]) =>
  chosen.length === 0 ? 'Todos' : countText(chosen.length, 'selecionado(a)', 'selecionado(s)');

const STATUS: MultipleFilter = {
  type: 'multiple',
  label: 'Status',
  options: [
    { value: 'ATIVO', label: 'Ativo' },
    { value: 'INATIVO', label: 'Inativo' },
  ],
  initial: ['ATIVO'],
  closedText: chosenText,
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

export function userFilters(teams: UserFilterOptions['estruturas'] = []) {
  const estrutura: MultipleFilter = {
    type: 'multiple',
    label: 'Estrutura',
    options: [...MEMBERSHIP, ...teams.map(({ id, nome }) => ({ value: id, label: nome }))],
    closedText: chosenText,
  };
  return { status: STATUS, estrutura, bloqueio: BLOCK };
}

/** One of two that exclude each other; both, as well as neither, are all. */
const onlyOneOf = ([one = 'TODOS', other]: string[]) => (other ? 'TODOS' : one);

/** What the server is asked for. People choose teams and "with or without a team" in one field. */
export function userParams(chosen: Record<string, string>) {
  const { status = '', estrutura = '', ...others } = chosen;
  const places = estrutura.split(',').filter(Boolean);
  const isMembership = (place: string) => MEMBERSHIP.some(({ value }) => value === place);
  const teams = places.filter((place) => !isMembership(place));
  return {
    ...others,
    status: onlyOneOf(status.split(',').filter(Boolean)),
    estrutura: onlyOneOf(places.filter(isMembership)),
    // whoever is in any team is found already
    ...(teams.length > 0 && !places.includes('COM_VINCULO') && { equipe_ids: teams.join(',') }),
    includeInactive: 'true',
  };
}
