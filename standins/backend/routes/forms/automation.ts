/** Automations that run when an execution of a form is finished. */
import { either, hasPermission } from '../../access';
import { buildAutomationOptions, parseAutomation, toAutomationRecord } from '../../forms/automation';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';

export function addFormAutomationRoutes(api: Api): void {
  const { data } = api.service;
  const mayManage = hasPermission('FORMULARIOS_AUTOMACOES_GERENCIAR');

  // Either permission is enough to read the choices, whereas reading or saving a form's automation
  // below takes mayManage alone.
  api.guarded(
    'GET /formularios/automacoes/opcoes',
    either(mayManage, hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR')),
    ({ portal }) => ({ data: buildAutomationOptions(data, portal) }),
  );

  api.guarded('GET /formularios/:id/automacao-conclusao', mayManage, ({ portal }, { params }) => ({
    data: toAutomationRecord(data, findForm(portal, params.id)),
  }));

  api.guarded('PUT /formularios/:id/automacao-conclusao', mayManage, ({ portal }, { params, body }) => {
    const form = findForm(portal, params.id);
    // The body is parsed before the assignment takes place, so when parsing throws, the form keeps
    // its earlier automation.
    form.automacao = parseAutomation(data, portal, form, body);
    // The answer is built from the stored form by the same function as in GET, so both routes
    // return the same shape.
    return { data: toAutomationRecord(data, form) };
  });
}
