/** A Portal's own security policy, within the platform's limits. */
import {
  getPlatformSettingLimits,
  isRequirementRule,
  type NumberRule,
  type PlatformPolicy,
  type PolicyRule,
  type SecurityPolicy,
} from '../../../../src/client/records/securityPolicy';
import type { BackendData, Portal } from '../../data/backendData';
import type { Body } from '../../http/body';
import { conflict, refusedValue } from '../../http/failures';
import { platformPolicyDefaults } from '../../policies';

export const ruleNamesOf = (policy: Partial<SecurityPolicy>) => Object.keys(policy) as PolicyRule[];

/**
 * The limits are stored under the name of the platform's default setting, which is the rule's name
 * with `_default` added.
 */
const limitsOfRule = (platform: PlatformPolicy, rule: NumberRule) =>
  getPlatformSettingLimits(platform, `${rule}_default`);

/**
 * Only number rules get an entry in `effective.fields`: for a requirement rule, `flatMap` receives
 * an empty list and adds nothing.
 */
export function portalPolicyWithLimits({ platformPolicy }: BackendData, portal: Portal) {
  const defaults = platformPolicyDefaults(platformPolicy);
  const fields = ruleNamesOf(defaults).flatMap((rule) =>
    isRequirementRule(rule) ? [] : [[rule, { limits: limitsOfRule(platformPolicy, rule) }]],
  );
  return {
    portal: portal.politica,
    global: { defaults },
    effective: { fields: Object.fromEntries(fields) },
  };
}

/**
 * Replaces all overrides at once. A rule sent as null loses its override, but one that is missing
 * from the body reads as undefined and is refused, unless the `Body` fills it in from its present
 * record.
 */
export function changePortalPolicy({ platformPolicy }: BackendData, portal: Portal, body: Body): void {
  const { version } = portal.politica;
  // Comes before the values are read, so an outdated form gets 409 even if its values are invalid
  // too. The comparison is strict: the text "3" doesn't match version 3.
  if (body.value('version') !== version) throw policyVersionConflict();
  const own = ruleNamesOf(platformPolicyDefaults(platformPolicy)).flatMap((rule) => {
    const value = body.value(rule);
    return value === null ? [] : [[rule, readPortalValue(platformPolicy, rule, value)]];
  });
  // Assigned only after every value was accepted, so a refusal leaves the old policy and its
  // version untouched.
  portal.politica = { version: version + 1, overrides: Object.fromEntries(own) };
}

/**
 * Refuses a value outside the limits instead of adjusting it. With limits of 5 to 10, 12 is
 * clamped to 10, which differs from 12, so it throws.
 */
function readPortalValue(platform: PlatformPolicy, rule: PolicyRule, value: unknown): number | boolean {
  const isFitting = isRequirementRule(rule) ? typeof value === 'boolean' : Number.isInteger(value);
  const own = value as number | boolean;
  // The type check has to come first, as the clamp returns any truthy value of a requirement rule
  // unchanged, even a text.
  if (isFitting && clampToPlatformLimits(platform, rule, own) === own) return own;
  throw refusedValue(limitMessage(platform, rule), rule);
}

/** Clamps a Portal's value to the platform's limits. What the platform requires stays required. */
export function clampToPlatformLimits(platform: PlatformPolicy, rule: PolicyRule, own: number | boolean) {
  if (isRequirementRule(rule)) return own || platform[`${rule}_default`];
  const { min, max } = limitsOfRule(platform, rule);
  return Math.min(Math.max(Number(own), min), max);
}

/**
 * If the platform doesn't require the rule, both true and false pass, so only a value of another
 * type can lead to the second message.
 */
export function limitMessage(platform: PlatformPolicy, rule: PolicyRule): string {
  if (isRequirementRule(rule)) {
    return platform[`${rule}_default`]
      ? 'A Plataforma exige este requisito em todos os Portais.'
      : 'Informe sim ou não.';
  }
  const { min, max } = limitsOfRule(platform, rule);
  return `A Plataforma aceita números inteiros de ${min} a ${max}.`;
}

export const policyVersionConflict = () =>
  conflict(
    'As políticas foram alteradas por outra pessoa. Confira os valores atuais antes de continuar.',
    'SECURITY_POLICY_VERSION_CONFLICT',
  );
