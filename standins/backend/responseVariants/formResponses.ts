/*
 * Links the routes of forms, their visibility, automation, import and categories to the schemas by
 * which the client reads the answers. minimizeResponse looks the request's route up here, and
 * omitOptionalMembers then follows the schema into lists and nested records. Item categories use
 * the same `category` schema as form categories.
 */
import { automationOptions } from '../../../src/form/authoring/automationOptions';
import { formAutomation } from '../../../src/form/authoring/automationRecords';
import { importedForm, packagePreview } from '../../../src/form/authoring/formPackage';
import {
  cancelledExecutions,
  category,
  formListItem,
  formRecord,
  formVisibility,
  offeredQuestionType,
  saveFormResponse,
  visibilityUserOption,
} from '../../../src/form/authoring/records';
import { editableForm } from '../../../src/form/records/formRecords';
import { list, record } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * A schema describes the content of `data`. Creating and importing wrap the form in a record, so
 * its schema stands one level deeper: the wrapper has no id and is reduced, but a string id in the
 * form inside decides again for that form.
 */
export const formResponses: ResponseSchemas = {
  'GET /formularios': list(formListItem),
  'GET /formularios/:id': formRecord,
  'GET /formularios/:id/estrutura': list(editableForm.section),
  'GET /formularios/tipos-pergunta': list(offeredQuestionType),
  'POST /formularios': record({ form: formRecord }),
  'PUT /formularios/:id': saveFormResponse,
  'POST /formularios/:id/cancelar-pendentes': cancelledExecutions,
  'POST /formularios/:id/duplicar': formRecord,
  'GET /formularios/:id/visibilidade': formVisibility,
  'PUT /formularios/:id/visibilidade': formVisibility,
  'GET /formularios/:id/visibilidade/usuarios-disponiveis': list(visibilityUserOption),
  'GET /formularios/:id/automacao-conclusao': formAutomation,
  'PUT /formularios/:id/automacao-conclusao': formAutomation,
  'GET /formularios/automacoes/opcoes': automationOptions,
  'POST /formularios/importar/preview': packagePreview,
  'POST /formularios/importar': record({ formulario: importedForm }),
  'GET /formularios/categorias': list(category),
  'POST /formularios/categorias': category,
  'PUT /formularios/categorias/:id': category,
  'GET /itens/categorias': list(category),
  'POST /itens/categorias': category,
  'PUT /itens/categorias/:id': category,
};
