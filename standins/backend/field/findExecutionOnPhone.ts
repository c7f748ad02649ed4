import type { Caller } from '../access';
import type { Execution } from '../data/executions';
import { executionNotFound } from '../executions/rights';

/**
 * Finds an execution that may still be on the caller's phone, even if it was deleted or assigned to somebody else.
 * Otherwise the worker could neither send nor discard the phone's copy.
 */
export function findExecutionOnPhone({ portal, account }: Caller, id: string): Execution {
  const execution = portal.execucoes.get(id) ?? portal.execucoes_excluidas.get(id);
  if (!execution?.campo.designados.has(account.id)) throw executionNotFound();
  return execution;
}
