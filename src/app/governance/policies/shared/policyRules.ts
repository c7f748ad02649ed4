/*
 * Describes each policy rule for the editors (tab, label and units) and turns rule values into
 * Portuguese text. The table is keyed by the whole PolicyRule type, so a rule added to that type
 * doesn't compile until it has an entry here. Lookups by plain string tolerate unknown names. A
 * value goes through policyValueText, which uses the rule's unit to choose between the duration
 * format and a counted amount.
 */
import type { PolicyRule } from '../../../../client/records/securityPolicy';
import { type DurationUnit, formatMinutes } from './durations';

/** The tabs of both policy editors. */
export type PolicyGroup = 'passwords' | 'signIn' | 'durations' | 'sessions';

interface RuleTexts {
  group: PolicyGroup;
  label: string;
  /** Unit of the rule's number. */
  unit?: 'caracteres' | 'tentativas' | 'min' | 'dias' | 'sessões';
  /** Units in which users can enter a long duration, the most common first. */
  units?: readonly DurationUnit[];
}

export const POLICY_RULES: Record<PolicyRule, RuleTexts> = {
  password_min_length: { group: 'passwords', label: 'Tamanho mínimo de senha', unit: 'caracteres' },
  password_require_upper: { group: 'passwords', label: 'Exigir letras maiúsculas' },
  password_require_lower: { group: 'passwords', label: 'Exigir letras minúsculas' },
  password_require_number: { group: 'passwords', label: 'Exigir números' },
  password_require_symbol: { group: 'passwords', label: 'Exigir símbolos ou caracteres especiais' },
  login_max_attempts: { group: 'signIn', label: 'Tentativas máximas de login', unit: 'tentativas' },
  login_window_minutes: { group: 'signIn', label: 'Janela de observação de falhas', unit: 'min' },
  login_lock_minutes: { group: 'signIn', label: 'Tempo de bloqueio temporário', unit: 'min' },
  access_token_minutes: {
    group: 'durations',
    label: 'Duração do Token de Acesso (Access Token)',
    unit: 'min',
  },
  refresh_days: {
    group: 'durations',
    label: 'Duração do Token de Atualização (Refresh Token)',
    unit: 'dias',
  },
  absolute_session_minutes: {
    group: 'durations',
    label: 'Duração máxima da sessão',
    unit: 'min',
    units: ['horas', 'dias', 'minutos'],
  },
  inactivity_minutes: {
    group: 'durations',
    label: 'Tempo limite por inatividade',
    unit: 'min',
    units: ['minutos', 'horas', 'dias'],
  },
  max_sessions_per_user: { group: 'sessions', label: 'Máximo de sessões por usuário', unit: 'sessões' },
  max_sessions_per_portal: { group: 'sessions', label: 'Máximo de sessões do Portal', unit: 'sessões' },
};

/** Returns the rule to which a default, minimum or maximum of the platform's policy belongs. */
export const toPolicyRuleName = (name: string) => name.replace(/_(default|min|max)$/, '') as PolicyRule;

/**
 * Needs a key for each unit that RuleTexts allows, because formatRuleAmount indexes it with the
 * rule's unit. "min" is the same in both forms.
 */
const SINGULAR = {
  caracteres: 'caractere',
  tentativas: 'tentativa',
  min: 'min',
  dias: 'dia',
  sessões: 'sessão',
};

/** Returns undefined for an unknown rule, which a newer server may have. */
export const findPolicyRuleTexts = (rule: string) =>
  (POLICY_RULES as Partial<Record<string, RuleTexts>>)[rule];

/** Returns text such as "1 sessão" or "5 sessões". */
export function formatRuleAmount(rule: string, amount: number): string {
  const unit = findPolicyRuleTexts(rule)?.unit;
  // Only exactly 1 takes the singular, so 0 gives "0 sessões". A rule that is unknown or has no
  // unit gives the bare number.
  return unit ? `${amount} ${amount === 1 ? SINGULAR[unit] : unit}` : String(amount);
}

/**
 * Null and booleans are settled before the unit is looked up, so the last line deals with numbers
 * only. For example, 60 for `absolute_session_minutes` becomes "60 min (1 hora)", and 1 for
 * `refresh_days` becomes "1 dia".
 */
export function policyValueText(rule: string, value: number | boolean | null): string {
  if (value === null) return 'Sem limite (Padrão)';
  if (typeof value === 'boolean') return value ? 'Ativado' : 'Desativado';
  return findPolicyRuleTexts(rule)?.unit === 'min' ? formatMinutes(value) : formatRuleAmount(rule, value);
}
