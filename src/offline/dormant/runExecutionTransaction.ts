/** Transactions on the records of one execution, for the protocols of this folder. */
import { assertGrantBinding, bindingFromGrant } from '../localFirst/binding';
import type { StoreAccess } from '../localFirst/runner/localWork';
import { StoreTransaction } from '../localFirst/store/transaction';
import type { VaultAccess } from '../vault/authorization/guard';

export type StoreOperation<Result> = (tx: StoreTransaction) => Promise<Result>;

/**
 * `assertAllowed` checks the user's permission: by default the one to fill executions, otherwise only the one to see
 * them.
 */
export function runExecutionTransaction<Result>(
  { identity, vaultSession }: Pick<StoreAccess, 'identity' | 'vaultSession'>,
  executionId: string,
  operation: StoreOperation<Result>,
  access: VaultAccess = 'local',
  assertAllowed = assertGrantBinding,
): Promise<Result> {
  return vaultSession.transaction(access, async (vault, unlock) => {
    const place = bindingFromGrant(identity, unlock, executionId);
    assertAllowed({ ...identity, ...place }, unlock);
    return operation(await StoreTransaction.createForBinding(vault, unlock, place));
  });
}
