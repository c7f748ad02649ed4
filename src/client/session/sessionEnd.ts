import { normaliseError } from '../errors';

const ENDINGS = ['PORTAL_ACCESS_DENIED', 'INVALID_PORTAL_CONTEXT', 'USER_NOT_FOUND'];

/** Whether a refusal means that this session is over, or that the account or its way into the Portal is gone. */
export function isSessionOver(refusal: unknown): boolean {
  const { status, code = '' } = normaliseError(refusal);
  return status === 401 || ENDINGS.includes(code);
}
