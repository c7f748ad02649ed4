import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { throwCoded } from '../../../text/data/codedErrors';

/** Local work belongs to somebody; without knowing to whom nothing is written. */
export function requireIdentity({ identity }: { identity: OfflineIdentity | null }): OfflineIdentity {
  return identity ?? throwCoded('LOCALFIRST_IDENTITY_UNAVAILABLE');
}
