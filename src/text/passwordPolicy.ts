/*
 * Checks a new password against a policy and describes that policy in Portuguese. The type is
 * inferred from the record, and one table of character kinds drives both the errors and the hint,
 * so a kind added there needs a matching flag in the record.
 */
import { flag, type Infer, number, record } from './data/schema';

/** Requirements for a new password, checked before it is sent. The server checks the Portal's policy again. */
export const passwordRequirements = record({
  min_length: number(8),
  max_length: number(64),
  max_utf8_bytes: number(72),
  require_uppercase: flag(),
  require_lowercase: flag(),
  require_number: flag(),
  require_symbol: flag(),
});
export type PasswordRequirements = Infer<typeof passwordRequirements>;

/**
 * The order here is the order of the messages. `as const` keeps each `required` a literal key,
 * which lets it index the requirements.
 */
const CHARACTER_KINDS = [
  { required: 'require_uppercase', pattern: /\p{Lu}/u, name: 'uma letra maiúscula' },
  { required: 'require_lowercase', pattern: /\p{Ll}/u, name: 'uma letra minúscula' },
  { required: 'require_number', pattern: /\p{Nd}/u, name: 'um número' },
  { required: 'require_symbol', pattern: /[\p{P}\p{S}]/u, name: 'um símbolo ou caractere especial' },
] as const;

function minimumLengthText(requirements: PasswordRequirements): string {
  return `Sua senha deve ter pelo menos ${requirements.min_length} caracteres.`;
}

/** Returns what the password lacks, most basic first; empty if it can be sent. */
export function PasswordPolicyCheck(password: string, requirements?: PasswordRequirements | null): string[] {
  if (!password.trim()) return ['Informe a nova senha.'];
  if (!requirements) return [];
  // Spreading counts code points: 😀 is 1 here, but 2 in `password.length`.
  const length = [...password].length;
  const bytes = new TextEncoder().encode(password).length;
  const faults: string[] = [];
  if (length < requirements.min_length) faults.push(minimumLengthText(requirements));
  // Characters and UTF-8 bytes are limited separately, as 20 emoji are only 20 characters but 80
  // bytes; exceeding both still adds one message.
  if (length > requirements.max_length || bytes > requirements.max_utf8_bytes) {
    faults.push('A senha informada é muito longa. Escolha uma senha mais curta.');
  }
  for (const { required, pattern, name } of CHARACTER_KINDS) {
    if (requirements[required] && !pattern.test(password)) faults.push(`Inclua pelo menos ${name}.`);
  }
  return faults;
}

export function describePasswordPolicy(requirements?: PasswordRequirements | null): string {
  if (!requirements) return 'Carregando requisitos da senha...';
  const kinds = CHARACTER_KINDS.filter(({ required }) => requirements[required]);
  return [minimumLengthText(requirements), ...kinds.map(({ name }) => `Pelo menos ${name}.`)].join(' ');
}
