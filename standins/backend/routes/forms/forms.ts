/*
 * Serves the forms of the caller's portal: listing, reading, creating, editing, deleting, copying,
 * canceling pending executions and finding the processes that use a form. Handlers look up the
 * form in the portal, validate the body before they change anything, and then edit the stored
 * object in place or add a new one to the portal's Map. Deletion only sets flags on the form, so
 * it stays in the Map and an edit that activates it restores it. The execution counts are worked
 * out from the portal's executions on each request and not kept on the form.
 */
import { randomUUID } from 'node:crypto';
import type { SaveFormResponse } from '../../../../src/form/authoring/records';
import { either, hasPermission, hasPermissionFor } from '../../access';
import type { Portal } from '../../data/backendData';
import type { Form } from '../../data/forms';
import { cancelExecution } from '../../executions/ending';
import { isPortalUserWith } from '../../executions/rights';
import { copySections, createIdMapper, setQuestionImage } from '../../forms/copies';
import {
  assertCodeUnused,
  buildForm,
  findForm,
  findUnusedCode,
  listForms,
  NEW_FORM_SETTINGS,
  parseFormSettings,
  toFormRecord,
} from '../../forms/settings';
import { findStagesUsingForm } from '../../forms/uses';
import type { Api } from '../../http/api';
import { conflict } from '../../http/failures';

const mayRead = hasPermissionFor('FORMULARIOS_');

export function addFormRoutes(api: Api): void {
  const { service } = api;
  const { clock } = service;

  // Goes through all executions of the portal and returns a new array, whatever the status of the
  // executions.
  const executionsOf = ({ execucoes }: Portal, form: Form) =>
    [...execucoes.values()].filter(({ record }) => record.formulario_id === form.id);
  const pendingOf = (portal: Portal, form: Form) =>
    executionsOf(portal, form).filter(({ record }) => record.status === 'PENDENTE');

  api.guarded('GET /formularios', either(mayRead, hasPermission('BI_VISUALIZAR')), ({ portal }) => ({
    data: listForms(portal),
  }));

  api.guarded('GET /formularios/proximo-codigo', hasPermission('FORMULARIOS_CRIAR'), ({ portal }) => ({
    data: { codigo: findUnusedCode(portal) },
  }));

  api.guarded('GET /formularios/:id', mayRead, ({ portal }, { params }) => ({
    data: toFormRecord(findForm(portal, params.id)),
  }));

  api.guarded('POST /formularios', hasPermission('FORMULARIOS_CRIAR'), ({ portal }, request, reply) => {
    const settings = parseFormSettings(portal, request.body, NEW_FORM_SETTINGS);
    // The code is checked before the form is built and stored, so a refused request leaves the
    // portal unchanged.
    assertCodeUnused(portal, settings.codigo);
    const form = buildForm(settings, clock.timestamp());
    portal.formularios.set(form.id, form);
    reply.code(201);
    return { data: { form: toFormRecord(form) } };
  });

  api.guarded('PUT /formularios/:id', hasPermission('FORMULARIOS_EDITAR'), ({ portal }, { params, body }) => {
    const form = findForm(portal, params.id);
    // The current form supplies the values that the body leaves out, so { ativo: false } alone
    // keeps the name and description.
    const settings = parseFormSettings(portal, body, form);
    // The form is passed along so that keeping its own code is not taken for a conflict.
    assertCodeUnused(portal, settings.codigo, form);
    // Parsing and the check of the code come first, so a request they refuse leaves the form
    // untouched. The changes are made to the stored object itself, and congelado is cleared along
    // with them.
    Object.assign(form, settings, { updated_at: clock.timestamp(), congelado: null });
    // An active form can't stay deleted. On a deleted form, { ativo: true } therefore restores it,
    // while renaming it without activating it leaves it deleted.
    if (form.ativo) form.excluido = false;
    // The count tells the client how many executions are still pending after the change; this
    // route doesn't cancel them.
    const saved: SaveFormResponse = {
      ...toFormRecord(form),
      pendingExecutions: { total: pendingOf(portal, form).length },
    };
    return { data: saved };
  });

  api.guarded('DELETE /formularios/:id', hasPermission('FORMULARIOS_EXCLUIR'), ({ portal }, { params }) => {
    const form = findForm(portal, params.id);
    // Repeating the deletion succeeds without doing anything, so updated_at keeps the time of the
    // first one.
    if (form.excluido) return;
    // Executions of any status count, so canceled and finished ones also prevent deletion.
    if (executionsOf(portal, form).length > 0) {
      throw conflict('Este formulário já foi usado e não pode ser excluído.', 'FORM_IN_USE');
    }
    Object.assign(form, { ativo: false, excluido: true, updated_at: clock.timestamp() });
  });

  api.guarded(
    'POST /formularios/:id/duplicar',
    hasPermission('FORMULARIOS_CRIAR'),
    ({ portal }, request, reply) => {
      const original = findForm(portal, request.params.id);
      const updated_at = clock.timestamp();
      // The spread copies only the top level. The sections and the visibility are copied
      // separately, or an edit of the copy would also change the original. The value of ativo is
      // carried over, so the copy of a deleted form is not deleted but still inactive.
      const copy: Form = {
        ...original,
        id: randomUUID(),
        codigo: findUnusedCode(portal),
        nome: `${original.nome} (cópia)`,
        excluido: false,
        updated_at,
        secoes: copySections(original.secoes, createIdMapper(), updated_at, (question, path) => {
          // Gives the copied question its own entry for the picture, so the two forms don't share
          // a path. A path without a stored image is skipped.
          const image = portal.imagens_perguntas.get(path);
          if (image) setQuestionImage(portal, question, image);
        }),
        visibilidade: structuredClone(original.visibilidade),
        automacao: null,
        congelado: null,
      };
      portal.formularios.set(copy.id, copy);
      reply.code(201);
      return { data: toFormRecord(copy) };
    },
  );

  // users with a global role may edit forms, but not cancel executions
  api.guarded(
    'POST /formularios/:id/cancelar-pendentes',
    isPortalUserWith('FORMULARIOS_EDITAR'),
    (caller, { params }) => {
      const form = findForm(caller.portal, params.id);
      // The list is complete before the loop starts, so it doesn't shrink when canceling changes
      // the status, and its length is the number of canceled executions.
      const pending = pendingOf(caller.portal, form);
      for (const execution of pending) {
        cancelExecution(service, caller, execution, 'Pendências do formulário canceladas.');
      }
      // Executions already under way are left alone and merely counted. With 3 pending and 2
      // running, the answer is { canceled: 3, ignored: 2 }.
      const running = executionsOf(caller.portal, form).filter(
        ({ record }) => record.status === 'EM_ANDAMENTO',
      );
      return { data: { canceled: pending.length, ignored: running.length } };
    },
  );

  // The id goes straight to findStagesUsingForm instead of through findForm; for a form of another
  // portal this route answers with the code FORM_NOT_IN_PORTAL.
  api.guarded(
    'GET /formularios/:id/dependencias',
    hasPermission('PROCESSOS_VISUALIZAR'),
    ({ portal }, { params, query }) => ({ data: findStagesUsingForm(portal, params.id, query) }),
  );
}
