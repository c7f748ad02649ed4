/** What a Portal demands of passwords, sign-ins and sessions. Null stands for "no limit". */
export interface SecurityPolicy {
  password_min_length: number;
  password_require_upper: boolean;
  password_require_lower: boolean;
  password_require_number: boolean;
  password_require_symbol: boolean;
  login_max_attempts: number;
  login_window_minutes: number;
  login_lock_minutes: number;
  access_token_minutes: number;
  refresh_days: number;
  absolute_session_minutes: number | null;
  inactivity_minutes: number | null;
  max_sessions_per_user: number | null;
  max_sessions_per_portal: number | null;
}

/** A Portal's own values; what it leaves out follows the platform. */
export interface PortalPolicy {
  version: number;
  overrides: Partial<SecurityPolicy>;
}

/** The defaults for every Portal, and the bounds within which a Portal may choose. */
export type PlatformPolicy = { version: number } & {
  [Key in keyof SecurityPolicy as `${Key}_default`]: SecurityPolicy[Key];
} & Record<
    | 'password_min_length_min'
    | 'password_min_length_max'
    | 'login_max_attempts_max'
    | 'login_window_minutes_min'
    | 'login_lock_minutes_min'
    | 'access_token_minutes_max'
    | 'refresh_days_max'
    | 'absolute_session_minutes_max'
    | 'inactivity_minutes_max'
    | 'max_sessions_per_user_max'
    | 'max_sessions_per_portal_max',
    number
  >;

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
