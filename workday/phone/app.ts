/** The offline part of the program, wired as at a start of the app, with an in-memory phone and the stand-in server. */
import type { SessionRecord } from '../../src/client/records/account';
import { optionalResponseData, responseData } from '../../src/client/responses';
import { uploadSession } from '../../src/form/records/uploadRecords';
import { removedExecution, workPackagePage } from '../../src/form/records/workPackageRecords';
import { IllustrationCache } from '../../src/offline/illustrations/illustrationCache';
import { createLocalFirstRunnerCoordinator } from '../../src/offline/localFirst/runner/coordinator';
import {
  type probeRemovedExecutionStatus as probe,
  toRemovedExecutionStatus,
} from '../../src/offline/transports/packageTransports';
import { GrantRevocations } from '../../src/offline/vault/authorization/grantRevocations';
import { OfflineAuthorizationGuard } from '../../src/offline/vault/authorization/guard';
import { OfflineGrantManager } from '../../src/offline/vault/authorization/offlineGrantManager';
import type { OfflineIdentity } from '../../src/offline/vault/offlineAvailability';
import { NativeOfflineStore } from '../../src/offline/vault/transactions/nativeVault';
import { MobileWorkPackageCoordinator } from '../../src/offline/workPackage/coordinator';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { FieldPhone } from './fieldPhone';
import type { UnreliableConnection } from './unreliableConnection';

/** The signed-in user's session; it survives a restart of the app. */
export interface SignInState {
  /**
   * SharedPhone changes this object in place, and the app reads it anew at each use, so a sign-in
   * takes effect without a restart.
   */
  session: SessionRecord | null;
  /** Increases with each sign-in, also of the same user. */
  number: number;
}

export type App = ReturnType<typeof startApp>;

/**
 * Builds everything in memory anew on top of the given phone, connection and sign-in state, so a
 * restart keeps only what those three hold. The runner and the packages share one guard through
 * deps.
 */
export function startApp(phone: FieldPhone, connection: UnreliableConnection, signedIn: SignInState) {
  const vault = new NativeOfflineStore(phone);
  const revocations = new GrantRevocations(phone);
  const connected = () => connection.isConnected;

  function context() {
    const { session, number } = signedIn;
    if (!session) return null;
    const { id: usuarioId, empresa_id: empresaId } = session.user;
    // The number makes the key differ between sign-ins of the same user: user 7 of company 3 gets
    // "7 3 1" at first and, after a sign-out that also counts, "7 3 3". serverId must equal the
    // one under which SharedPhone adds revocations.
    return { key: `${usuarioId} ${empresaId} ${number}`, serverId: 'tovalin-test', usuarioId, empresaId };
  }

  const send = (request: RequestPattern, grant?: string, body?: unknown, headers?: object) =>
    connection.request(request, { session: signedIn.session, grant }, body, headers);

  const enrollment = new OfflineGrantManager({
    phone,
    // Goes out with the session alone, without a grant.
    post: (path, body, description) =>
      responseData(send(`POST ${path}` as RequestPattern, undefined, body), description),
    revocations,
    currentContext: context,
  });
  const guard = new OfflineAuthorizationGuard({
    store: vault,
    grantManager: enrollment,
    context,
    online: connected,
    isAppVisible: () => true,
    onUnlocked: () => {},
  });
  // The closure keeps guard as the receiver when the function is passed on by itself.
  const vaultSession = (identity: OfflineIdentity) => guard.vaultSession(identity);
  // A reply gives the execution's status; a rejected request goes to toRemovedExecutionStatus,
  // which is the second argument of then and so doesn't see errors of the first handler.
  const probeRemovedExecutionStatus: typeof probe = (id, grant) =>
    responseData(send(`GET /execucoes/${id}/sincronizacao-local/diagnostico`, grant), removedExecution).then(
      ({ execution }) => execution.status,
      toRemovedExecutionStatus,
    );
  const deps = {
    supported: () => true,
    connected,
    vaultSession,
    changed: () => {},
    probeRemovedExecutionStatus,
  };

  // The const assertion keeps the literal shape of the path, so that the patterns built from it
  // below still type-check as requests.
  const sessionsOf = (executionId: string) => `/execucoes/${executionId}/midias-offline/sessoes` as const;
  const runner = createLocalFirstRunnerCoordinator({
    ...deps,
    phone,
    illustrations: new IllustrationCache({
      vaultSession,
      phone,
      // A form with an image would get a rejection here, not a made-up picture.
      download: () => Promise.reject(new Error('No form of this day shows an image.')),
    }),
    sendDbFirst: (id, body, grant) => send(`POST /execucoes/${id}/sincronizacao-local/db-first`, grant, body),
    uploads: {
      initSession: (id, body, grant) =>
        responseData(send(`POST ${sessionsOf(id)}`, grant, body), uploadSession),
      getSession: (id, session, grant) =>
        responseData(send(`GET ${sessionsOf(id)}/${session}`, grant), uploadSession),
      // The bytes are the raw body, so the chunk's offset and digest travel in headers, where the
      // number has to be text.
      putChunk: (id, session, offset, sha256, bytes, grant) =>
        optionalResponseData(
          send(`PUT ${sessionsOf(id)}/${session}/chunks`, grant, Buffer.from(bytes), {
            'content-type': 'application/octet-stream',
            'x-chunk-offset': String(offset),
            'x-chunk-sha256': sha256,
          }),
          uploadSession,
        ),
    },
  });

  // Made after the runner, whose preparation and queue it uses.
  const packages = new MobileWorkPackageCoordinator({
    ...deps,
    download: (request, grant) =>
      responseData(send('POST /execucoes/minha-rotina/pacote', grant, request), workPackagePage),
    executions: runner.preparation,
    removeFromLists: async () => {},
    // An execution that arrives again needn't sit out the waiting time left from earlier attempts.
    arrivedAnew: (identity, ids) => runner.queue.resetBackoff(identity, ids),
  });
  return { guard, revocations, runner, packages };
}
