/**
 * Gets the phone's offline grant: the server sends a challenge, the phone signs it with a key that never leaves it, and
 * the server returns a grant that is valid on this phone only.
 */
import { normaliseError } from '../../../client/errors';
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { record, required, type Schema } from '../../../text/data/schema';
import type { AuthorizationBridge } from '../selectedServerCalls';
import type { GrantRevocations } from './grantRevocations';
import type { VaultSession } from './guard';
import type { OfflineContext } from './offlineContext';

const serverChallenge = record({ challenge: required.text, challengeId: required.text });
const issuedGrant = record({ grant: required.text });

interface Deps {
  phone: AuthorizationBridge;
  /** Sends a request to the server. Returns the data of the response. */
  post<Data>(path: string, body: object, description: Schema<Data>): Promise<Data>;
  revocations: GrantRevocations;
  currentContext(): OfflineContext | null;
}

export class OfflineGrantManager {
  constructor(private readonly deps: Deps) {}

  /** Changes nothing on the phone, so transactions can go on meanwhile. Fails once the vault session has ended. */
  async requestOfflineGrant(vaultSession: VaultSession): Promise<string> {
    const { phone, post } = this.deps;
    const { usuarioId, empresaId } = vaultSession.context;

    async function assertSessionAfter<Result>(step: Promise<Result>): Promise<Result> {
      const result = await step;
      vaultSession.assertCurrent();
      return result;
    }

    const request = await assertSessionAfter(phone.beginAuthorization({ usuarioId, empresaId }));
    const { challenge, challengeId } = await assertSessionAfter(
      post('/auth/offline-authorization/challenge', request, serverChallenge),
    );
    const proof = await assertSessionAfter(phone.proveAuthorization({ challenge }));
    if (String(proof.challengeId) !== challengeId) throw new CodedError('OFFLINE_CHALLENGE_INVALID');
    const { grant } = await assertSessionAfter(post('/auth/offline-authorization', proof, issuedGrant));
    return grant;
  }

  /** The phone uses the new grant when the vault is opened the next time. */
  async storeOfflineGrant(vaultSession: VaultSession, grant: string): Promise<void> {
    const { phone, revocations, currentContext } = this.deps;
    const { serverId, usuarioId, empresaId } = vaultSession.context;
    await phone.updateAuthorization({ grant });
    if (vaultSession.isCurrent()) {
      revocations.cancelRevocationsFor({ serverId, usuarioId, empresaId });
    } else if (currentContext()?.usuarioId !== usuarioId) {
      // the user has signed out meanwhile, so the grant that was just stored must be revoked
      revocations.add({ serverId, usuarioId });
      await revocations.applyPendingRevocations();
    }
  }

  /** Deletes from the phone the grants that the server has withdrawn: those for this Portal, or all of the user's. */
  async revokeRefusedGrants({ context }: VaultSession, refusal: unknown): Promise<void> {
    const { serverId, usuarioId, empresaId } = context;
    const isForPortal = findWithdrawnGrants(refusal) === 'Portal';
    this.deps.revocations.add({ serverId, usuarioId, ...(isForPortal && { empresaId }) });
    await this.applyPendingRevocations();
  }

  applyPendingRevocations(): Promise<void> {
    return this.deps.revocations.applyPendingRevocations();
  }
}

/**
 * Returns which grants the server has withdrawn: all of this user's ('person'), or those for this Portal. Null for
 * temporary failures, such as an overloaded server, a lost challenge or a full disk: the worker can go on with the
 * grant on the phone.
 */
function findWithdrawnGrants(failure: unknown): 'person' | 'Portal' | null {
  const { status, code = '' } = normaliseError(failure);
  if (status === 401) return 'person';
  const isDenied =
    (status === 403 && ['PORTAL_ACCESS_DENIED', 'OFFLINE_AUTHORIZATION_DENIED'].includes(code)) ||
    (status === 404 && code === 'USER_NOT_FOUND');
  return isDenied ? 'Portal' : null;
}

/** Error of a failed grant request, with one of the few codes that screens have a text for. */
export class EnrollmentError extends CodedError {
  /** Whether the server has withdrawn the grant. */
  readonly isRefusal: boolean;

  constructor(override readonly cause: unknown) {
    super(mapEnrollmentFailure(cause));
    this.isRefusal = findWithdrawnGrants(cause) !== null;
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
  // shown only if the phone has no older grant: the user needs a connection to get one
  if (isNetworkError) return 'OFFLINE_AUTHORIZATION_UNAVAILABLE';
  return code || (failure instanceof Error && failure.message) || 'OFFLINE_ENROLLMENT_FAILED';
}
