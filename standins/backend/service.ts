import type { Clock } from './clock';
import type { BackendData } from './data/backendData';
import type { AuditTrail } from './governance/audit/trail';
import type { OfflineGrantSigner } from './offlineGrants';
import type { TokenSigner } from './tokens';

/** What all routes have access to. */
export interface Service {
  /** The server's id in the phones' list of servers. */
  serverId: string;
  data: BackendData;
  clock: Clock;
  tokens: TokenSigner;
  offline: OfflineGrantSigner;
  trail: AuditTrail;
}
