/** Creates single executions, also those that a phone has created without a connection. */
import { randomUUID } from 'node:crypto';
import { sortExecutorsByResponsibility } from '../../../../src/form/executorOrder';
import { either, hasPermission } from '../../access';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { canExecuteForm, createExecution, findAssignment } from '../../executions/creation/assignment';
import { listActiveForms, listExecutorsForForms, toFormChoices } from '../../executions/creation/choices';
import { getFrozenForm } from '../../executions/creation/frozenForms';
import { notifyAssignees } from '../../executions/creation/notifyAssignees';
import { parsePlannedTime } from '../../executions/creation/plannedTime';
import { buildTargetPage, filterTargetChoices } from '../../executions/creation/targetChoices';
import { isPortalUserWith } from '../../executions/rights';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { notFound } from '../../http/failures';
import { targetRecord } from '../../targets/record';
import { findTarget, targetAccessOf } from '../../targets/targetAccess';

/**
 * Two permissions divide these routes: `mayCreate` covers creation and its choice lists,
 * `mayChange` covers the forms offered while an execution is edited. The list of executors for a
 * target serves both cases, so either permission is enough there.
 */
export function addExecutionCreationRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;
  const mayCreate = isPortalUserWith('EXECUCOES_CRIAR_INDIVIDUAL');
  const mayChange = hasPermission('EXECUCOES_ALTERAR');

  api.guarded('POST /execucoes', mayCreate, (caller, request, reply) => {
    const body = new Body(request.body);
    const key = body.optionalText('chave_idempotencia');
    // The account id is part of the stored key, so equal keys from two users don't collide:
    // account 'a1' with key 'k7' gives 'a1 k7'. Without a key, the lookup below is skipped and
    // every request creates an execution.
    const ownKey = key && `${caller.account.id} ${key}`;
    const known = ownKey && findByIdempotencyKey(caller.portal, ownKey);
    // A retry is answered before the ids are read and checked, so it succeeds even if the form or
    // target has become unavailable since. It also skips the 201 status, as nothing was created.
    if (known) return { data: known.record };
    const ids = {
      formulario_id: body.value('formulario_id'),
      alvo_id: body.value('alvo_id'),
      executor_id: body.value('executor_id'),
    };
    // findAssignment receives the portal but not the caller, so the caller's own view of targets
    // is handed over as a function.
    const assignment = findAssignment(data, caller.portal, ids, targetAccessOf(data, caller).maySee);
    const plan = parsePlannedTime(
      body.optionalText('data_programada_data'),
      body.optionalText('data_programada_hora'),
    );
    const execution = createExecution(service, caller, assignment, plan);
    // Nothing is awaited between the key lookup and this line, so a second request with the same
    // key can't slip in between. An `await` added there would open a gap for duplicates.
    execution.campo.chave_criacao = ownKey;
    notifyAssignees(service, [execution]);
    reply.code(201);
    return { data: execution.record };
  });

  api.guarded('GET /execucoes/executores-disponiveis', mayCreate, ({ portal }) => ({
    data: listExecutorsForForms(data, portal, listActiveForms(portal)),
  }));

  api.guarded(
    'GET /execucoes/alvos/:id/executores-disponiveis',
    either(mayCreate, mayChange),
    (caller, { params, query }) => {
      const target = findTarget(data, caller, params.id);
      // An inactive target doesn't fail the request; it drops the form, and the list is built for
      // `undefined` instead.
      const form = target.ativo ? caller.portal.formularios.get(query.formulario_id ?? '') : undefined;
      // The order depends on both the target and the signed-in user, so the result can't be shared
      // between users.
      const items = sortExecutorsByResponsibility(listExecutorsForForms(data, caller.portal, [form]), {
        target: targetRecord(data, caller.portal, target),
        userId: caller.account.id,
      });
      return { data: { alvo_id: target.id, items } };
    },
  );

  api.guarded('GET /execucoes/edicao/formularios-disponiveis', mayChange, (caller, { query }) => {
    // The target is read straight from the portal's map, so an unknown id leads to an empty list
    // and not to an error.
    const target = caller.portal.alvos.get(query.alvo_id ?? '');
    const executor = data.accounts.get(query.executor_id ?? '');
    const isOffered = target?.ativo && targetAccessOf(data, caller).maySee(target);
    // Target and executor are the same for each form, so if either is missing, or the target is
    // inactive or hidden from the caller, no form is left.
    const forms = listActiveForms(caller.portal).filter(
      (form) => isOffered && executor && canExecuteForm(caller.portal, form, executor),
    );
    return { data: toFormChoices(forms) };
  });

  api.guarded('GET /execucoes/criacao-manual/formularios-disponiveis', mayCreate, ({ portal }) => ({
    data: toFormChoices(listActiveForms(portal)),
  }));

  api.guarded('GET /execucoes/criacao-manual/alvos-disponiveis', mayCreate, (caller, { query }) => {
    // Inactive targets are dropped without a reason, unlike in the batch routes, which can list
    // them with one. The empty object below therefore adds no fields to the records.
    const targets = filterTargetChoices(data, caller, query).filter(({ ativo }) => ativo);
    return { data: buildTargetPage(data, caller, targets, query, () => ({})) };
  });

  api.guarded(
    'GET /execucoes/criacao-manual/formularios/:id/estrutura',
    mayCreate,
    ({ portal }, { params }) => {
      const form = portal.formularios.get(params.id);
      // An inactive form is answered just like an unknown one.
      if (!form?.ativo) throw notFound();
      return { data: getFrozenForm(form, clock.timestamp(), randomUUID).snapshot.secoes };
    },
  );
}

/** Also finds deleted executions, which a phone's repeated request must not create again. */
function findByIdempotencyKey(
  { execucoes, execucoes_excluidas }: Portal,
  key: string,
): Execution | undefined {
  // Executions created without a key hold `undefined` here and can't match, because callers pass a
  // non-empty key. The search goes through all executions of the portal, current ones first; a
  // match among the deleted ones gives the client that old record back.
  return [...execucoes.values(), ...execucoes_excluidas.values()].find(
    ({ campo }) => campo.chave_criacao === key,
  );
}
