/** Sets passwords: chosen by the user, also through a link, or a temporary one from an administrator. */
import { randomBytes } from 'node:crypto';
import type { SecurityPolicy } from '../../../src/client/records/securityPolicy';
import { PasswordPolicyCheck } from '../../../src/text/passwordPolicy';
import type { Caller } from '../access';
import type { Account } from '../data/people';
import { forbidden } from '../http/failures';
import { issueOneTimeToken, revokeOneTimeTokensOf } from '../oneTimeTokens';
import { hashPassword, passwordRequirements } from '../passwords';
import type { Service } from '../service';
import { endSessions } from '../sessions';

/** Also ends all sessions and revokes the tokens that the old password gave access to. */
export function setPassword(service: Service, account: Account, password: string): void {
  account.senha = hashPassword(password);
  revokeOneTimeTokensOf(service, account.id, 'DEFINIR_SENHA', 'ESCOLHER_PORTAL');
  endSessions(service, (session) => session.usuario_id === account.id);
}

/**
 * Only the account's main Portal may reset its password, as it opens all Portals of the account: any other could link a
 * stranger's account, reset the password and sign in elsewhere as that user.
 */
export function assertMayResetPassword(caller: Caller, account: Account): void {
  if (account === caller.account) throw forbidden('Use o Meu perfil para alterar a própria senha.');
  if (account.papeis_globais.length > 0) {
    throw forbidden('Esta conta tem acesso à plataforma. Apenas um Proprietário pode redefinir a senha.');
  }
  if (account.vinculos[0]?.empresa_id !== caller.portal.id) {
    throw forbidden('A senha desta pessoa só pode ser redefinida pelo Portal principal da conta.');
  }
}

/** Returns the path of the page on which the user chooses a password. Earlier links stop working. */
export function createPasswordLink(service: Service, account: Account): string {
  revokeOneTimeTokensOf(service, account.id, 'DEFINIR_SENHA');
  const token = issueOneTimeToken(service, { para: 'DEFINIR_SENHA', usuario_id: account.id });
  return `/definir-senha?token=${encodeURIComponent(token)}`;
}

export function generateTemporaryPassword(policy: SecurityPolicy): string {
  const requirements = passwordRequirements(policy);
  const length = Math.max(16, requirements.min_length);
  for (;;) {
    const password = randomBytes(48).toString('base64url').slice(0, length);
    if (PasswordPolicyCheck(password, requirements).length === 0) return password;
  }
}
