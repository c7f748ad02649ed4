import { normaliseError } from '../errors';

/** Gateways refuse without a code; then the status alone says it. */
const ENDINGS: Record<number, readonly (string | undefined)[]> = {
  403: [undefined, 'PORTAL_ACCESS_DENIED', 'INVALID_PORTAL_CONTEXT'],
  404: [undefined, 'USER_NOT_FOUND'],
};

/** Whether a refusal means that this session is over, or that the account or its way into the Portal is gone. */
export function isSessionOver(refusal: unknown): boolean {
  const { status = 0, code } = normaliseError(refusal);
  return status === 401 || ENDINGS[status]?.includes(code) === true;
}
