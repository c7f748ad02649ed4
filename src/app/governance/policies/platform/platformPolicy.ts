import {
  PLATFORM_NUMBERS,
  type PlatformNumber,
  type PlatformValues,
  platformLimits,
} from '../../../../client/records/securityPolicy';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { minutesText } from '../shared/durations';
import { POLICY_RULES, ruleOf } from '../shared/policyRules';

type Sentence = (min: number, max: number) => string;

const atLeast: Sentence = (min, max) => `Padrão deve ser no mínimo ${min} min (máx ${max})`;
const upToDays: Sentence = (min, max) => `Limite deve estar entre ${min} e ${minutesText(max)}`;

/** Error messages for numbers whose standard message would be too vague. */
const OWN_SENTENCES: Partial<Record<PlatformNumber, Sentence>> = {
  password_min_length_min: (min, max) => `Mínimo deve ser no mínimo ${min} (máx ${max})`,
  password_min_length_max: (min, max) => `Máximo deve ser entre ${min} e ${max}`,
  login_window_minutes_default: atLeast,
  login_lock_minutes_default: atLeast,
  absolute_session_minutes_max: upToDays,
  inactivity_minutes_max: upToDays,
};

function usualSentence(name: PlatformNumber, min: number, max: number): string {
  const subject = name.endsWith('_min') ? 'Mínimo' : name.endsWith('_max') ? 'Limite' : 'Padrão';
  const { unit } = POLICY_RULES[ruleOf(name)];
  const isTime = unit === 'min' || unit === 'dias';
  return `${subject} deve estar entre ${min} e ${max}${isTime ? ` ${unit}` : ''}`;
}

/** Checks each default against the limits in the form, so a wrong limit can also make its default invalid. */
export function platformPolicyErrors(policy: PlatformValues): FieldErrors {
  const errors: FieldErrors = {};
  for (const name of PLATFORM_NUMBERS) {
    const value = policy[name];
    const { min, max } = platformLimits(policy, name);
    if (value === null || (value >= min && value <= max)) continue;
    errors[name] = OWN_SENTENCES[name]?.(min, max) ?? usualSentence(name, min, max);
  }
  return errors;
}
