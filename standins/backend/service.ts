import type { Clock } from './clock';
import type { BackendData } from './data/backendData';
import type { AuditTrail } from './governance/audit/trail';
import type { OfflineSigner } from './offlineGrants';
import type { TokenSigner } from './tokens';

/** What every route works with. */
export interface Service {
  /** The backend's name in the phones' catalogue. */
  serverId: string;
  data: BackendData;
  clock: Clock;
  tokens: TokenSigner;
  offline: OfflineSigner;
  trail: AuditTrail;
}
