/**
 * Builds the graph of forms that lead to each other by automation. The process viewer shows it for forms without a
 * process.
 */
import type { AutomationAction, DesignationRule } from '../../../src/form/authoring/automationRecords';
import { computeStageOrder } from '../../../src/form/processes/stageOrder';
import { targetActionLabel } from '../../../src/form/processes/targetActionLabels';
import type {
  FlowAlert,
  FlowCondition,
  FlowConnection,
  FlowCycle,
  FlowDesignation,
  FlowForm,
  FlowGraph,
  FlowStage,
  FlowTargetAction,
} from '../../../src/form/records/processRecords';
import type { BackendData, Portal } from '../data/backendData';
import type { Form } from '../data/forms';
import { describeCondition, operatorLabel } from '../executions/automation/conditions';
import { listFollowUpActions } from './automation';

/**
 * One action with both of its ends looked up. Two forms can have several links, one for each
 * action between them.
 */
interface FormLink {
  from: Form;
  to: Form;
  action: AutomationAction;
}

/** Contains all forms that are connected with this one or, if `modo` is "local", only its direct neighbours. */
export function buildFormChain(
  data: BackendData,
  portal: Portal,
  form: Form,
  modo: FlowGraph['modo'],
): FlowGraph {
  const saved = listFollowUpActions(portal).flatMap(({ form: from, action, destinationId }): FormLink[] => {
    const to = portal.formularios.get(destinationId);
    // Actions whose destination the Portal no longer has are left out. A destination that is
    // merely inactive stays in the graph and gets an alert.
    return to ? [{ from, to, action }] : [];
  });
  const near = saved.filter(({ from, to }) => from === form || to === form);
  // The form itself is added explicitly, as it must be in the graph even if it has no links.
  const forms =
    modo === 'local' ? new Set([form, ...near.flatMap(linkedFormsOf)]) : findConnectedForms(form, saved);
  // Checking the origin is enough: in the full graph, a link's destination is connected whenever
  // its origin is. The local graph starts from `near`, so links between two neighbours aren't
  // shown.
  const links = (modo === 'local' ? near : saved).filter(({ from }) => forms.has(from));

  // Returns don't count as steps, or they would hide where the chain starts: if A leads to B and B
  // returns to A, A must remain a root.
  const steps = links
    .filter(({ action }) => !action.retornar_tarefa_anterior)
    .map(({ from, to, action }) => ({ id: action.id, from: from.id, to: to.id }));
  const ids = [...forms].map(({ id }) => id);
  // A root is a form that no step leads to. In the local graph, only the links shown there are
  // considered, so a neighbour may be a root here but not in the full graph.
  const roots = ids.filter((id) => !steps.some(({ to }) => to === id));
  // In a closed loop, such as A to B to A, there is no root, so the levels are counted from the
  // selected form. `roots` stays empty then, and no form is marked as one.
  const { levels, backward } = computeStageOrder(ids, roots.length > 0 ? roots : [form.id], steps);
  // The local graph has two levels: 1 for forms that the selected one leads to, 0 for itself and
  // for those that only lead to it. A neighbour on both sides gets 1.
  const levelOf = (id: string) =>
    modo === 'local'
      ? Number(id !== form.id && steps.some(({ from, to }) => from === form.id && to === id))
      : (levels.get(id) ?? 0);

  // Steps have the ids of their actions, which is why the backward ones can be looked up by action
  // id.
  const connections = links.map((order) => buildConnection(data, order, backward.has(order.action.id)));
  const nos = [...forms].map((each): FlowStage => {
    const actions = each.automacao?.acoes ?? [];
    // Every action that doesn't create an execution counts as a target action in the totals below,
    // in line with `listTargetActions`.
    const created = actions.filter(({ tipo }) => tipo === 'CRIAR_EXECUCAO').length;
    return {
      ...toFormRef(each),
      automacao_id: each.automacao?.id ?? '',
      automacao_ativa: each.automacao?.ativa ?? false,
      is_raiz: roots.includes(each.id),
      is_selecionado: each === form,
      nivel: levelOf(each.id),
      total_acoes: actions.length,
      total_acoes_criar_execucao: created,
      total_acoes_alvo: actions.length - created,
      exige_revisao_superior: each.exige_revisao_superior,
      formulario_id: each.id,
      formulario_reuso: 1,
    };
  });
  // The highest level can be taken without a check for an empty list, as the selected form is
  // always among the stages.
  return {
    formulario_origem: toFormRef(form),
    formulario_selecionado: toFormRef(form),
    formularios_raiz: [...forms].filter(({ id }) => roots.includes(id)).map(toFormRef),
    modo,
    profundidade_maxima: Math.max(...nos.map(({ nivel }) => nivel)),
    nos,
    arestas: connections,
    acoes_alvo: [...forms].flatMap((each) => listTargetActions(portal, each)),
    ciclos: connections.filter(({ is_ciclo }) => is_ciclo).map(buildCycle),
    alertas: connections.flatMap(({ alertas }) => alertas),
  };
}

