/**
 * Assigns form, target and worker of an execution. The three must fit together, and can change until it is finished.
 */
import { randomUUID } from 'node:crypto';
import { type Caller, findPortalLink, mayEnterPortal } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import type { Execution, TimelineEvent } from '../../data/executions';
import type { Form } from '../../data/forms';
import type { Account } from '../../data/people';
import type { Target } from '../../data/targets';
import { conflict, refusedValue } from '../../http/failures';
import type { Service } from '../../service';
import { addTimelineEvent, type EventAuthor } from '../timeline';
import {
  buildAssigneeFields,
  buildExecution,
  buildFormFields,
  buildTargetFields,
  targetResponsibleOf,
} from './buildExecution';
import { getFrozenForm } from './frozenForms';
import { notifyAssignees } from './notifyAssignees';
import type { PlannedTime } from './plannedTime';

/**
 * The result of findAssignment. createExecution and reassignExecution don't check the combination
 * again, so they should only be given what has passed findAssignment.
 */
export interface Assignment {
  form: Form;
  target: Target;
  executor: Account;
}

/**
 * Ids as they arrive from a request or a sheet, thus of unknown type. A missing one is looked up
 * as the text "undefined" and refused like any other id that isn't found.
 */
interface AssignmentIds {
  formulario_id: unknown;
  alvo_id: unknown;
  executor_id: unknown;
}

/**
 * The checks run in the order form, target, executor, and the first that fails decides the error.
 * The executor comes last because that check needs a valid form.
 */
export function findAssignment(
  data: BackendData,
  portal: Portal,
  ids: AssignmentIds,
  isWithinReach: (target: Target) => boolean,
): Assignment {
  const form = portal.formularios.get(String(ids.formulario_id));
  const target = portal.alvos.get(String(ids.alvo_id));
  const executor = data.accounts.get(String(ids.executor_id));
  if (!form?.ativo) throw refusedValue('Este formulário não está disponível.', 'formulario_id');
  // An unknown, an inactive and an unreachable target give the same error, so the response doesn't
  // reveal that a target outside the caller's reach exists.
  if (!target?.ativo || !isWithinReach(target))
    throw refusedValue('Este local não está disponível.', 'alvo_id');
  if (!executor || !canExecuteForm(portal, form, executor)) {
    throw refusedValue('Esta pessoa não pode executar o formulário.', 'executor_id');
  }
  return { form, target, executor };
}

export function canExecuteForm(portal: Portal, { visibilidade }: Form, account: Account): boolean {
  // Accounts with a global role are turned down even for forms that are visible to everyone.
  if (account.papeis_globais.length > 0 || !mayEnterPortal(account, portal)) return false;
  const { tipo, usuario_ids, equipe_ids } = visibilidade;
  if (tipo === 'TODOS') return true;
  if (tipo === 'USUARIOS_ESPECIFICOS') return usuario_ids.includes(account.id);
  // Suppose the form is visible to team C, whose parent is B, whose parent is A: members of A, B
  // and C qualify, but not those of a team below C.
  const teams = new Set(equipe_ids.flatMap((id) => teamWithActiveAncestors(portal, id)));
  return findPortalLink(account, portal)?.equipes.some(({ equipe_id }) => teams.has(equipe_id)) === true;
}

/** A form that is visible to a team is also visible to all teams above it. */
function teamWithActiveAncestors(portal: Portal, id: string): string[] {
  const team = portal.equipes.get(id);
  if (!team) return [];
  const above = team.equipe_pai_id ? teamWithActiveAncestors(portal, team.equipe_pai_id) : [];
  // An inactive team is left out, but the walk goes on to its parents. It ends at a team without a
  // known parent, so the parent links must not form a loop.
  return team.ativo ? [id, ...above] : above;
}

/**
 * Stores the execution in the portal and starts its timeline. Phones aren't notified here:
 * notifyAssignees takes a list, and a call per execution would give a phone several messages.
 */
export function createExecution(
  service: Service,
  author: EventAuthor,
  { form, target, executor }: Assignment,
  plan: PlannedTime,
  origin: Partial<TimelineEvent> = {},
): Execution {
  const { data, clock } = service;
  const { portal } = author;
  const created_at = clock.timestamp();
  const execution = buildExecution(data, portal, {
    id: randomUUID(),
    form,
    frozen: getFrozenForm(form, created_at, randomUUID),
    target,
    designated: executor,
    ...plan,
    created_at,
  });
  const { record } = execution;
  portal.execucoes.set(record.id, execution);
  addTimelineEvent(service, execution, author, 'EXECUCAO_CRIADA', {
    responsavel_alvo: targetResponsibleOf(record),
    ...origin,
  });
  return execution;
}

/** Also invalidates the phones' copies of the execution. */
export function reassignExecution(
  service: Service,
  caller: Caller,
  execution: Execution,
  { form, target, executor }: Assignment,
): void {
  const { record, campo } = execution;
  const { data, clock } = service;
  // Each entry is false if nothing changes, or else the old and new name. The old names must be
  // read here, before the record is overwritten below. The keys become the field names in the
  // timeline.
  const changes = {
    Formulário: form.id !== record.formulario_id && [record.formulario_nome, form.nome],
    Alvo: target.id !== record.alvo_id && [record.alvo_nome, target.nome],
    Executor: executor.id !== record.usuario_id && [record.designado_nome, executor.nome],
  };
  const isOnlyExecutor = !changes.Formulário && !changes.Alvo;
  // A pending execution can change in every respect, one in progress only in its executor. In
  // other states even a request that changes nothing is a conflict, as this check precedes the one
  // for an empty list.
  if (record.status !== 'PENDENTE' && !(record.status === 'EM_ANDAMENTO' && isOnlyExecutor)) {
    throw conflict('Esta execução não pode mais ser alterada.');
  }
  const alteracoes = Object.entries(changes).flatMap(([campo, values]) =>
    values ? [{ campo, valor_anterior: values[0], valor_novo: values[1] }] : [],
  );
  if (alteracoes.length === 0) return;
  if (changes.Formulário) {
    Object.assign(record, buildFormFields(form, getFrozenForm(form, clock.timestamp(), randomUUID)));
  }
  if (changes.Alvo) Object.assign(record, buildTargetFields(data, caller.portal, target));
  if (changes.Executor) {
    Object.assign(record, buildAssigneeFields(caller.portal, executor));
    // Must follow the assignment above, since notifyAssignees finds the phones by the record's
    // usuario_id.
    notifyAssignees(service, [execution]);
  }
  // Raised once per request that changes something, for example from 1 to 2, even if form, target
  // and executor all change.
  campo.epoca += 1;
  // Former assignees stay in the set.
  campo.designados.add(executor.id);
  addTimelineEvent(service, execution, caller, 'EXECUCAO_ALTERADA', { alteracoes });
}
