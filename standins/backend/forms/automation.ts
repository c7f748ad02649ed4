/** Parses and returns a form's automation, and lists what its actions can refer to in the Portal. */
import { randomUUID } from 'node:crypto';
import type { AutomationOptions, ConvergenceGroup } from '../../../src/form/authoring/automationOptions';
import type {
  AutomationAction,
  AutomationActionKind,
  AutomationCondition,
  DesignationRule,
  FormAutomation,
} from '../../../src/form/authoring/automationRecords';
import { isUuid } from '../../../src/text/data/identifiers';
import { findPortalLink } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Form } from '../data/forms';
import { canExecuteForm } from '../executions/creation/assignment';
import { listActiveForms } from '../executions/creation/choices';
import { Body } from '../http/body';
import { refusedValue } from '../http/failures';
import { personRecord } from '../targets/record';

const ACTION_TYPES: AutomationActionKind[] = [
  'CRIAR_EXECUCAO',
  'ASSOCIAR_CLASSIFICACAO',
  'DESASSOCIAR_CLASSIFICACAO',
  'ATIVAR_ALVO',
  'INATIVAR_ALVO',
];
const DESIGNATION_RULES: DesignationRule[] = [
  'MESMO_DESIGNADO_ORIGEM',
  'RESPONSAVEL_PRINCIPAL_ALVO',
  'USUARIO_ESPECIFICO',
  'PRIMEIRO_SUPERIOR_DISPONIVEL',
];

/** Automations that were never saved have no id, by which the form builder recognises them. */
export function toAutomationRecord(data: BackendData, { automacao }: Form): FormAutomation {
  if (!automacao) return { ativa: false, acoes: [] };
  return {
    ...automacao,
    acoes: automacao.acoes.map((action) => {
      // The name is looked up at each reading, so a renamed account shows its present name.
      // Actions without a known account are returned as they are.
      const designated = data.accounts.get(action.designado_usuario_id ?? '');
      return designated ? { ...action, designado_usuario_nome: designated.nome } : action;
    }),
  };
}

/**
 * The request replaces the whole automation: actions that it doesn't contain are gone from the
 * result. `form` itself isn't changed here, and one refused action refuses the entire request. The
 * automation gets its id at the first save and keeps it afterwards.
 */
export function parseAutomation(
  data: BackendData,
  portal: Portal,
  form: Form,
  requestBody: unknown,
): NonNullable<Form['automacao']> {
  const body = new Body(requestBody);
  return {
    id: form.automacao?.id ?? randomUUID(),
    ativa: body.boolean('ativa'),
    acoes: body.list('acoes').map((action) => parseAction(data, portal, form, new Body(action))),
  };
}

export function parseAction(data: BackendData, portal: Portal, form: Form, body: Body): AutomationAction {
  const id = body.text('id');
  if (!isUuid(id)) throw refusedValue('A ação não pôde ser identificada.', 'acoes');
  const tipo = body.choice('tipo', ACTION_TYPES);
  const condicao = parseCondition(body.value('condicao'));
  // These fields are common to all types. An action is active unless `ativa` is explicitly false,
  // and the condition is left out, not stored as null, if there is none. The schedule mode is a
  // default that counts for actions which don't create executions.
  const action: AutomationAction = {
    id,
    tipo,
    ativa: body.value('ativa') !== false,
    programacao_modo: 'DATA_ATUAL',
    ...(condicao && { condicao }),
  };
  if (tipo === 'CRIAR_EXECUCAO') {
    // The order of the spreads matters: the mode from `parseSchedule` must come after `action` to
    // replace the default DATA_ATUAL.
    return {
      ...action,
      ...parseSchedule(body),
      ...parseFollowUp(data, portal, form, body, condicao !== null),
    };
  }
  // Activating or deactivating a target needs no further data. What remains below are the two
  // types that add or remove a classification.
  if (tipo === 'ATIVAR_ALVO' || tipo === 'INATIVAR_ALVO') return action;
  const classificacao_id = body.text('classificacao_id');
  // Inactive classifications are accepted too, although the options offer only active ones. An
  // action can thus be saved again after its classification was deactivated.
  if (!portal.classificacoes.has(classificacao_id)) {
    throw refusedValue('Escolha uma classificação deste Portal.', 'classificacao_id');
  }
  return { ...action, classificacao_id };
}

