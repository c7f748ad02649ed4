/** Targets of a Portal. Deleting one only deactivates it. */
import type { Caller } from '../../access';
import { either, hasPermission, hasPermissionFor } from '../../access';
import type { Target } from '../../data/targets';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { paginate, sortByQuery, sortedByName } from '../../http/lists';
import { targetFilterOptions } from '../../targets/filterOptions';
import { targetFilter } from '../../targets/filters';
import { targetHistoryFor } from '../../targets/history';
import { TARGET_SORT_TEXTS } from '../../targets/order';
import { targetRecord } from '../../targets/record';
import { responsibleCandidates } from '../../targets/responsibles';
import {
  assertCodeIsFree,
  assertMayChangeLinks,
  changeTarget,
  createTarget,
  readTarget,
} from '../../targets/saving';
import { findTarget, listVisibleTargets } from '../../targets/targetAccess';

/**
 * Takes the beginning of a permission's name, so any of the LOCAIS_ permissions is enough to read
 * targets.
 */
const mayRead = hasPermissionFor('LOCAIS_');
/**
 * Opens the lookups to people who must pick a target elsewhere, such as for an execution, but may
 * not read the target pages.
 */
const mayChoose = either(
  mayRead,
  ...['EXECUCOES_CRIAR_INDIVIDUAL', 'EXECUCOES_CRIAR_LOTE', 'EXECUCOES_ALTERAR', 'BI_VISUALIZAR'].map(
    hasPermission,
  ),
);

export function addTargetRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  // Takes the caller first and returns a function of one target, so that it can be handed to map
  // or paginate directly.
  const recordIn =
    ({ portal }: Caller) =>
    (target: Target) =>
      targetRecord(data, portal, target);
  // Narrows to what the caller may see before any filter from the query applies, so no query can
  // widen the result. The list and the export share this, and so agree on content and order.
  const selected = (caller: Caller, query: Partial<Record<string, string>>) =>
    sortByQuery(
      listVisibleTargets(data, caller).filter(targetFilter(data, caller.portal, query)),
      TARGET_SORT_TEXTS,
      query,
    );

  api.guarded('GET /alvos', mayRead, (caller, { query }) => {
    const targets = selected(caller, query);
    // The empty query makes paginate ignore page and limit, so the ids of all matching targets
    // come at once. Filters and sorting still apply.
    if (query.somente_ids === 'true') return paginate(targets, {}, ({ id }) => ({ id }));
    return paginate(targets, query, recordIn(caller));
  });

  api.guarded('GET /alvos/exportacao', hasPermission('LOCAIS_EXPORTAR'), (caller, { query }) => ({
    data: selected(caller, query).map(recordIn(caller)),
  }));

  api.guarded('GET /alvos/filter-options', mayRead, (caller) => ({
    data: targetFilterOptions(data, caller),
  }));

  // Inactive targets are included unless the query says ativo=true; any other value, even false,
  // returns both kinds.
  api.guarded('GET /alvos/lookup', mayChoose, (caller, { query }) => ({
    data: sortedByName(listVisibleTargets(data, caller))
      .filter(({ ativo }) => ativo || query.ativo !== 'true')
      .map(({ id, nome, codigo_externo }) => ({ id, nome, codigo_externo })),
  }));

  // Returns full records in the order of the visible targets, not in that of the ids sent. Ids
  // that are unknown or out of reach are left out without an error, and a repeated id yields one
  // record.
  api.guarded('POST /alvos/por-ids', mayChoose, (caller, request) => {
    const ids = new Body(request.body).value('ids');
    if (!Array.isArray(ids)) throw refusedValue('Informe uma lista.', 'ids');
    const wanted = new Set(ids);
    return {
      data: listVisibleTargets(data, caller)
        .filter(({ id }) => wanted.has(id))
        .map(recordIn(caller)),
    };
  });

  // Without alvo_id the candidates are those for a new target. With it, people already linked to
  // that target can appear too, even if the caller may not select them.
  api.guarded('GET /alvos/responsaveis', mayRead, (caller, { query }) => ({
    data: responsibleCandidates(
      data,
      caller,
      query.alvo_id === undefined ? null : findTarget(data, caller, query.alvo_id),
    ),
  }));

  api.guarded('GET /alvos/:id', mayRead, (caller, { params }) => ({
    data: recordIn(caller)(findTarget(data, caller, params.id)),
  }));

  api.guarded('GET /alvos/:id/timeline', mayRead, (caller, { params }) => ({
    data: targetHistoryFor(data, caller, findTarget(data, caller, params.id)),
  }));

  // All checks run before createTarget, so a refused request stores nothing. The null in both
  // assertions stands for a target that doesn't exist yet.
  api.guarded('POST /alvos', hasPermission('LOCAIS_CRIAR'), (caller, request, reply) => {
    const members = readTarget(request.body);
    assertMayChangeLinks(service, caller, null, members);
    assertCodeIsFree(caller, null, members.codigo_externo);
    reply.code(201);
    return { data: recordIn(caller)(createTarget(service, caller, members, 'MANUAL')) };
  });

  // The target itself is passed to the code check, so keeping its own code is no conflict.
  // changeTarget alters this same object, which is why the answer built from it afterwards shows
  // the new values.
  api.guarded('PUT /alvos/:id', hasPermission('LOCAIS_EDITAR'), (caller, { params, body }) => {
    const target = findTarget(data, caller, params.id);
    const members = readTarget(body);
    assertMayChangeLinks(service, caller, target, members);
    assertCodeIsFree(caller, target, members.codigo_externo);
    changeTarget(service, caller, target, members);
    return { data: recordIn(caller)(target) };
  });

  // Runs as an ordinary change of one member, so it enters the target's history like an edit, and
  // repeating it adds nothing.
  api.guarded('DELETE /alvos/:id', hasPermission('LOCAIS_EXCLUIR'), (caller, { params }) => {
    changeTarget(service, caller, findTarget(data, caller, params.id), { ativo: false });
  });
}
