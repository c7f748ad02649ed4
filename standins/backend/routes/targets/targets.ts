/** Targets of a Portal. Deleting one only deactivates it. */
import type { Caller } from '../../access';
import { either, holds, holdsAny } from '../../access';
import type { Target } from '../../data/targets';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { pageOf, sortedAsAsked, sortedByName } from '../../http/lists';
import { targetFilterOptions } from '../../targets/filterOptions';
import { targetFilter } from '../../targets/filters';
import { historyFor } from '../../targets/history';
import { TARGET_SORT_TEXTS } from '../../targets/order';
import { findTarget, targetsWithin } from '../../targets/reach';
import { targetRecord } from '../../targets/record';
import { responsibleCandidates } from '../../targets/responsibles';
import { changeTarget, checkCode, checkLinks, createTarget, readTarget } from '../../targets/saving';

const mayRead = holdsAny('LOCAIS_');
const mayChoose = either(
  mayRead,
  ...['EXECUCOES_CRIAR_INDIVIDUAL', 'EXECUCOES_CRIAR_LOTE', 'EXECUCOES_ALTERAR', 'BI_VISUALIZAR'].map(holds),
);

export function targetRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  const recordIn =
    ({ portal }: Caller) =>
    (target: Target) =>
      targetRecord(data, portal, target);
  const selected = (caller: Caller, query: Partial<Record<string, string>>) =>
    sortedAsAsked(
      targetsWithin(data, caller).filter(targetFilter(data, caller.portal, query)),
      TARGET_SORT_TEXTS,
      query,
    );

  api.guarded('GET /alvos', mayRead, (caller, { query }) => {
    const targets = selected(caller, query);
    if (query.somente_ids === 'true') return pageOf(targets, {}, ({ id }) => ({ id }));
    return pageOf(targets, query, recordIn(caller));
  });

  api.guarded('GET /alvos/exportacao', holds('LOCAIS_EXPORTAR'), (caller, { query }) => ({
    data: selected(caller, query).map(recordIn(caller)),
  }));

  api.guarded('GET /alvos/filter-options', mayRead, (caller) => ({
    data: targetFilterOptions(data, caller),
  }));

  api.guarded('GET /alvos/lookup', mayChoose, (caller, { query }) => ({
    data: sortedByName(targetsWithin(data, caller))
      .filter(({ ativo }) => ativo || query.ativo !== 'true')
      .map(({ id, nome, codigo_externo }) => ({ id, nome, codigo_externo })),
  }));

  api.guarded('POST /alvos/por-ids', mayChoose, (caller, request) => {
    const ids = new Body(request.body).value('ids');
    if (!Array.isArray(ids)) throw refusedValue('Informe uma lista.', 'ids');
    const wanted = new Set(ids);
    return {
      data: targetsWithin(data, caller)
        .filter(({ id }) => wanted.has(id))
        .map(recordIn(caller)),
    };
  });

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
    data: historyFor(data, caller, findTarget(data, caller, params.id)),
  }));

  api.guarded('POST /alvos', holds('LOCAIS_CRIAR'), (caller, request, reply) => {
    const members = readTarget(request.body);
    checkLinks(service, caller, null, members);
    checkCode(caller, null, members.codigo_externo);
    reply.code(201);
    return { data: recordIn(caller)(createTarget(service, caller, members, 'MANUAL')) };
  });

  api.guarded('PUT /alvos/:id', holds('LOCAIS_EDITAR'), (caller, { params, body }) => {
    const target = findTarget(data, caller, params.id);
    const members = readTarget(body);
    checkLinks(service, caller, target, members);
    checkCode(caller, target, members.codigo_externo);
    changeTarget(service, caller, target, members);
    return { data: recordIn(caller)(target) };
  });

  api.guarded('DELETE /alvos/:id', holds('LOCAIS_EXCLUIR'), (caller, { params }) => {
    changeTarget(service, caller, findTarget(data, caller, params.id), { ativo: false });
  });
}
