import { normaliseError } from '../errors';

/** Error codes that mean the end of the session, by status. Gateways send none (`undefined`). */
const SESSION_END_CODES: Record<number, readonly (string | undefined)[]> = {
  403: [undefined, 'PORTAL_ACCESS_DENIED', 'INVALID_PORTAL_CONTEXT'],
  404: [undefined, 'USER_NOT_FOUND'],
};

/** Whether the error means that the session has ended, or that the account or its access to the Portal is gone. */
export function isSessionEndError(refusal: unknown): boolean {
  const { status = 0, code } = normaliseError(refusal);
  return status === 401 || SESSION_END_CODES[status]?.includes(code) === true;
}
