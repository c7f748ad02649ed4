/** Errors of a sign-in that would exceed the Portal's session limit, and of ending another session to avoid that. */
import { errorText, normaliseError } from '../../../../client/errors';
import { type SessionLimitDetails, sessionLimit } from '../../../../client/records/account';
import { parse } from '../../../../text/data/schema';

/** Returns null unless the user can solve the error by ending another session. */
export function classifySessionLimitError(
  failure: unknown,
): { kind: 'RECOVERABLE'; data: SessionLimitDetails } | null {
  const { status, code, details } = normaliseError(failure);
  const data = status === 423 && code === 'SESSION_LIMIT_EXCEEDED' && parse(sessionLimit, details);
  return data ? { kind: 'RECOVERABLE', data } : null;
}

const RECOVERY_SENTENCES: Record<string, string> = {
  AUTH_LOGIN_RATE_LIMITED: 'Muitas tentativas de recuperação. Aguarde alguns minutos e tente novamente.',
  INVALID_RECOVERY_TOKEN:
    'O tempo para recuperação de acesso expirou (5 minutos). Feche este aviso e faça login novamente.',
  SESSION_ALREADY_CLOSED: 'A sessão selecionada já havia sido encerrada. Tente fazer login novamente.',
  SESSION_LIMIT_NOT_EXCEEDED:
    'O limite de sessões não está mais excedido. Você já pode fazer login normalmente.',
  CREDENTIALS_CHANGED: 'A senha foi alterada recentemente. Faça login com a nova senha.',
};

export function recoveryErrorMessage(failure: unknown): string {
  const { isNetworkError, status, code = '' } = normaliseError(failure);
  if (isNetworkError) {
    return 'Não foi possível conectar ao servidor. Verifique sua conexão e tente novamente.';
  }
  const known = status === 429 ? 'AUTH_LOGIN_RATE_LIMITED' : code;
  return RECOVERY_SENTENCES[known] ?? errorText(failure);
}
