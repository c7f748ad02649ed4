/**
 * How the phone gets its permission to work without a connection: the server sets a challenge, the phone signs
 * it with a key that never leaves it, and the server returns a grant that only this phone can use.
 */
import { normaliseError } from '../../../client/errors';
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { record, required, type Schema } from '../../../text/data/schema';
import type { AuthorizationBridge } from '../selectedServerCalls';
import type { OfflinePeriod } from './guard';
import type { OfflineContext } from './offlineContext';
import type { Revocations } from './revocations';

const serverChallenge = record({ challenge: required.text, challengeId: required.text });
const issuedGrant = record({ grant: required.text });

interface Deps {
  phone: AuthorizationBridge;
  /** Sends a request to the server. Returns the data of the response. */
  post<Data>(path: string, body: object, description: Schema<Data>): Promise<Data>;
  revocations: Revocations;
  currentContext(): OfflineContext | null;
}

export class Enrollment {
  constructor(private readonly deps: Deps) {}

  /** Changes nothing on the phone, so that work in the vault can go on beside it. Ends with the period. */
  async requestGrant(period: OfflinePeriod): Promise<string> {
    const { phone, post } = this.deps;
    const { usuarioId, empresaId } = period.context;

    async function inPeriod<Result>(step: Promise<Result>): Promise<Result> {
      const result = await step;
      period.assertCurrent();
      return result;
    }

    const request = await inPeriod(phone.beginAuthorization({ usuarioId, empresaId }));
    const { challenge, challengeId } = await inPeriod(
      post('/auth/offline-authorization/challenge', request, serverChallenge),
    );
    const proof = await inPeriod(phone.proveAuthorization({ challenge }));
    if (String(proof.challengeId) !== challengeId) throw new CodedError('OFFLINE_CHALLENGE_INVALID');
    const { grant } = await inPeriod(post('/auth/offline-authorization', proof, issuedGrant));
    return grant;
  }

  /** To be called while the vault is closed: the next time, it opens with this grant. */
  async keepGrant(period: OfflinePeriod, grant: string): Promise<void> {
    const { phone, revocations, currentContext } = this.deps;
    const { serverId, usuarioId, empresaId } = period.context;
    await phone.updateAuthorization({ grant });
    if (period.isCurrent()) {
      revocations.supersede({ serverId, usuarioId, empresaId });
    } else if (currentContext()?.usuarioId !== usuarioId) {
      // they left while the phone was storing the grant, maybe after it had forgotten the older ones
      revocations.add({ serverId, usuarioId });
      await revocations.carryOut();
    }
  }

  /** Lets the phone forget what the server no longer stands by. */
  async withdrawGrant({ context }: OfflinePeriod, refusal: unknown): Promise<void> {
    const { serverId, usuarioId, empresaId } = context;
    const isForPortal = withdrawnBy(refusal) === 'Portal';
    this.deps.revocations.add({ serverId, usuarioId, ...(isForPortal && { empresaId }) });
    await this.carryOutRevocations();
  }

  carryOutRevocations(): Promise<void> {
    return this.deps.revocations.carryOut();
  }
}

/**
 * Whose permissions the server no longer stands by: all of this person's, or those for this Portal. Null for anything
 * else: it only says "later", and the grant that the phone holds still counts. A crowded server, a lost challenge or a
 * full disk must not end a day's work.
 */
function withdrawnBy(failure: unknown): 'person' | 'Portal' | null {
  const { status, code = '' } = normaliseError(failure);
  if (status === 401) return 'person';
  const isDenied =
    (status === 403 && ['PORTAL_ACCESS_DENIED', 'OFFLINE_AUTHORIZATION_DENIED'].includes(code)) ||
    (status === 404 && code === 'USER_NOT_FOUND');
  return isDenied ? 'Portal' : null;
}

/** Its code is one of the few that screens have a sentence for; what really happened is its `cause`. */
export class EnrollmentError extends CodedError {
  /** The server has withdrawn what it had granted. */
  readonly isRefusal: boolean;

  constructor(override readonly cause: unknown) {
    super(mapEnrollmentFailure(cause));
    this.isRefusal = withdrawnBy(cause) !== null;
  }
}

export function mapEnrollmentFailure(failure: unknown): string {
  const { status = 0, code = errorCodeOf(failure), isNetworkError } = normaliseError(failure);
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
