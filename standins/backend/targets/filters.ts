/** Filters targets. Selected values of one filter are combined with OR, different filters with AND. */
import { createTextSearch } from '../../../src/text/textSearch';
import { findPortalLink } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import { currentResponsibleLinks, type Target } from '../data/targets';

/**
 * Parameters as text; a filter with several selected values has them in one text, separated by
 * commas.
 */
type Query = Partial<Record<string, string>>;
type Test = (target: Target) => boolean;

/** Queries separate cities by commas, so the commas within a city are replaced. */
export const cityFilterValue = ({ cidade }: Target) => cidade?.replaceAll(',', ' ') ?? '';

/** Accepts targets with one of the selected values and, if `without` is "true", those without any value. */
function valueFilter(
  values: string | undefined,
  without: string | undefined,
  valuesOf: (target: Target) => string[],
): Test[] {
  // An absent filter adds no test at all, so it restricts nothing.
  if (values === undefined && without !== 'true') return [];
  // The set is empty if only `without` is given; then just the targets without a value pass.
  const wanted = new Set(values?.split(','));
  return [
    (target) => {
      const held = valuesOf(target).filter(Boolean);
      // With "a,b" selected and `without` "true", a target holding b and c passes, as does one
      // holding nothing, but one holding only c fails.
      return held.length === 0 ? without === 'true' : held.some((value) => wanted.has(value));
    },
  ];
}

function presenceFilter(state: string | undefined, has: Test): Test[] {
  // "com" keeps the targets that have it; any other given state keeps those that lack it.
  return state === undefined ? [] : [(target) => has(target) === (state === 'com')];
}

/**
 * Each of these fields is searched by its own parameter, while `busca` looks in several fields at
 * once.
 */
const TEXT_FILTERS = ['bairro', 'cpf_cnpj', 'contato_nome', 'contato_telefone', 'cep'] as const;

export function targetFilter(data: BackendData, portal: Portal, query: Query): Test {
  // Links whose account is unknown are skipped: the empty array vanishes in `flatMap`.
  const people = (target: Target) =>
    currentResponsibleLinks(target).flatMap(({ usuario_id }) => data.accounts.get(usuario_id) ?? []);
  // Searches and value sets are built here once per query, and the returned test reuses them for
  // each target. A new filter belongs in this list, as an array of tests that is empty when the
  // filter is absent.
  const tests = [
    createTextSearch((target: Target) => [
      target.nome,
      target.codigo_externo,
      target.cidade,
      ...people(target).flatMap((account) => [
        account.nome,
        findPortalLink(account, portal)?.codigo_identificacao,
      ]),
    ])(query.busca ?? ''),
    ...TEXT_FILTERS.map((field) => createTextSearch((target: Target) => [target[field]])(query[field] ?? '')),
    ...valueFilter(query.status, undefined, ({ ativo }) => [String(ativo)]),
    ...valueFilter(query.classificacao_ids, query.sem_classificacao, (target) => target.classificacao_ids),
    ...valueFilter(query.responsavel_ativo_usuario_ids, query.sem_responsaveis, (target) =>
      currentResponsibleLinks(target).map(({ usuario_id }) => usuario_id),
    ),
    ...valueFilter(query.cidades, query.sem_cidade, (target) => [cityFilterValue(target)]),
    ...valueFilter(query.ufs, query.sem_uf, ({ estado }) => [estado ?? '']),
    ...presenceFilter(query.classificacao_estado, ({ classificacao_ids }) => classificacao_ids.length > 0),
    ...presenceFilter(
      query.geolocalizacao_estado,
      ({ latitude, longitude }) => latitude !== null && longitude !== null,
    ),
  ];
  // Stops at the first test that fails.
  return (target) => tests.every((test) => test(target));
}