/**
 * Conditions are stored as sent. If the question is removed later, the condition is no longer met. If it gets another
 * type, its new answers are compared with the former value.
 */
function parseCondition(value: unknown): AutomationCondition | null {
  if (value == null) return null;
  const body = new Body(value);
  // The results of these two calls aren't used: they only check the fields. The value is returned
  // as it came, with its other fields, such as the question's id.
  body.choice('fonte', ['PONTUACAO_FINAL', 'RESPOSTA']);
  body.text('operador');
  return value as AutomationCondition;
}

function parseSchedule(body: Body): Partial<AutomationAction> & Pick<AutomationAction, 'programacao_modo'> {
  const programacao_modo = body.choice('programacao_modo', [
    'DATA_ATUAL',
    'APOS_PERIODO',
    'DEFINIR_FINALIZACAO',
  ]);
  // Quantity and unit belong to APOS_PERIODO alone. If they are sent with another mode, they are
  // dropped.
  if (programacao_modo !== 'APOS_PERIODO') return { programacao_modo };
  const programacao_quantidade = body.number('programacao_quantidade');
  // Refuses 0, -1 and 1.5, for example; the shortest period is 1.
  if (!Number.isInteger(programacao_quantidade) || programacao_quantidade < 1) {
    throw refusedValue('Informe um número inteiro maior que zero.', 'programacao_quantidade');
  }
  return {
    programacao_modo,
    programacao_quantidade,
    programacao_unidade: body.choice('programacao_unidade', ['DIAS', 'DIAS_UTEIS']),
  };
}

function parseFollowUp(
  data: BackendData,
  portal: Portal,
  form: Form,
  body: Body,
  isConditional: boolean,
): Partial<AutomationAction> {
  const destination = portal.formularios.get(body.text('formulario_destino_id'));
  // Forms are compared by identity, so `form` must be the object held by the Portal. Only a direct
  // step from a form to itself is refused. Longer loops, such as A to B and back to A, can be
  // saved and are shown as cycles in the graph of forms.
  if (!destination || destination === form) {
    throw refusedValue('Escolha outro formulário deste Portal como destino.', 'formulario_destino_id');
  }
  const designado_regra = body.choice('designado_regra', DESIGNATION_RULES);
  // The names must stay in the order of the two variables. Anything but true, including a missing
  // field, counts as false.
  const [waits, returns] = ['aguardar_convergencia', 'retornar_tarefa_anterior'].map(
    (field) => body.value(field) === true,
  );
  // A return without a condition would send the work back every time. Waiting on its own needs no
  // condition; it just can't be combined with a return.
  if (returns && (!isConditional || waits)) {
    throw refusedValue('O retorno precisa de uma condição e não aguarda outras tarefas.', 'condicao');
  }
  // The assignee is read only for USUARIO_ESPECIFICO, and the group only if the action waits.
  // Values sent for a rule that isn't chosen are therefore ignored and not validated.
  return {
    formulario_destino_id: destination.id,
    designado_regra,
    ...(designado_regra === 'USUARIO_ESPECIFICO' && {
      designado_usuario_id: parseAssignee(data, portal, destination, body),
    }),
    anexar_pdf_origem: body.value('anexar_pdf_origem') === true,
    retornar_tarefa_anterior: returns,
    aguardar_convergencia: waits,
    ...(waits && parseConvergence(portal, form, destination, body)),
  };
}

function parseAssignee(data: BackendData, portal: Portal, destination: Form, body: Body): string {
  const account = data.accounts.get(body.text('designado_usuario_id'));
  // The person must be able to execute the destination form, not the form whose automation this
  // is, as the new execution is made from the destination.
  if (!account || !canExecuteForm(portal, destination, account)) {
    throw refusedValue('Esta pessoa não pode executar o formulário de destino.', 'designado_usuario_id');
  }
  return account.id;
}

