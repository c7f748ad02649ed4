import type { BatchFailure, BatchResult } from '../../../../form/records/planningRecords';
import { type BatchRequest, checkBatch } from './batchExchange';

/** In milliseconds. Nobody is kept any longer to read which targets have failed. */
const PATIENCE = 10_000;

/**
 * Which targets of a batch have failed, as far as that can be found out. Servers name some of them or none. The check
 * names the others, a few at a time, as what couldn't be created can't be created now either.
 */
export async function findFailures(
  request: BatchRequest,
  { total_falhas, falhas }: Pick<BatchResult, 'total_falhas' | 'falhas'>,
  check = checkBatch,
): Promise<BatchFailure[]> {
  const signal = AbortSignal.timeout(PATIENCE);
  let found = falhas;
  while (found.length < total_falhas) {
    const others = await check(withoutTargets(request, found), signal).catch(() => null);
    if (!others || others.falhas.length === 0) break;
    // a check that refuses more than have failed also refuses what has been created
    if (Math.max(others.total_falhas, others.falhas.length) > total_falhas - found.length) break;
    found = [...found, ...others.falhas];
  }
  return found;
}

function withoutTargets(request: BatchRequest, failures: BatchFailure[]): BatchRequest {
  const { alvo_ids, alvo_ids_excluidos, executores_por_alvo } = request;
  const ids = new Set(failures.flatMap(({ alvo_id }) => alvo_id.toLowerCase() || []));
  const isLeft = (id: string) => !ids.has(id.toLowerCase());
  return {
    ...request,
    alvo_ids: alvo_ids.filter(isLeft),
    ...(alvo_ids_excluidos && { alvo_ids_excluidos: [...alvo_ids_excluidos, ...ids] }),
    ...(executores_por_alvo && {
      executores_por_alvo: executores_por_alvo.filter(({ alvo_id }) => isLeft(alvo_id)),
    }),
  };
}
