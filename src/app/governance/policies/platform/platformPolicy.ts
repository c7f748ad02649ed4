/*
 * Validates the numbers of the platform's policy and returns one Portuguese message per invalid
 * setting, keyed by its name. The permitted range comes from getPlatformSettingLimits; the wording
 * comes from SPECIFIC_ERROR_TEXTS or, failing that, from rangeErrorText.
 */
import {
  getPlatformSettingLimits,
  PLATFORM_NUMBERS,
  type PlatformNumber,
  type PlatformValues,
} from '../../../../client/records/securityPolicy';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { formatMinutes } from '../shared/durations';
import { POLICY_RULES, toPolicyRuleName } from '../shared/policyRules';

type ErrorText = (min: number, max: number) => string;

/**
 * Leads with the minimum, since that is the bound an administrator sets for these times: "Padrão
 * deve ser no mínimo 5 min (máx 1440)".
 */
const minimumErrorText: ErrorText = (min, max) => `Padrão deve ser no mínimo ${min} min (máx ${max})`;
const durationErrorText: ErrorText = (min, max) => `Limite deve estar entre ${min} e ${formatMinutes(max)}`;

/** Error messages for numbers whose standard message would be too vague. */
const SPECIFIC_ERROR_TEXTS: Partial<Record<PlatformNumber, ErrorText>> = {
  password_min_length_min: (min, max) => `Mínimo deve ser no mínimo ${min} (máx ${max})`,
  password_min_length_max: (min, max) => `Máximo deve ser entre ${min} e ${max}`,
  login_window_minutes_default: minimumErrorText,
  login_lock_minutes_default: minimumErrorText,
  absolute_session_minutes_max: durationErrorText,
  inactivity_minutes_max: durationErrorText,
};

function rangeErrorText(name: PlatformNumber, min: number, max: number): string {
  // The suffix picks the subject, so login_max_attempts_max with 1 and 100 gives "Limite deve
  // estar entre 1 e 100". Only times add their unit, as in "entre 1 e 30 dias".
  const subject = name.endsWith('_min') ? 'Mínimo' : name.endsWith('_max') ? 'Limite' : 'Padrão';
  const { unit } = POLICY_RULES[toPolicyRuleName(name)];
  const isTime = unit === 'min' || unit === 'dias';
  return `${subject} deve estar entre ${min} e ${max}${isTime ? ` ${unit}` : ''}`;
}

/** Checks each default against the limits in the form, so a wrong limit can also make its default invalid. */
export function validatePlatformPolicy(policy: PlatformValues): FieldErrors {
  const errors: FieldErrors = {};
  for (const name of PLATFORM_NUMBERS) {
    const value = policy[name];
    const { min, max } = getPlatformSettingLimits(policy, name);
    // Both bounds are allowed values. A null means no limit and has nothing to check.
    if (value === null || (value >= min && value <= max)) continue;
    errors[name] = SPECIFIC_ERROR_TEXTS[name]?.(min, max) ?? rangeErrorText(name, min, max);
  }
  return errors;
}
