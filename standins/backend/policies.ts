/*
 * Works out the security policy that holds for an account in a Portal. The platform's defaults are
 * first copied into the field names of a policy, and the Portal's values are then laid over them.
 * A Portal can thus set a few values and inherit the rest.
 */
import type { PlatformPolicy, SecurityPolicy } from '../../src/client/records/securityPolicy';
import type { BackendData, Portal } from './data/backendData';
import type { Account } from './data/people';

/** Security policy of a Portal that has set no values of its own. */
export const platformPolicyDefaults = (platform: PlatformPolicy): SecurityPolicy => ({
  password_min_length: platform.password_min_length_default,
  password_require_upper: platform.password_require_upper_default,
  password_require_lower: platform.password_require_lower_default,
  password_require_number: platform.password_require_number_default,
  password_require_symbol: platform.password_require_symbol_default,
  login_max_attempts: platform.login_max_attempts_default,
  login_window_minutes: platform.login_window_minutes_default,
  login_lock_minutes: platform.login_lock_minutes_default,
  access_token_minutes: platform.access_token_minutes_default,
  refresh_days: platform.refresh_days_default,
  absolute_session_minutes: platform.absolute_session_minutes_default,
  inactivity_minutes: platform.inactivity_minutes_default,
  max_sessions_per_user: platform.max_sessions_per_user_default,
  max_sessions_per_portal: platform.max_sessions_per_portal_default,
});

/** The platform's defaults, overridden by the Portal's values. Accounts with a global role get the defaults alone. */
export function securityPolicyFor(
  { platformPolicy }: BackendData,
  portal: Portal | undefined,
  account?: Account,
): SecurityPolicy {
  // Without an account the count is 0, so the Portal's values apply.
  const isGlobal = (account?.papeis_globais.length ?? 0) > 0;
  const overrides = isGlobal ? {} : portal?.politica.overrides;
  // The later spread wins: a default minimum length of 8 with an override of 12 gives 12, while
  // fields missing from the overrides keep the default. Spreading undefined adds nothing, so no
  // Portal means the plain defaults.
  return { ...platformPolicyDefaults(platformPolicy), ...overrides };
}
