/*
 * Checks that reading a server record and saving it unedited sends back enum-like values the app
 * has no case for. Each case runs the real path: parse the record, turn it into the values of the
 * editor, and build the request from these. A step that replaced such a value with a default would
 * make its case fail.
 */
import { expect, it } from 'vitest';
import { formAutomation } from '../../../form/authoring/automationRecords';
import { formRecord, formVisibility } from '../../../form/authoring/records';
import { editableForm } from '../../../form/records/formRecords';
import { parse, type Schema } from '../../../text/data/schema';
import { buildAutomationRequest, createAutomationEdits } from './automation/rules/automationEdits';
import { references } from './automation/rules/testReferences';
import { buildFormSettingsRequest, toFormSettings } from './panels/form/formSettings';
import { buildRuleRequest, toRuleValues } from './panels/question/rules/ruleValues';
import { toVisibilityChoice } from './visibility/visibilityChoice';

/** Reads a server record, and returns the request that saves it without edits. */
function buildUneditedRequest<Value>(
  description: Schema<Value>,
  sent: object,
  bodyOf: (value: Value) => unknown,
) {
  // If parsing yields nothing, that result is returned as it is, and the comparison below fails.
  const value = parse(description, sent);
  return value && bodyOf(value);
}

/**
 * Has no `id`: the case adds one to what the server sends, and doesn't expect it in the request.
 */
const order = {
  tipo: 'CRIAR_EXECUCAO',
  programacao_modo: 'PROXIMA_VISITA',
  programacao_quantidade: 2,
  programacao_unidade: 'QUINZENAS',
  designado_regra: 'SORTEIO',
};
/**
 * The first rule varies the comparison operator, the second the type of condition.
 */
const rules = [
  { tipo_condicao: 'NUMERICO', operador_comparacao: 'MULTIPLO', valor_comparacao: 3 },
  { tipo_condicao: 'OPCAO_DIFERENTE', opcao_origem_id: 'o' },
];

// The requests are built while this table is evaluated, so an exception in one stops the whole
// file and not just its case.
it.each([
  [
    'the settings of a form',
    buildUneditedRequest(formRecord, { id: 'f', geolocalizacao_modo: 'A_CADA_HORA' }, (form) =>
      buildFormSettingsRequest(toFormSettings(form)),
    ),
    { geolocalizacao_modo: 'A_CADA_HORA' },
  ],
  [
    'the visibility of a form',
    buildUneditedRequest(formVisibility, { visibilidade_tipo: 'POR_REGIAO' }, toVisibilityChoice),
    { visibilidade_tipo: 'POR_REGIAO' },
  ],
  [
    'the automation of a form',
    buildUneditedRequest(formAutomation, { acoes: [{ id: 'a', ...order }] }, (automation) =>
      buildAutomationRequest(createAutomationEdits(automation), references),
    ),
    { acoes: [order] },
  ],
  [
    'the rules of a form',
    rules.map((rule) =>
      buildUneditedRequest(editableForm.rule, { id: 'r', ...rule }, (known) =>
        buildRuleRequest(toRuleValues(known)),
      ),
    ),
    rules,
  ],
])('saving %s keeps values that this app version doesn’t know yet', (_, body, sent) => {
  // Ignores additional properties in the request, but arrays must have the same length and order.
  expect(body).toMatchObject(sent);
});