const linkedFormsOf = ({ from, to }: FormLink) => [from, to];

/**
 * Follows links in both directions. If A and C lead to B, and C also leads to D, then starting
 * from A finds B, then C through B, then D. Forms already in the set aren't added again, so the
 * search also ends when there are loops.
 */
function findConnectedForms(form: Form, links: FormLink[]): Set<Form> {
  const joined = new Set([form]);
  // the loop also visits forms that are added to the set meanwhile
  for (const each of joined) {
    for (const end of links.filter((order) => linkedFormsOf(order).includes(each)).flatMap(linkedFormsOf))
      joined.add(end);
  }
  return joined;
}

const toFormRef = ({ id, codigo, nome, ativo, excluido }: Form): FlowForm => ({
  id,
  codigo,
  nome,
  ativo: ativo && !excluido,
});

const originFieldsOf = ({ id, codigo, nome }: Form) => ({
  origem_id: id,
  origem_codigo: codigo,
  origem_nome: nome,
});

/**
 * A connection is a cycle if it is declared as a return or if the stage order found it to lead
 * backward. The alert depends on `toFormRef`, for which a deleted form is inactive even if its own
 * flag says otherwise.
 */
function buildConnection(data: BackendData, { from, to, action }: FormLink, isLoop: boolean): FlowConnection {
  const isReturn = action.retornar_tarefa_anterior === true;
  return {
    id: action.id,
    ...originFieldsOf(from),
    destino_id: to.id,
    destino_codigo: to.codigo,
    destino_nome: to.nome,
    ordem: actionPositionOf(from, action),
    tipo: action.tipo,
    tipo_rotulo: 'Criar Execução',
    ativa: action.ativa,
    automacao_ativa: from.automacao?.ativa ?? false,
    anexar_pdf_origem: action.anexar_pdf_origem === true,
    aguardar_convergencia: action.aguardar_convergencia === true,
    retornar_tarefa_anterior: isReturn,
    convergencia_grupo_id: action.convergencia_grupo_id ?? '',
    convergencia_grupo_nome: action.convergencia_grupo_nome ?? '',
    designado: buildDesignation(data, action),
    condicao: buildCondition(from, action),
    is_ciclo: isReturn || isLoop,
    alertas: toFormRef(to).ativo ? [] : [unavailable(to, action)],
  };
}

/**
 * Positions start at 1. The action is found by identity, so it must be the object from this form's
 * own list: a copy would get position 0.
 */
const actionPositionOf = (form: Form, action: AutomationAction) =>
  (form.automacao?.acoes.indexOf(action) ?? 0) + 1;

/**
 * The type demands a label for every rule, so a new rule without one doesn't compile.
 */
