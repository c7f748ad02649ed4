import type { TargetRecord } from '../../../client/records/target';

/** The target as the phone keeps it for work without a connection. It keeps none yet. */
export async function readTargetOnPhone(_id: string): Promise<TargetRecord | undefined> {
  return undefined;
}
