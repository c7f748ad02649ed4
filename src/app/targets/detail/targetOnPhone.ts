import type { TargetRecord } from '../../../client/records/target';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';

/** The target as the phone keeps it for work without a connection. */
export async function readTargetOnPhone(
  wantedId: string,
  access: VaultAccess,
): Promise<TargetRecord | undefined> {
  const catalogue = await readMobileTargetsCatalog(access);
  const kept = catalogue?.targets.find(({ id }) => id === wantedId);
  if (!kept) return undefined;
  return {
    ...kept,
    codigo_externo: kept.codigo_externo ?? '',
    created_at: kept.created_at ?? '',
    updated_at: kept.updated_at ?? '',
    // the phone keeps none that has ended
    responsaveis: kept.responsaveis.map((link) => ({ ...link, vigente_ate: null })),
  };
}
