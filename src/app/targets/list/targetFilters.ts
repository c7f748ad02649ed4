/*
 * Describes the filters of the target list as data: for each one its type, label, choices and
 * texts. The result's keys name the filters, and `useTargetList` passes the whole object to the
 * grid's filter hook, together with the status that `statusFilterFromUrl` reads from the address.
 * Choices that depend on the data come from the server's `options`, so the filters are built again
 * when these arrive.
 */
import type { TargetFilterOptions } from '../../../client/records/target';
import { inflect } from '../../../text/words/agreement';
import {
  type ChoiceFilter,
  formatSelectedCount,
  type MultipleFilter,
  type TextFilter,
  WITHOUT_VALUE,
} from '../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusFilter } from '../../core/widgets/chips/activeStatus';

const textFilter = (label: string): TextFilter => ({ type: 'text', label });

/** Offers "without responsible users" only if the user may see such targets, and some exist. */
function responsibleUsersFilter(
  words: PortalWords,
  options: TargetFilterOptions | undefined,
): MultipleFilter {
  const { Responsible, Responsibles, responsibles } = words;
  const nobody = `Sem ${responsibles}`;
  // Both flags must be set. While `options` is undefined, this is undefined too, and the entry is
  // left out.
  const offersNobody = options?.can_filter_without_responsibles && options.empty_options.sem_responsaveis;
  // The default for `identificacao_label` applies if the server sent none. `searchText` joins both
  // labels, so that a search can match either, though only the first is displayed.
  const people = (options?.responsaveis ?? []).map(({ value, label, identificacao_label = label }) => ({
    value,
    label: identificacao_label,
    searchText: `${identificacao_label} ${label}`,
  }));

  // `WITHOUT_VALUE` is named in words and not counted among the selected users: with 'a', 'b' and
  // `WITHOUT_VALUE` chosen, the length is 3 and the text ends in '+ 2 selecionado(s)'.
  function closedText(chosen: string[]) {
    if (!chosen.includes(WITHOUT_VALUE)) return formatSelectedCount(chosen);
    return chosen.length === 1 ? nobody : `${nobody} + ${chosen.length - 1} selecionado(s)`;
  }

  return {
    type: 'multiple',
    label: Responsibles,
    options: offersNobody ? [...people, { value: WITHOUT_VALUE, label: nobody }] : people,
    withoutParam: 'sem_responsaveis',
    search: {
      label: `Pesquisar ${responsibles} por código ou nome`,
      placeholder: 'Pesquisar por código ou nome',
      emptyText: `Nenhuma opção em ${responsibles}`,
    },
    closedText,
    missingText: `${Responsible} não ${inflect('encontrada', Responsible)}`,
  };
}

/**
 * The empty value stands for no restriction. For 'geolocalização' the other two choices read 'Com
 * geolocalização' and 'Sem geolocalização'. `reportLabel` equals `label` unless the caller passes
 * its own.
 */
function createWithOrWithoutFilter(label: string, thing: string, reportLabel = label): ChoiceFilter {
  const options = [
    { value: '', label: 'Todos' },
    { value: 'com', label: `Com ${thing}` },
    { value: 'sem', label: `Sem ${thing}` },
  ];
  return { type: 'choice', label, reportLabel, options };
}

/** The lists to choose from are empty until the server has sent `options`. */
export function buildTargetFilters(words: PortalWords, options: TargetFilterOptions | undefined) {
  const { Classification, classification, Classifications } = words;
  // Unlike the cities and states, this list is never empty: the entry for targets without a
  // classification is there before the server has answered.
  const classifications: MultipleFilter = {
    type: 'multiple',
    label: Classifications,
    options: [
      { value: WITHOUT_VALUE, label: `Sem ${words.classifications}` },
      ...(options?.classificacoes ?? []),
    ],
    withoutParam: 'sem_classificacao',
    missingText: `Não foi possível localizar ${classification}`,
  };
  const cities: MultipleFilter = { type: 'multiple', label: 'Cidade', options: options?.cidades ?? [] };
  const states: MultipleFilter = { type: 'multiple', label: 'UF', options: options?.ufs ?? [] };
  return {
    classificacao_ids: classifications,
    responsavel_ativo_usuario_ids: responsibleUsersFilter(words, options),
    ativo: activeStatusFilter(options?.status),
    cidades: cities,
    ufs: states,
    bairro: textFilter('Bairro'),
    cpf_cnpj: textFilter('CPF/CNPJ'),
    contato_nome: textFilter('Contato'),
    contato_telefone: textFilter('Telefone'),
    cep: textFilter('CEP'),
    classificacao_estado: createWithOrWithoutFilter(
      `${Classification} ${inflect('vinculada', Classification)}`,
      classification,
      `Vínculos com ${Classifications}`,
    ),
    geolocalizacao_estado: createWithOrWithoutFilter('Geolocalização', 'geolocalização'),
  };
}

/** Reads the status from a link to the list, such as the dashboard's. */
export function statusFilterFromUrl(parameters: URLSearchParams): string[] {
  // Spaces and case don't matter, so ' Inativo' counts as 'INATIVO'. An empty array means no
  // restriction by status; a missing or unknown value selects the active targets.
  switch (parameters.get('status')?.trim().toUpperCase()) {
    case 'INATIVO':
    case 'FALSE':
      return ['false'];
    case 'TODOS':
      return [];
    default:
      return ['true'];
  }
}
