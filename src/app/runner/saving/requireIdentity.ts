import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { throwCoded } from '../../../text/data/codedErrors';

/** Throws if the user is unknown, as all data on the phone is stored for its owner. */
export function requireIdentity({ identity }: { identity: OfflineIdentity | null }): OfflineIdentity {
  return identity ?? throwCoded('LOCALFIRST_IDENTITY_UNAVAILABLE');
}
