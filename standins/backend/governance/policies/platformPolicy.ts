/**
 * Changes the platform's security policy. If this forbids values that Portals have set, a preview shows how they would
 * be adjusted, and the change must confirm exactly these adjustments.
 */
import { createHash } from 'node:crypto';
import {
  getPlatformSettingLimits,
  PLATFORM_NUMBERS,
  type PlatformPolicy,
  type PolicyAdjustment,
  type PolicyImpact,
  type PortalAdjustments,
} from '../../../../src/client/records/securityPolicy';
import type { BackendData, Portal } from '../../data/backendData';
import type { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { clampToPlatformLimits, limitMessage, policyVersionConflict, ruleNamesOf } from './portalPolicy';

/** Defaults that may be null, which means no limit. */
const NULLABLE_DEFAULTS = [
  'absolute_session_minutes_default',
  'inactivity_minutes_default',
  'max_sessions_per_user_default',
  'max_sessions_per_portal_default',
];

/**
 * Changes no data. It throws if the sent version is outdated or a value is refused, so
 * changePlatformPolicy gets these checks by calling it.
 */
export function previewPolicyImpact(data: BackendData, body: Body): PolicyImpact {
  const policy = readChangedPolicy(data.platformPolicy, body);
  const portals = [...data.portals.values()];
  const conflicts = portals
    .map((portal) => findPortalAdjustments(policy, portal))
    .filter((portal) => portal.conflicts.length > 0);
  return {
    can_apply_directly: conflicts.length === 0,
    total_portals_checked: portals.length,
    total_conflicting_portals: conflicts.length,
    total_conflicts: conflicts.flatMap((portal) => portal.conflicts).length,
    conflicts,
    // valid only for this change of this version, as every change raises the version
    preview_token: createHash('sha256')
      .update(JSON.stringify([policy, conflicts]))
      .digest('hex'),
  };
}

/** Returns how many Portals were adjusted. */
export function changePlatformPolicy(data: BackendData, body: Body): number {
  // Computes the impact again from the present data. A token from an earlier preview thus matches
  // only if the policy and the adjustments it lists are still the same.
  const impact = previewPolicyImpact(data, body);
  // Without auto_remediate, the change passes only if no Portal needs an adjustment. With it, the
  // token must match even if there are no conflicts.
  const isAgreed =
    body.value('auto_remediate') === true
      ? body.value('preview_token') === impact.preview_token
      : impact.can_apply_directly;
  // Stands before the first assignment, so that a refused change leaves the platform and all
  // Portals as they were.
  if (!isAgreed) throw policyVersionConflict();

  // Must run before the new policy is stored: that raises the version, and the version sent in the
  // body would no longer match.
  const policy = readChangedPolicy(data.platformPolicy, body);
  data.platformPolicy = { ...policy, version: policy.version + 1 };
  for (const { empresa_id, conflicts } of impact.conflicts) {
    const portal = data.portals.get(empresa_id);
    if (!portal) continue;
    const { version, overrides } = portal.politica;
    const adjusted = conflicts.map(({ field, proposed_remediation }) => [field, proposed_remediation]);
    // Replaces only the conflicting fields and keeps the other overrides. The Portal's version
    // rises by one, however many fields were adjusted.
    portal.politica = {
      version: version + 1,
      overrides: { ...overrides, ...Object.fromEntries(adjusted) },
    };
  }
  return impact.total_conflicting_portals;
}

function readChangedPolicy(present: PlatformPolicy, body: Body): PlatformPolicy {
  // The client must send back the version it has read, so that it can't overwrite a change made in
  // the meantime. A missing version fails as well.
  if (body.value('version') !== present.version) throw policyVersionConflict();
  const names = Object.keys(present) as (keyof PlatformPolicy)[];
  // Takes only fields that the present policy has and ignores others in the body. Fields that
  // weren't sent keep their present values, while a null that was sent is taken over and checked
  // below.
  const sent = names.filter((name) => body.has(name)).map((name) => [name, body.value(name)]);
  const policy: PlatformPolicy = { ...present, ...Object.fromEntries(sent) };

  for (const name of PLATFORM_NUMBERS) {
    const value = policy[name];
    // The limits are derived from the policy as changed, not from the stored one, so values sent
    // together are checked against each other.
    const { min, max } = getPlatformSettingLimits(policy, name);
    const isFitting =
      value === null
        ? NULLABLE_DEFAULTS.includes(name)
        : Number.isInteger(value) && value >= min && value <= max;
    if (!isFitting) throw refusedValue(`Informe um número inteiro de ${min} a ${max}.`, name);
  }
  for (const name of names) {
    if (name.startsWith('password_require_') && typeof policy[name] !== 'boolean') {
      throw refusedValue('Informe sim ou não.', name);
    }
  }
  return policy;
}

function findPortalAdjustments(policy: PlatformPolicy, { id, nome, politica }: Portal): PortalAdjustments {
  const { version, overrides } = politica;
  const conflicts = ruleNamesOf(overrides).flatMap((field): PolicyAdjustment[] => {
    // A rule that is null needs no adjustment. If clampToPlatformLimits turns an override of 90
    // into 60, this becomes a conflict that proposes 60; a value that it returns unchanged is
    // none.
    const own = overrides[field] ?? null;
    const nearest = own === null ? null : clampToPlatformLimits(policy, field, own);
    if (nearest === own) return [];
    const message = limitMessage(policy, field);
    return [{ field, current_override: own, proposed_remediation: nearest, message }];
  });
  return { empresa_id: id, empresa_nome: nome, portal_version: version, conflicts };
}
