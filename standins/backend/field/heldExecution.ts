import type { Caller } from '../access';
import type { Execution } from '../data/executions';
import { executionNotFound } from '../executions/rights';

/**
 * An execution that may still be on the caller's phone, also one that was deleted or given to somebody else. The
 * worker could neither send nor discard a copy that nobody knew anything of.
 */
export function findHeldExecution({ portal, account }: Caller, id: string): Execution {
  const execution = portal.execucoes.get(id) ?? portal.execucoes_excluidas.get(id);
  if (!execution?.campo.designados.has(account.id)) throw executionNotFound();
  return execution;
}
