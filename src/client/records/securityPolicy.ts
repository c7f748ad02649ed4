/**
 * Rules for passwords, sign-ins and sessions. The platform gives each rule a default and limits. Within the limits, a
 * Portal may choose its own value, which may also be milder than the default.
 */
import {
  dictionary,
  flag,
  type Infer,
  list,
  number,
  optional,
  orDefaults,
  orNull,
  record,
  required,
  text,
  union,
} from '../../text/data/schema';

/** Defaults and limits for all Portals. Times are in minutes or days, as the names say. */
export const platformPolicy = record({
  /** Incremented with every change. */
  version: required.number,
  password_min_length_default: number(),
  password_min_length_min: number(),
  password_min_length_max: number(),
  // requirements whose default is true apply in every Portal
  password_require_upper_default: flag(),
  password_require_lower_default: flag(),
  password_require_number_default: flag(),
  password_require_symbol_default: flag(),
  login_max_attempts_default: number(),
  login_max_attempts_max: number(),
  login_window_minutes_default: number(),
  login_window_minutes_min: number(),
  login_lock_minutes_default: number(),
  login_lock_minutes_min: number(),
  access_token_minutes_default: number(),
  access_token_minutes_max: number(),
  refresh_days_default: number(),
  refresh_days_max: number(),
  // null means "no limit"
  absolute_session_minutes_default: number(null),
  absolute_session_minutes_max: number(),
  inactivity_minutes_default: number(null),
  inactivity_minutes_max: number(),
  max_sessions_per_user_default: number(null),
  max_sessions_per_user_max: number(),
  max_sessions_per_portal_default: number(null),
  max_sessions_per_portal_max: number(),
});
export type PlatformPolicy = Infer<typeof platformPolicy>;

/** Response to a change of the policy. */
export const changedPlatformPolicy = record({
  ...platformPolicy.members,
  /** Number of Portals whose own values were adjusted. */
  remediated_portals_count: number(),
});

export type PlatformValues = Omit<PlatformPolicy, 'version'>;

/** Rules that apply in a Portal. Their names are those of the platform's defaults, without `_default`. */
export type SecurityPolicy = {
  [Name in keyof PlatformValues as Name extends `${infer Rule}_default` ? Rule : never]: PlatformValues[Name];
};

export type PolicyRule = keyof SecurityPolicy;

/** Rules that are either on or off. */
export type RequirementRule = Extract<PolicyRule, `password_require_${string}`>;
export type NumberRule = Exclude<PolicyRule, RequirementRule>;

export const isRequirementRule = (rule: PolicyRule): rule is RequirementRule =>
  rule.startsWith('password_require_');

const policyNumbers = {
  password_min_length: number(null),
  login_max_attempts: number(null),
  login_window_minutes: number(null),
  login_lock_minutes: number(null),
  access_token_minutes: number(null),
  refresh_days: number(null),
  absolute_session_minutes: number(null),
  inactivity_minutes: number(null),
  max_sessions_per_user: number(null),
  max_sessions_per_portal: number(null),
};

/** The Portal's own values; null where the platform's default applies. */
const ownPolicy = record({
  ...policyNumbers,
  password_require_upper: flag(null),
  password_require_lower: flag(null),
  password_require_number: flag(null),
  password_require_symbol: flag(null),
});
export type OwnPolicy = Infer<typeof ownPolicy>;

/** The platform's defaults, where null means "no limit". */
const inheritedPolicy = record({
  ...policyNumbers,
  password_require_upper: flag(),
  password_require_lower: flag(),
  password_require_number: flag(),
  password_require_symbol: flag(),
});

export interface Limits {
  min: number;
  max: number;
}

export const portalPolicyState = record({
  /** `version` is incremented with every change. */
  portal: orDefaults(record({ version: number(), overrides: orDefaults(ownPolicy) })),
  global: orDefaults(record({ defaults: orDefaults(inheritedPolicy) })),
  /** Limits for the values that the Portal may choose. */
  effective: orDefaults(
    record({
      fields: dictionary(
        record({
          limits: orDefaults(record({ min: optional(required.number), max: optional(required.number) })),
        }),
      ),
    }),
  ),
});
export type PortalPolicyState = Infer<typeof portalPolicyState>;

type PlatformBound = Exclude<keyof PlatformValues, `${PolicyRule}_default`>;
export type PlatformNumber = PlatformBound | `${NumberRule}_default`;

/** Smallest and largest allowed value of each setting. A name stands for the value of that setting. */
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

/** Limits of a platform setting. Those of a `_default` also apply to the values that Portals choose. */
export function getPlatformSettingLimits(policy: PlatformValues, name: PlatformNumber): Limits {
  const numberOf = (bound: number | PlatformBound) => (typeof bound === 'number' ? bound : policy[bound]);
  const [min, max] = PLATFORM_LIMITS[name];
  return { min: numberOf(min), max: numberOf(max) };
}

const policyValue = orNull(union(required.flag, required.number));

const policyAdjustment = record({
  /** Name of the rule. It may be one that this version doesn't know. */
  field: text(),
  current_override: policyValue,
  proposed_remediation: policyValue,
  /** Why the Portal can't keep its value. */
  message: text(),
});
export type PolicyAdjustment = Infer<typeof policyAdjustment>;

const portalAdjustments = record({
  empresa_id: text(),
  empresa_nome: text(),
  portal_version: number(),
  conflicts: list(policyAdjustment),
});
export type PortalAdjustments = Infer<typeof portalAdjustments>;

/** How a change of the platform's policy affects the Portals' own values. */
export const policyImpact = record({
  /** Whether all Portals can keep their values. */
  can_apply_directly: flag(),
  total_portals_checked: number(),
  total_conflicting_portals: number(),
  total_conflicts: number(),
  /** Sent back to accept the adjustments. */
  preview_token: text(),
  conflicts: list(portalAdjustments),
});
export type PolicyImpact = Infer<typeof policyImpact>;
