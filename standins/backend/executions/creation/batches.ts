/** Plans executions of one form at many targets, and reports the targets where none can be created. */
import { isRecord } from '../../../../src/text/data/records';
import type { Caller } from '../../access';
import type { Target } from '../../data/targets';
import type { Body } from '../../http/body';
import { Failure, refusedValue } from '../../http/failures';
import type { Service } from '../../service';
import { targetAccessOf } from '../../targets/targetAccess';
import { type Assignment, findAssignment } from './assignment';
import { type PlannedTime, parsePlannedTime } from './plannedTime';
import { filterTargetChoices } from './targetChoices';

/**
 * Says why one target was left out. Code and name of the target are empty if it is unknown or the
 * caller may not see it.
 */
export interface BatchFailure {
  alvo_id: string;
  alvo_codigo: string;
  alvo_nome: string;
  erro_codigo: string;
  erro_mensagem: string;
}

/**
 * Each selected target ends up either in assignments or in falhas.
 */
interface Batch {
  plan: PlannedTime;
  assignments: Assignment[];
  falhas: BatchFailure[];
}

/**
 * Only plans: nothing is stored here. An invalid date, form field or executor mode refuses the
 * whole request, whereas a target that doesn't fit is reported and the others go on.
 */
export function planExecutionBatch({ data }: Service, caller: Caller, body: Body): Batch {
  const { portal } = caller;
  const { maySee } = targetAccessOf(data, caller);
  const plan = parsePlannedTime(
    body.optionalText('data_programada_data'),
    body.optionalText('data_programada_hora'),
  );
  const formulario_id = body.text('formulario_id');
  const executorFor = parseExecutors(body);
  const batch: Batch = { plan, assignments: [], falhas: [] };
  // The ids come as a set, so a target that is listed twice is planned once.
  for (const alvo_id of parseTargetIds(body, (query) => filterTargetChoices(data, caller, query))) {
    const target = portal.alvos.get(alvo_id);
    try {
      const ids = { formulario_id, alvo_id, executor_id: executorFor(alvo_id) };
      batch.assignments.push(findAssignment(data, portal, ids, maySee));
    } catch (failure) {
      // Only expected refusals become entries of the report. Any other error is passed on and ends
      // the batch.
      if (!(failure instanceof Failure)) throw failure;
      // Without the check of maySee, the report would disclose code and name of a target that the
      // caller has no access to.
      batch.falhas.push(toBatchFailure(alvo_id, target && maySee(target) ? target : undefined, failure));
    }
  }
  return batch;
}

const toBatchFailure = (alvo_id: string, target: Target | undefined, { code, message }: Failure) => ({
  alvo_id,
  alvo_codigo: target?.codigo_externo ?? '',
  alvo_nome: target?.nome ?? '',
  erro_codigo: code,
  erro_mensagem: message,
});

/**
 * Returns a lookup from target to executor, so that the loop above needn't know the mode. A target
 * without an entry gets undefined, which findAssignment refuses, so it lands in falhas.
 */
function parseExecutors(body: Body): (targetId: string) => unknown {
  const mode = body.value('executor_modo');
  if (mode === 'EXECUTOR_SELECIONADO') {
    const executor = body.text('executor_id');
    return () => executor;
  }
  const chosen = body.value('executores_por_alvo');
  if (mode !== 'EXECUTOR_POR_ALVO' || !Array.isArray(chosen)) {
    throw refusedValue('Defina como o executor será escolhido.', 'executor_modo');
  }
  // If a target occurs twice, its last entry counts.
  const byTarget = new Map(chosen.filter(isRecord).map((entry) => [entry.alvo_id, entry.executor_id]));
  return (targetId) => byTarget.get(targetId);
}

type FindTargets = (query: Partial<Record<string, string>>) => Target[];

/** The targets are either listed by id, or all active ones that match a filter, except for excluded ones. */
function parseTargetIds(body: Body, find: FindTargets): Set<string> {
  // Every mode other than the filter, even a missing one, is read as a list of ids.
  if (body.value('selecao_alvos_modo') !== 'FILTRO_ATUAL') return new Set(parseIds(body, 'alvo_ids'));
  const filters = body.value('filtros_alvos');
  const query = Object.entries(isRecord(filters) ? filters : {}).map(([name, value]) => [
    name,
    String(value),
  ]);
  const excluded = new Set(parseIds(body, 'alvo_ids_excluidos'));
  // Filters with empty text are dropped, so they count as not set.
  const found = find(Object.fromEntries(query.filter(([, value]) => value !== '')));
  // The filter may also find inactive targets. They are skipped silently here, while an inactive
  // target that is listed by id is reported as a failure.
  return new Set(found.flatMap(({ id, ativo }) => (ativo && !excluded.has(id) ? [id] : [])));
}

function parseIds(body: Body, field: string): string[] {
  // A missing list counts as empty; anything else that isn't a list is refused.
  const ids = body.value(field) ?? [];
  if (!Array.isArray(ids)) throw refusedValue('Informe uma lista.', field);
  return ids.map(String);
}
