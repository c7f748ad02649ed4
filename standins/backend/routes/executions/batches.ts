/*
 * Registers the portal's routes for creating many executions in one request. Three routes offer
 * forms, executors and targets to choose from, one previews a batch and one creates it; the same
 * `mayCreate` check guards them. Preview and creation both hand the request body to
 * planExecutionBatch, which splits it into assignments and failures: the preview counts them,
 * while the creation turns every assignment into an execution. The target list asks an obstacle
 * finder for the reason why a target can't be chosen.
 */
import type { Caller } from '../../access';
import { mainResponsibleIdOf, type Target } from '../../data/targets';
import { canExecuteForm, createExecution } from '../../executions/creation/assignment';
import { planExecutionBatch } from '../../executions/creation/batches';
import {
  listActiveForms,
  listExecutorsForForms,
  toExecutorRecord,
  toFormChoices,
} from '../../executions/creation/choices';
import { notifyAssignees } from '../../executions/creation/notifyAssignees';
import { runOncePerKey } from '../../executions/creation/runOncePerKey';
import { buildTargetPage, filterTargetChoices } from '../../executions/creation/targetChoices';
import { isPortalUserWith } from '../../executions/rights';
import { digestOf } from '../../field/digest';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';

/**
 * Shortens only the preview's list, not its counts. With 70 failures, `falhas` holds 50,
 * `total_falhas` says 70 and `falhas_truncadas` is true; with exactly 50 it stays false.
 */
const FAILURES_LISTED = 50;

export function addBatchRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;
  const mayCreate = isPortalUserWith('EXECUCOES_CRIAR_LOTE');

  api.guarded('GET /execucoes/lotes/formularios-disponiveis', mayCreate, ({ portal }) => ({
    data: toFormChoices(listActiveForms(portal)),
  }));

  api.guarded('GET /execucoes/lotes/executores-disponiveis', mayCreate, ({ portal }, { query }) => ({
    data: { items: listExecutorsForForms(data, portal, [portal.formularios.get(query.formulario_id ?? '')]) },
  }));

  api.guarded('GET /execucoes/lotes/alvos-disponiveis', mayCreate, (caller, { query }) => {
    // Form and executor are looked up once here, and the finder is then asked about each target,
    // both for the filter and for the page.
    const obstacleTo = createObstacleFinder(caller, query);
    // Only the exact text 'true' keeps targets with an obstacle. The filter runs before
    // buildTargetPage, so pages are cut from the targets that remain.
    const isListed = (target: Target) => query.incluir_indisponiveis === 'true' || !obstacleTo(target);
    const targets = filterTargetChoices(data, caller, query).filter(isListed);
    return {
      data: buildTargetPage(data, caller, targets, query, (target) => {
        const mensagem = obstacleTo(target);
        return {
          selecionavel: mensagem === null,
          indisponibilidade: mensagem === null ? null : { mensagem },
          executor_resolvido: resolveExecutor(caller, target, query),
        };
      }),
    };
  });

  api.guarded('POST /execucoes/lotes/preview', mayCreate, (caller, request) => {
    const { assignments, falhas } = planExecutionBatch(service, caller, new Body(request.body));
    return {
      data: {
        total_alvos: assignments.length + falhas.length,
        total_validos: assignments.length,
        total_falhas: falhas.length,
        falhas: falhas.slice(0, FAILURES_LISTED),
        falhas_truncadas: falhas.length > FAILURES_LISTED,
      },
    };
  });

  api.guarded('POST /execucoes/lotes', mayCreate, async (caller, request) => {
    const body = new Body(request.body);
    const key = body.text('chave_idempotencia');
    // Planning, creation and notices all sit in the callback, so a repeated key brings back the
    // earlier result without a second batch. The digest of the whole body goes along with the key
    // to tell which content the key was used for.
    const { result, isRepeated } = await runOncePerKey(caller, key, digestOf(request.body), () => {
      const { plan, assignments, falhas } = planExecutionBatch(service, caller, body);
      const created = assignments.map((assignment) => createExecution(service, caller, assignment, plan));
      notifyAssignees(service, created);
      return {
        total_criados: created.length,
        total_falhas: falhas.length,
        status: falhas.length > 0 ? 'CONCLUIDO_COM_FALHAS' : 'CONCLUIDO',
      };
    });
    return { data: { ...result, reutilizado: isRepeated } };
  });

  type Query = Partial<Record<string, string>>;

  /** Returns a function that tells why no execution can be created for a target, or null if one can. */
  function createObstacleFinder({ portal }: Caller, { formulario_id = '', executor_id }: Query) {
    const form = portal.formularios.get(formulario_id);
    const executor = data.accounts.get(executor_id ?? '');
    // Without an executor_id this is false, because no person was chosen who could be unfit.
    const isUnfit =
      executor_id !== undefined && !(form && executor && canExecuteForm(portal, form, executor));
    // The checks run from the form to the person to the target. The first two don't depend on the
    // target, so an inactive form gives the same message for all targets, even inactive ones.
    return ({ ativo }: Target): string | null => {
      if (!form?.ativo) return 'Este formulário não está disponível.';
      if (isUnfit) return 'Esta pessoa não pode executar o formulário.';
      return ativo ? null : 'Este local está inativo.';
    };
  }

  /** The selected executor, or the user who is responsible for the target. */
  function resolveExecutor({ portal }: Caller, target: Target, { formulario_id = '', executor_id }: Query) {
    // The target's main responsible user steps in only if the query has no executor_id; a chosen
    // person who can't execute the form gives null and isn't replaced.
    const executor = data.accounts.get(executor_id ?? mainResponsibleIdOf(target) ?? '');
    const form = portal.formularios.get(formulario_id);
    return form && executor && canExecuteForm(portal, form, executor)
      ? toExecutorRecord(portal, executor)
      : null;
  }
}