const DESIGNATIONS: Record<DesignationRule, string> = {
  MESMO_DESIGNADO_ORIGEM: 'Mesmo designado da origem',
  RESPONSAVEL_PRINCIPAL_ALVO: 'Responsável principal do Alvo',
  USUARIO_ESPECIFICO: 'Usuário específico',
  PRIMEIRO_SUPERIOR_DISPONIVEL: 'Primeiro superior hierárquico disponível',
};

function buildDesignation(data: BackendData, action: AutomationAction): FlowDesignation | null {
  const { designado_regra: regra, designado_usuario_id } = action;
  if (!regra) return null;
  // For rules that name no person, and for unknown accounts, the user's fields become empty
  // strings while the rule and its label are still shown.
  const user = data.accounts.get(designado_usuario_id ?? '');
  return {
    regra,
    regra_rotulo: DESIGNATIONS[regra as DesignationRule],
    usuario_id: user?.id ?? '',
    usuario_nome: user?.nome ?? '',
    usuario_codigo: '',
  };
}

function buildCondition(form: Form, { condicao }: AutomationAction): FlowCondition | null {
  if (!condicao) return null;
  const questions = form.secoes.flatMap((section) => section.questions);
  // The question is looked for in the form's present sections. If it has been removed since, its
  // title and type are empty, and the description is made without it.
  const question = questions.find(({ id }) => id === condicao.pergunta_id);
  return {
    descricao: describeCondition(question, condicao),
    operador_rotulo: operatorLabel(condicao),
    pergunta_titulo: question?.titulo ?? '',
    pergunta_tipo: question?.tipo_pergunta_codigo ?? '',
  };
}

const unavailable = ({ id, nome }: Form, action: AutomationAction): FlowAlert => ({
  tipo: 'FORMULARIO_DESTINO_INATIVO',
  nivel: 'warning',
  formulario_id: id,
  acao_id: action.id,
  entidade_tipo: 'acao',
  entidade_id: action.id,
  mensagem: `O formulário de destino "${nome}" está indisponível.`,
});

function listTargetActions(portal: Portal, form: Form): FlowTargetAction[] {
  return (form.automacao?.acoes ?? []).flatMap((action) => {
    // Actions that create executions are already shown as connections between forms.
    if (action.tipo === 'CRIAR_EXECUCAO') return [];
    // Only the two classification actions have an id to look up. For the others, or if the
    // classification no longer exists, the result is null.
    const classification = portal.classificacoes.get(action.classificacao_id ?? '');
    return {
      id: action.id,
      ...originFieldsOf(form),
      ordem: actionPositionOf(form, action),
      tipo: action.tipo,
      tipo_rotulo: targetActionLabel(action.tipo),
      ativa: action.ativa,
      automacao_ativa: form.automacao?.ativa ?? false,
      classificacao: classification ? { nome: classification.nome } : null,
      condicao: buildCondition(form, action),
      alertas: [],
    };
  });
}

/**
 * Describes the cycle by the one connection that closes it, not by its full path: if A leads to B,
 * B to C, and C back to A, the path is C, A.
 */
function buildCycle(connection: FlowConnection): FlowCycle {
  const { origem_id, origem_codigo, origem_nome, destino_id, destino_codigo, destino_nome } = connection;
  // A return is a single step back that was configured as such, while the other kind leads round
  // without an end, so the two get different texts and types.
  const mensagem = connection.retornar_tarefa_anterior
    ? `${origem_nome} devolve o trabalho para ${destino_nome}.`
    : `${origem_nome} leva de volta a ${destino_nome}, sem fim.`;
  return {
    ...{ origem_id, origem_codigo, origem_nome, destino_id, destino_codigo, destino_nome },
    tipo: connection.retornar_tarefa_anterior ? 'RETORNO_TAREFA_ANTERIOR' : 'CICLO',
    acao_id: connection.id,
    caminho: [origem_id, destino_id],
    descricao: mensagem,
    mensagem,
  };
}
