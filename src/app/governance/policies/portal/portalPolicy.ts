/*
 * Derives what a Portal's policy means against the platform's: a policy that inherits every rule,
 * the errors in the Portal's own numbers, and the text of an inherited value. In the Portal's
 * policy, null stands for following the platform, so a null rule is never checked.
 */
import type { OwnPolicy, PolicyRule, PortalPolicyState } from '../../../../client/records/securityPolicy';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { durationText } from '../shared/durations';
import { formatRuleAmount, POLICY_RULES } from '../shared/policyRules';

const RULES = Object.keys(POLICY_RULES) as PolicyRule[];

export const INHERITED_POLICY = Object.fromEntries(RULES.map((rule) => [rule, null])) as OwnPolicy;

/** Validates only the Portal's own numbers, not those inherited from the platform. */
export function validatePortalPolicy({ effective }: PortalPolicyState, own: OwnPolicy): FieldErrors {
  const errors: FieldErrors = {};
  for (const rule of RULES) {
    const value = own[rule];
    const { min, max } = effective.fields[rule]?.limits ?? {};
    // Skips null and the on/off rules, which have no range.
    if (typeof value !== 'number') continue;
    // Both bounds are inclusive: with a min of 8, 7 is an error and 8 passes. A missing bound
    // isn't checked.
    if (min !== undefined && value < min) errors[rule] = `Valor mínimo permitido é ${min}`;
    else if (max !== undefined && value > max) errors[rule] = `Valor máximo permitido é ${max}`;
  }
  return errors;
}

/** Formats the platform's default for a rule. */
export function formatInheritedRuleValue({ global }: PortalPolicyState, rule: PolicyRule): string {
  const value = global.defaults[rule];
  if (value === null) return 'Sem limite';
  if (typeof value === 'boolean') return value ? 'Exigido' : 'Opcional';
  // These two can span days, so 1440 reads "1 dia (1.440 min)" instead of a bare count.
  const isLong = rule === 'absolute_session_minutes' || rule === 'inactivity_minutes';
  return isLong ? durationText(value) : formatRuleAmount(rule, value);
}
