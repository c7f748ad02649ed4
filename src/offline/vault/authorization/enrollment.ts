/**
 * How the phone gets its permission to work without a connection: the server sets a challenge, the phone signs
 * it with a key that never leaves it, and the server answers with a grant that only this phone can use.
 */
import { normaliseError } from '../../../client/errors';
import { CodedError, codeOf } from '../../../text/data/codedErrors';
import type { AuthorizationBridge } from '../selectedServerCalls';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';
import type { Revocation, Revocations } from './revocations';

interface World {
  phone: AuthorizationBridge;
  /** Sends a request to the server and answers its data. */
  post<Answer>(path: string, body: object): Promise<Answer>;
  closeVault(): Promise<void>;
  revocations: Revocations;
  currentContext(): OfflineContext | null;
}

/** The vault is closed afterwards: opening it again uses the new grant. */
export async function enrollOfflineAuthorization(context: OfflineContext, world: World): Promise<void> {
  const { phone, revocations } = world;
  const { serverId, usuarioId, empresaId } = context;
  const isCurrent = () => world.currentContext()?.key === context.key;

  async function inContext<Answer>(step: Promise<Answer>): Promise<Answer> {
    const answer = await step;
    if (!isCurrent()) throw new OfflineContextChangedError();
    return answer;
  }

  try {
    await inContext(world.closeVault());
    const request = await inContext(phone.beginAuthorization({ usuarioId, empresaId }));
    const { challenge, challengeId } = await inContext(
      world.post<{ challenge: string; challengeId: string }>(
        '/auth/offline-authorization/challenge',
        request,
      ),
    );
    const proof = await inContext(phone.proveAuthorization({ challenge }));
    if (proof.challengeId !== challengeId) throw new CodedError('OFFLINE_CHALLENGE_INVALID');
    const { grant } = await inContext(world.post<{ grant: string }>('/auth/offline-authorization', proof));
    await phone.updateAuthorization({ grant });
  } catch (failure) {
    const revocation = isCurrent() ? revocationAfter(failure, context) : null;
    if (revocation) {
      revocations.add(revocation);
      await revocations.carryOut();
    }
    throw new EnrollmentError(failure);
  }
  if (!isCurrent()) {
    if (world.currentContext()?.usuarioId !== usuarioId) {
      // they left while the phone was storing the grant, maybe after it had forgotten the older ones
      revocations.add({ serverId, usuarioId });
      await revocations.carryOut();
    }
    throw new OfflineContextChangedError();
  }
  revocations.supersede({ serverId, usuarioId, empresaId });
}

/** What the phone must forget because the server no longer trusts this session, or this person in this Portal. */
function revocationAfter(failure: unknown, context: OfflineContext): Revocation | null {
  const { serverId, usuarioId, empresaId } = context;
  const { status, code = '' } = normaliseError(failure);
  if (status === 401) return { serverId, usuarioId };
  const isDenied =
    (status === 403 && ['PORTAL_ACCESS_DENIED', 'OFFLINE_AUTHORIZATION_DENIED'].includes(code)) ||
    (status === 404 && code === 'USER_NOT_FOUND');
  return isDenied ? { serverId, usuarioId, empresaId } : null;
}

/** Its code is one of the few that screens have a sentence for; what really happened is its `cause`. */
export class EnrollmentError extends CodedError {
  constructor(override readonly cause: unknown) {
    super(mapEnrollmentFailure(cause));
  }
}

export function mapEnrollmentFailure(failure: unknown): string {
  const { status = 0, code = codeOf(failure), isNetworkError } = normaliseError(failure);
  if (
    [404, 501, 502, 503].includes(status) ||
    ['OFFLINE_AUTHORIZATION_UNAVAILABLE', 'NOT_FOUND'].includes(code)
  ) {
    return 'OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE';
  }
  if (status === 403 || ['OFFLINE_AUTHORIZATION_DENIED', 'PORTAL_ACCESS_DENIED'].includes(code)) {
    return 'OFFLINE_AUTHORIZATION_DENIED';
  }
  if (status === 401) return 'OFFLINE_IDENTITY_REQUIRES_REVALIDATION';
  // matters only to people whose phone has no grant of before: what helps them is a connection
  if (isNetworkError) return 'OFFLINE_AUTHORIZATION_UNAVAILABLE';
  return code || (failure instanceof Error && failure.message) || 'OFFLINE_ENROLLMENT_FAILED';
}

/**
 * Whether the server just couldn't be asked. Then the grant that the phone already holds still counts; any other
 * failure means that it may not be used.
 */
export function canUseCachedGrant(failure: unknown): boolean {
  if (!(failure instanceof EnrollmentError)) return false;
  const { isNetworkError, status = 0, code } = normaliseError(failure.cause);
  return Boolean(isNetworkError) || status >= 500 || (status === 404 && code === 'NOT_FOUND');
}
