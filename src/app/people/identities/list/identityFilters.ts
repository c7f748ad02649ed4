/*
 * Defines the filters of the global user list and reads their values from a URL. Two status
 * filters exist, but only one applies at a time: the status in the Portal if one is selected,
 * otherwise the global one. The parser follows the same rule, so a local status without a Portal
 * is dropped from the values and not just from the visible filters.
 */
import type { GlobalIdentity, IdentityPortalOption } from '../../../../client/records/people/globalIdentity';
import { countText } from '../../../../text/numbers';
import type {
  ChoiceFilter,
  FilterDefinitions,
  MultipleFilter,
} from '../../../core/grid/filters/filterDefinitions';

const STATUSES = [
  { value: 'ATIVO', label: 'Ativo' },
  { value: 'INATIVO', label: 'Bloqueado na plataforma' },
];

/** Global block status: the only filter that is applied in the browser and isn't kept in the URL. */
const STATUS: MultipleFilter<GlobalIdentity> = {
  type: 'multiple',
  label: 'Status global',
  options: STATUSES,
  initial: ['ATIVO'],
  param: null,
  valueIn: ({ ativo }) => (ativo ? 'ATIVO' : 'INATIVO'),
  closedText: (chosen) =>
    chosen.length > 1
      ? countText(chosen.length, 'selecionado', 'selecionados')
      : (STATUSES.find(({ value }) => value === chosen[0])?.label ?? 'Todos'),
};

/**
 * The options also serve as the list of values accepted from the URL, so an option added here
 * becomes valid there too.
 */
const LOCAL_STATUS: ChoiceFilter<GlobalIdentity> = {
  type: 'choice',
  label: 'Situação no Portal',
  options: [
    { value: '', label: 'Todos' },
    { value: 'ATIVO', label: 'Ativo' },
    { value: 'INATIVO', label: 'Inativo' },
  ],
};

export function buildGlobalUserFilters(portals: IdentityPortalOption[] = []) {
  const empresa_id: ChoiceFilter<GlobalIdentity> = {
    type: 'choice',
    label: 'Portal',
    options: [
      { value: '', label: 'Todos os Portais' },
      ...portals.map(({ id, nome }) => ({ value: id, label: nome })),
    ],
    missingText: 'Portal não encontrado',
  };
  return { status: STATUS, empresa_id, situacao_local: LOCAL_STATUS };
}

type IdentityFilters = ReturnType<typeof buildGlobalUserFilters>;

/** Returns the filters that apply: status in the Portal if one is selected, otherwise global status. */
export function getApplicableGlobalUserFilters(
  { status, empresa_id, situacao_local }: IdentityFilters,
  portalId: string,
): FilterDefinitions<GlobalIdentity> {
  return portalId ? { empresa_id, situacao_local } : { status, empresa_id };
}

export function parseGlobalUserFilters(address: URLSearchParams) {
  const read = (name: string) => address.get(name)?.trim() ?? '';
  const [empresa_id, local] = [read('empresa_id'), read('situacao_local')];
  // The query empresa_id=p1 with situacao_local=outra keeps p1 but gives an empty status, as
  // “outra” isn't an option.
  const isLocal = empresa_id !== '' && LOCAL_STATUS.options.some(({ value }) => value === local);
  return { search: read('search'), values: { empresa_id, situacao_local: isLocal ? local : '' } };
}
