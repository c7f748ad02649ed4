/** Lists targets, in pages, for which an execution can be created. */
import type { TargetChoiceSortKey } from '../../../../src/client/records/target';
import { createTextSearch } from '../../../../src/text/textSearch';
import type { Caller } from '../../access';
import type { BackendData } from '../../data/backendData';
import { mainResponsibleIdOf, type Target } from '../../data/targets';
import { readPositiveInteger, sortByQuery } from '../../http/lists';
import { targetFilterOptions } from '../../targets/filterOptions';
import { targetFilter } from '../../targets/filters';
import { TARGET_SORT_TEXTS } from '../../targets/order';
import { targetRecord } from '../../targets/record';
import { listVisibleTargets } from '../../targets/targetAccess';

/**
 * Parameters as text, not yet checked; all are optional.
 */
type Query = Partial<Record<string, string>>;

/** The search covers only the target's code and name. */
export function filterTargetChoices(data: BackendData, caller: Caller, { busca, ...query }: Query): Target[] {
  const { portal } = caller;
  // The search text was taken out of the query above, so targetFilter doesn't get to see it.
  const isAsked = targetFilter(data, portal, query);
  const isFound = createTextSearch(({ codigo_externo, nome }: Target) => [codigo_externo, nome])(busca ?? '');
  const { codigo_externo, nome, cidade_estado } = TARGET_SORT_TEXTS;
  // The type demands a text for every sort key that the client knows, so a new key there fails to
  // compile until it is added here.
  const sortTexts: Record<TargetChoiceSortKey, (target: Target) => string> = {
    codigo_externo,
    nome,
    cidade_estado,
    // Sorts by the name of the main responsible person. Targets without one get an empty text.
    responsaveis: (target) => data.accounts.get(mainResponsibleIdOf(target) ?? '')?.nome ?? '',
  };
  // Starts from the targets that the caller may see, so no filter can reach beyond them. Inactive
  // ones aren't removed here.
  const found = listVisibleTargets(data, caller).filter((target) => isAsked(target) && isFound(target));
  return sortByQuery(found, sortTexts, query);
}

/**
 * Expects targets that are already filtered and sorted. The extra members are worked out just for
 * the targets on the page, and replace members of the same name.
 */
export function buildTargetPage<Extra extends object>(
  data: BackendData,
  caller: Caller,
  targets: Target[],
  query: Query,
  extraOf: (target: Target) => Extra,
) {
  const [page, limit] = [
    readPositiveInteger(query.page ?? '1', 'page'),
    readPositiveInteger(query.limit ?? '20', 'limit'),
  ];
  // Pages count from 1: page 2 with limit 20 takes indexes 20 to 39. A page past the end has no
  // items, but the total still counts all targets. 41 targets make 3 pages, and an empty list
  // still counts as 1.
  return {
    items: targets.slice((page - 1) * limit, page * limit).map((target) => ({
      ...toTargetChoice(data, caller, target),
      ...extraOf(target),
    })),
    total: targets.length,
    page,
    limit,
    total_pages: Math.max(1, Math.ceil(targets.length / limit)),
    filter_options: targetFilterOptions(data, caller),
  };
}

/**
 * Narrows the full record to what a choice needs, so that members added to targetRecord don't
 * appear here by themselves.
 */
function toTargetChoice(data: BackendData, { portal }: Caller, target: Target) {
  const record = targetRecord(data, portal, target);
  return {
    id: record.id,
    codigo_externo: record.codigo_externo,
    nome: record.nome,
    classificacoes: record.classificacoes,
    responsaveis: record.responsaveis,
    responsavel_usuario_id: record.responsavel_usuario_id,
    responsavel_apoio_usuario_id: record.responsavel_apoio_usuario_id,
    cidade: record.cidade,
    estado: record.estado,
    latitude: record.latitude,
    longitude: record.longitude,
    ativo: record.ativo,
  };
}