function parseConvergence(
  portal: Portal,
  form: Form,
  destination: Form,
  body: Body,
): Partial<AutomationAction> {
  const groups = listConvergenceGroups(portal);
  const name = body.optionalText('convergencia_grupo_nome');
  // The id is tried first. Otherwise a group is reused only if both its name and destination
  // match: the name of a group that leads to form B, used for an action that leads to form C,
  // starts a new group.
  const known =
    groups.find(({ id }) => id === body.value('convergencia_grupo_id')) ??
    groups.find((group) => group.nome === name && group.formulario_destino_ids.includes(destination.id));
  // A name that is sent takes precedence over the saved one, so a group found by its id can get
  // another name. If only the id is sent, the saved name is kept.
  const nome = name ?? known?.nome;
  if (nome === undefined) throw refusedValue('Dê um nome ao grupo de tarefas.', 'convergencia_grupo_nome');
  const sent = body.value('convergencia_participante_formulario_ids');
  // Ids of forms that this Portal doesn't have are dropped without an error, and anything but an
  // array counts as an empty list.
  const others = (Array.isArray(sent) ? sent.map(String) : []).filter((id) => portal.formularios.has(id));
  return {
    convergencia_grupo_id: known?.id ?? randomUUID(),
    convergencia_grupo_nome: nome,
    convergencia_participante_formulario_ids: [...new Set([form.id, ...others])],
  };
}

/** Actions of all forms that create executions. */
export const listFollowUpActions = (portal: Portal) =>
  [...portal.formularios.values()].flatMap((form) =>
    (form.automacao?.acoes ?? []).flatMap((action) =>
      action.tipo === 'CRIAR_EXECUCAO' && action.formulario_destino_id
        ? [{ form, action, destinationId: action.formulario_destino_id }]
        : [],
    ),
  );

/** Groups of actions that wait for each other. They are stored only as members of these actions. */
function listConvergenceGroups(portal: Portal): ConvergenceGroup[] {
  const groups = new Map<string, ConvergenceGroup>();
  for (const { action, destinationId } of listFollowUpActions(portal)) {
    // The first action found with a group's id determines the group's name; later actions only add
    // destinations and participants.
    const { convergencia_grupo_id: id, convergencia_grupo_nome: nome = '' } = action;
    if (!id) continue;
    const group = groups.get(id) ?? { id, nome, formulario_destino_ids: [], participantes: [] };
    groups.set(id, group);
    if (!group.formulario_destino_ids.includes(destinationId))
      group.formulario_destino_ids.push(destinationId);
    for (const formId of action.convergencia_participante_formulario_ids ?? []) {
      // A participant is a pair of form and destination. If form A takes part in a group through
      // actions that lead to B and to C, it is listed twice, once for each.
      const isListed = group.participantes.some(
        (participant) => participant.id === formId && participant.destino_id === destinationId,
      );
      if (!isListed) group.participantes.push({ id: formId, destino_id: destinationId });
    }
  }
  return [...groups.values()];
}

/**
 * Compares by the rules of Portuguese, so that "Água" is sorted among the names with A; by
 * character codes it would come after Z.
 */
const compareByName = (a: { nome: string }, b: { nome: string }) => a.nome.localeCompare(b.nome, 'pt-BR');

export function buildAutomationOptions(data: BackendData, portal: Portal): AutomationOptions {
  // The forms to choose from must be active, whereas the groups and follow-up actions below come
  // from all forms of the Portal.
  const forms = listActiveForms(portal);
  return {
    formularios: forms.map(({ id, codigo, nome }) => ({ id, codigo, nome })).sort(compareByName),
    classificacoes: [...portal.classificacoes.values()]
      .filter(({ ativo }) => ativo)
      .map(({ id, nome }) => ({ id, nome }))
      .sort(compareByName),
    usuarios: [...data.accounts.values()]
      .filter((account) => findPortalLink(account, portal))
      .map((account) => {
        const { nome, identificacao_label } = personRecord(portal, account);
        // Lists the forms that this person can execute, so that people can be matched to the
        // chosen destination. Whoever can execute none of the active forms is left out below.
        const formulario_ids = forms
          .filter((form) => canExecuteForm(portal, form, account))
          .map(({ id }) => id);
        return { id: account.id, nome, identificacao_label, formulario_ids };
      })
      .filter(({ formulario_ids }) => formulario_ids.length > 0)
      .sort(compareByName),
    grupos_convergencia: listConvergenceGroups(portal),
    acoes_criar_execucao: listFollowUpActions(portal).map(({ form, action, destinationId }) => ({
      formulario_origem_id: form.id,
      formulario_origem_codigo: form.codigo,
      formulario_origem_nome: form.nome,
      formulario_destino_id: destinationId,
      convergencia_grupo_id: action.convergencia_grupo_id ?? '',
      convergencia_grupo_nome: action.convergencia_grupo_nome ?? '',
    })),
  };
}
