/*
 * Describes a Portal's stored security settings and supplies a first platform policy, from which
 * values that a Portal leaves open can be taken.
 */
import type { PlatformPolicy, SecurityPolicy } from '../../../src/client/records/securityPolicy';

/** A Portal's own security policy. Values that it doesn't set are taken from the platform's policy. */
export interface PortalPolicy {
  version: number;
  /**
   * Partial, so code that reads a setting here has to expect that its key is absent.
   */
  overrides: Partial<SecurityPolicy>;
}

/**
 * Bounds stand beside the defaults. The access token's default of 15 minutes already equals its
 * maximum. As days, the two session maxima of 129_600 and 43_200 minutes are 90 and 30.
 */
export const FIRST_PLATFORM_POLICY: PlatformPolicy = {
  version: 1,
  password_min_length_default: 8,
  password_min_length_min: 8,
  password_min_length_max: 64,
  password_require_upper_default: false,
  password_require_lower_default: false,
  password_require_number_default: false,
  password_require_symbol_default: false,
  login_max_attempts_default: 5,
  login_max_attempts_max: 10,
  login_window_minutes_default: 15,
  login_window_minutes_min: 5,
  login_lock_minutes_default: 15,
  login_lock_minutes_min: 5,
  access_token_minutes_default: 15,
  access_token_minutes_max: 15,
  refresh_days_default: 30,
  refresh_days_max: 30,
  absolute_session_minutes_default: null,
  absolute_session_minutes_max: 129_600,
  inactivity_minutes_default: null,
  inactivity_minutes_max: 43_200,
  max_sessions_per_user_default: null,
  max_sessions_per_user_max: 20,
  max_sessions_per_portal_default: null,
  max_sessions_per_portal_max: 10_000,
};
