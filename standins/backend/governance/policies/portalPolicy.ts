/** A Portal's own security policy, within the platform's limits. */
import {
  isRequirementRule,
  type NumberRule,
  type PlatformPolicy,
  type PolicyRule,
  platformLimits,
  type SecurityPolicy,
} from '../../../../src/client/records/securityPolicy';
import type { BackendData, Portal } from '../../data/backendData';
import type { Body } from '../../http/body';
import { conflict, refusedValue } from '../../http/failures';
import { platformDefaults } from '../../policies';

export const rulesOf = (policy: Partial<SecurityPolicy>) => Object.keys(policy) as PolicyRule[];

const limitsOf = (platform: PlatformPolicy, rule: NumberRule) => platformLimits(platform, `${rule}_default`);

export function portalPolicyState({ platformPolicy }: BackendData, portal: Portal) {
  const defaults = platformDefaults(platformPolicy);
  const fields = rulesOf(defaults).flatMap((rule) =>
    isRequirementRule(rule) ? [] : [[rule, { limits: limitsOf(platformPolicy, rule) }]],
  );
  return {
    portal: portal.politica,
    global: { defaults },
    effective: { fields: Object.fromEntries(fields) },
  };
}

export function changePortalPolicy({ platformPolicy }: BackendData, portal: Portal, body: Body): void {
  const { version } = portal.politica;
  if (body.value('version') !== version) throw policyChanged();
  const own = rulesOf(platformDefaults(platformPolicy)).flatMap((rule) => {
    const value = body.value(rule);
    return value === null ? [] : [[rule, readOwnValue(platformPolicy, rule, value)]];
  });
  portal.politica = { version: version + 1, overrides: Object.fromEntries(own) };
}

function readOwnValue(platform: PlatformPolicy, rule: PolicyRule, value: unknown): number | boolean {
  const isFitting = isRequirementRule(rule) ? typeof value === 'boolean' : Number.isInteger(value);
  const own = value as number | boolean;
  if (isFitting && nearestAllowed(platform, rule, own) === own) return own;
  throw refusedValue(limitText(platform, rule), rule);
}

/** Clamps a Portal's value to the platform's limits. What the platform requires stays required. */
export function nearestAllowed(platform: PlatformPolicy, rule: PolicyRule, own: number | boolean) {
  if (isRequirementRule(rule)) return own || platform[`${rule}_default`];
  const { min, max } = limitsOf(platform, rule);
  return Math.min(Math.max(Number(own), min), max);
}

export function limitText(platform: PlatformPolicy, rule: PolicyRule): string {
  if (isRequirementRule(rule)) {
    return platform[`${rule}_default`]
      ? 'A Plataforma exige este requisito em todos os Portais.'
      : 'Informe sim ou não.';
  }
  const { min, max } = limitsOf(platform, rule);
  return `A Plataforma aceita números inteiros de ${min} a ${max}.`;
}

export const policyChanged = () =>
  conflict(
    'As políticas foram alteradas por outra pessoa. Confira os valores atuais antes de continuar.',
    'SECURITY_POLICY_VERSION_CONFLICT',
  );
