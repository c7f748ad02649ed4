import { createHash, randomBytes } from 'node:crypto';
import type { SecurityPolicy } from '../../src/client/records/securityPolicy';
import { PasswordPolicyCheck, type PasswordRequirements } from '../../src/text/passwordPolicy';
import type { PasswordHash } from './data/people';
import { refusedValue } from './http/failures';

/**
 * Uses one round of a fast hash, as the passwords protect only sample data, and every test creates and signs in users.
 * A real server needs a slow hash.
 */
export function hashPassword(password: string, salt = randomBytes(12).toString('hex')): PasswordHash {
  return { salt, hash: createHash('sha256').update(salt).update(password).digest('hex') };
}

export function isCorrectPassword(password: string, stored: PasswordHash | null): boolean {
  return stored !== null && hashPassword(password, stored.salt).hash === stored.hash;
}

export function passwordRequirements(policy: SecurityPolicy): PasswordRequirements {
  return {
    min_length: policy.password_min_length,
    max_length: 64,
    max_utf8_bytes: 72,
    require_uppercase: policy.password_require_upper,
    require_lowercase: policy.password_require_lower,
    require_number: policy.password_require_number,
    require_symbol: policy.password_require_symbol,
  };
}

export function assertAllowedPassword(password: string, policy: SecurityPolicy, field = 'nova_senha'): void {
  const [fault] = PasswordPolicyCheck(password, passwordRequirements(policy));
  if (fault) throw refusedValue(fault, field);
}
