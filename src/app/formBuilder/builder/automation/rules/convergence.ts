/**
 * Convergence groups: several forms can lead to the same next form. An action can wait until the tasks of all forms in
 * its group are finished, so that only one execution is created. A group always includes the action's own form.
 */
import type { ConvergenceGroup } from '../../../../../form/authoring/automationOptions';
import { joinOrDash } from '../../../../../text/cells';
import { ROUTINE_TEXT_COLLATOR } from '../../../../../text/collation';
import { filterUsersAllowedForForm } from '../../../assigneeRules';
import type { AutomationActionDraft, AutomationReferences } from './actionDraft';

export const codeAndName = ({ codigo, nome }: AutomationReferences['form']) =>
  joinOrDash([codigo, nome], ' — ');

/** Form whose tasks an action can wait for, and the convergence group that the form already belongs to. */
interface ConvergenceCandidate {
  form: AutomationReferences['form'];
  groupId?: string;
  groupName?: string;
}

export function convergenceCandidates(
  destinationId: string | undefined,
  { form, options }: AutomationReferences,
): ConvergenceCandidate[] {
  const candidates = new Map<string, ConvergenceCandidate>([[form.id, { form }]]);
  for (const action of options.acoes_criar_execucao) {
    if (action.formulario_destino_id !== destinationId) continue;
    candidates.set(action.formulario_origem_id, {
      form: {
        id: action.formulario_origem_id,
        codigo: action.formulario_origem_codigo,
        nome: action.formulario_origem_nome,
      },
      groupId: action.convergencia_grupo_id,
      groupName: action.convergencia_grupo_nome,
    });
  }
  return [...candidates.values()].sort((a, b) =>
    ROUTINE_TEXT_COLLATOR.compare(codeAndName(a.form), codeAndName(b.form)),
  );
}

function getFormIdsInConvergenceGroup(
  group: ConvergenceGroup | undefined,
  destinationId: string,
  formId: string,
): string[] {
  const members = (group?.participantes ?? [])
    .filter(({ destino_id }) => !destino_id || destino_id === destinationId)
    .map(({ id }) => id);
  return [...new Set([formId, ...members])];
}

/** Returns the ids of the forms whose tasks the action waits for. */
export function getAwaitedFormIds(
  action: AutomationActionDraft,
  { form, options }: AutomationReferences,
): string[] {
  const { formulario_destino_id = '', convergencia_participante_formulario_ids: listed = [] } = action;
  if (listed.length > 0) return [...new Set([form.id, ...listed])];
  const group = options.grupos_convergencia.find((offered) =>
    action.convergencia_grupo_id
      ? offered.id === action.convergencia_grupo_id
      : offered.nome === action.convergencia_grupo_nome && canGroupLeadToForm(offered, formulario_destino_id),
  );
  return getFormIdsInConvergenceGroup(group, formulario_destino_id, form.id);
}

const canGroupLeadToForm = ({ formulario_destino_ids: served }: ConvergenceGroup, destinationId: string) =>
  served.length === 0 || served.includes(destinationId);

/** Adds the action to the group that already leads to the same form, or to a new group. */
function addToConvergenceGroup(
  action: AutomationActionDraft,
  { form, options }: AutomationReferences,
): AutomationActionDraft {
  const { formulario_destino_id: destinationId = '' } = action;
  const group = options.grupos_convergencia.find((offered) => canGroupLeadToForm(offered, destinationId));
  const destination = options.formularios.find(({ id }) => id === destinationId);
  return {
    ...action,
    aguardar_convergencia: true,
    convergencia_grupo_id: group?.id,
    convergencia_grupo_nome:
      group?.nome ??
      ['Tarefas relacionadas', destination && codeAndName(destination)].filter(Boolean).join(' → '),
    convergencia_participante_formulario_ids: getFormIdsInConvergenceGroup(group, destinationId, form.id),
  };
}

const removeFromConvergenceGroup = (action: AutomationActionDraft): AutomationActionDraft => ({
  ...action,
  aguardar_convergencia: false,
  convergencia_grupo_id: undefined,
  convergencia_grupo_nome: undefined,
  convergencia_participante_formulario_ids: undefined,
});

/** An action can't both wait for related tasks and return to an earlier task. */
export const toggleWaitForRelatedTasks = (
  action: AutomationActionDraft,
  waits: boolean,
  references: AutomationReferences,
): AutomationActionDraft => ({
  ...(waits ? addToConvergenceGroup(action, references) : removeFromConvergenceGroup(action)),
  retornar_tarefa_anterior: false,
});

export const toggleReturnToEarlierTask = (
  action: AutomationActionDraft,
  retornar_tarefa_anterior: boolean,
): AutomationActionDraft => ({
  ...(retornar_tarefa_anterior ? removeFromConvergenceGroup(action) : action),
  retornar_tarefa_anterior,
});

/**
 * Sets the form of the new execution. Also updates the convergence group, and removes an assignee who can't execute the
 * form.
 */
export function changeFormOfNewExecution(
  action: AutomationActionDraft,
  formId: string,
  references: AutomationReferences,
): AutomationActionDraft {
  const person = filterUsersAllowedForForm(references.options.usuarios, formId).find(
    ({ id }) => id === action.designado_usuario_id,
  );
  const moved = { ...action, formulario_destino_id: formId, designado_usuario_id: person?.id };
  return action.aguardar_convergencia ? addToConvergenceGroup(moved, references) : moved;
}

/**
 * Selects or clears a form whose tasks the action waits for. An action without a group joins the group of a selected
 * form.
 */
export function toggleAwaitedForm(
  action: AutomationActionDraft,
  formId: string,
  isWaitedFor: boolean,
  references: AutomationReferences,
): AutomationActionDraft {
  const others = getAwaitedFormIds(action, references).filter((id) => id !== formId);
  const chosen = isWaitedFor ? [...others, formId] : others;
  const joined = action.convergencia_grupo_id
    ? undefined
    : convergenceCandidates(action.formulario_destino_id, references).find(
        ({ form, groupId }) => groupId && chosen.includes(form.id),
      );
  return {
    ...action,
    ...(joined && { convergencia_grupo_id: joined.groupId, convergencia_grupo_nome: joined.groupName }),
    convergencia_participante_formulario_ids: chosen,
  };
}
