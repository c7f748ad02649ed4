/**
 * What is demanded of passwords, sign-ins and sessions. The platform gives each rule a default and bounds; a Portal
 * may choose a value of its own within them, which only ever makes the rule stricter.
 */

/** What applies in a Portal. Times are in minutes or days, as their names say; null stands for "no limit". */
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

export type PolicyRule = keyof SecurityPolicy;

/** The rules that are on or off. */
export type RequirementRule = Extract<PolicyRule, `password_require_${string}`>;
export type NumberRule = Exclude<PolicyRule, RequirementRule>;

export const isRequirement = (rule: PolicyRule): rule is RequirementRule =>
  rule.startsWith('password_require_');

export interface Limits {
  min: number;
  max: number;
}

export interface PortalPolicyState {
  portal: {
    /** Rises with every change. */
    version: number;
    /** The Portal's own values; what is left out follows the platform. */
    overrides: Partial<SecurityPolicy>;
  };
  global: { defaults: SecurityPolicy };
  /** What the Portal may choose. */
  effective: { fields: Partial<Record<PolicyRule, { limits: Partial<Limits> }>> };
}

/** The Portal's own values as they are saved: all of them, null for what follows the platform. */
export type OwnPolicy = { [Rule in PolicyRule]: SecurityPolicy[Rule] | null };

type PlatformDefaults = { [Rule in PolicyRule as `${Rule}_default`]: SecurityPolicy[Rule] };

type PlatformBound =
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
  | 'max_sessions_per_portal_max';

/** A requirement whose default is true is demanded in every Portal. */
export type PlatformValues = PlatformDefaults & Record<PlatformBound, number>;
export type PlatformPolicy = PlatformValues & { version: number };
export type PlatformNumber = PlatformBound | `${NumberRule}_default`;

/** Between which values each number may lie; a name stands for what the platform has chosen there. */
const PLATFORM_LIMITS: Record<PlatformNumber, [min: number | PlatformBound, max: number | PlatformBound]> = {
  password_min_length_min: [8, 64],
  password_min_length_max: ['password_min_length_min', 64],
  password_min_length_default: ['password_min_length_min', 'password_min_length_max'],
  login_max_attempts_max: [1, 100],
  login_max_attempts_default: [1, 'login_max_attempts_max'],
  login_window_minutes_min: [1, 1440],
  login_window_minutes_default: ['login_window_minutes_min', 1440],
  login_lock_minutes_min: [1, 1440],
  login_lock_minutes_default: ['login_lock_minutes_min', 1440],
  access_token_minutes_max: [5, 15],
  access_token_minutes_default: [5, 'access_token_minutes_max'],
  refresh_days_max: [1, 30],
  refresh_days_default: [1, 'refresh_days_max'],
  absolute_session_minutes_max: [60, 129_600],
  absolute_session_minutes_default: [60, 'absolute_session_minutes_max'],
  inactivity_minutes_max: [5, 43_200],
  inactivity_minutes_default: [5, 'inactivity_minutes_max'],
  max_sessions_per_user_max: [1, 20],
  max_sessions_per_user_default: [1, 'max_sessions_per_user_max'],
  max_sessions_per_portal_max: [1, 10_000],
  max_sessions_per_portal_default: [1, 'max_sessions_per_portal_max'],
};

export const PLATFORM_NUMBERS = Object.keys(PLATFORM_LIMITS) as PlatformNumber[];

/** Of a default, these are also the limits within which Portals choose. */
export function platformLimits(policy: PlatformValues, name: PlatformNumber): Limits {
  const numberOf = (bound: number | PlatformBound) => (typeof bound === 'number' ? bound : policy[bound]);
  const [min, max] = PLATFORM_LIMITS[name];
  return { min: numberOf(min), max: numberOf(max) };
}

/** What a change of the platform's policy would do to the Portals' own values. */
export interface PolicyImpact {
  /** No Portal has a value that the change forbids. */
  can_apply_directly: boolean;
  total_portals_checked: number;
  total_conflicting_portals: number;
  total_conflicts: number;
  /** Whoever agrees to the adjustments sends it along. */
  preview_token: string;
  conflicts: PortalAdjustments[];
}

export interface PortalAdjustments {
  empresa_id: string;
  empresa_nome: string;
  portal_version: number;
  conflicts: PolicyAdjustment[];
}

export interface PolicyAdjustment {
  field: PolicyRule;
  current_override: number | boolean | null;
  proposed_remediation: number | boolean | null;
  /** Why the value can't stay. */
  message: string;
}
