/**
 * Stand-in for the server, for development and tests. It keeps sample data in memory, checks what a real server would
 * check, and starts with the same data each time.
 *
 * `data/` has the types of the records, `sample/` creates the first ones, `routes/` has one file for each area of the
 * API, and `access.ts` decides who may call. The logic behind the routes is in a folder for each area, such as
 * `targets/`; `field/` serves phones that work without a connection. `testing/` has tools for tests.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { OfflineAuthority } from '../../src/boot/serverCatalogue';
import { createClock } from './clock';
import { accountOf, type BackendData } from './data/backendData';
import { recordCall } from './governance/audit/recording';
import { AuditTrail } from './governance/audit/trail';
import { Api } from './http/api';
import { createHttpLayer } from './http/httpLayer';
import { OfflineSigner } from './offlineGrants';
import { preferenceRoutes } from './routes/account/preferences';
import { profileRoutes } from './routes/account/profile';
import { sessionRoutes } from './routes/account/sessions';
import { signInRoutes } from './routes/account/signIn';
import { batchRoutes } from './routes/executions/batches';
import { executionCreationRoutes } from './routes/executions/creation';
import { fillingRoutes } from './routes/executions/filling';
import { executionImportRoutes } from './routes/executions/import';
import { executionMediaRoutes } from './routes/executions/media';
import { planningRoutes } from './routes/executions/planning';
import { executionRoutes } from './routes/executions/records';
import { reviewDecisionRoutes } from './routes/executions/reviewDecisions';
import { reviewRoutes } from './routes/executions/reviews';
import { fieldWorkRoutes } from './routes/fieldWork';
import { formAutomationRoutes } from './routes/forms/automation';
import { categoryRoutes } from './routes/forms/categories';
import { formRoutes } from './routes/forms/forms';
import { formIllustrationRoutes } from './routes/forms/illustrations';
import { formPackageRoutes } from './routes/forms/packages';
import { formStructureRoutes } from './routes/forms/structure';
import { formVisibilityRoutes } from './routes/forms/visibility';
import { auditRoutes } from './routes/governance/audit';
import { figureRoutes } from './routes/governance/figures';
import { securityPolicyRoutes } from './routes/governance/policies';
import { healthRoutes } from './routes/health';
import { offlineAuthorizationRoutes } from './routes/offlineAuthorization';
import { userPasswordRoutes } from './routes/people/passwords';
import { identityRoutes } from './routes/people/platform/identities';
import { identityAccessRoutes } from './routes/people/platform/identityAccess';
import { platformPortalRoutes } from './routes/people/platform/portals';
import { supportUserRoutes } from './routes/people/platform/supportUsers';
import { profileCatalogueRoutes } from './routes/people/profiles';
import { profileUserRoutes } from './routes/people/profileUsers';
import { teamRoutes } from './routes/people/teams';
import { userImportRoutes } from './routes/people/userImport';
import { userRoutes } from './routes/people/users';
import { portalImageRoutes } from './routes/portalImages';
import { processRoutes } from './routes/processes/processes';
import { pushRoutes } from './routes/push';
import { reviewReasonRoutes } from './routes/reviewReasons';
import { routineRoutes } from './routes/routine';
import { classificationRoutes } from './routes/targets/classifications';
import { geocodingRoutes } from './routes/targets/geocoding';
import { targetAttachmentRoutes } from './routes/targets/targetAttachments';
import { targetImportRoutes } from './routes/targets/targetImport';
import { targetRoutes } from './routes/targets/targets';
import { vocabularyRoutes } from './routes/vocabulary';
import { pastEvents } from './sample/pastEvents';
import { SAMPLE_USERS, type SampleUser } from './sample/people/roster';
import { createSampleData } from './sample/sampleData';
import type { Service } from './service';
import { tellInOtherWays } from './sparing/otherWays';
import { tellSparingly } from './sparing/responses';
import { Interference } from './testing/interference';
import { RequestLog } from './testing/requestLog';
import { TokenSigner } from './tokens';

/** All routes of the API. Add new ones to this list. */
const ROUTES: ((api: Api) => void)[] = [
  healthRoutes,
  signInRoutes,
  profileRoutes,
  sessionRoutes,
  preferenceRoutes,
  vocabularyRoutes,
  portalImageRoutes,
  userRoutes,
  userPasswordRoutes,
  userImportRoutes,
  profileCatalogueRoutes,
  profileUserRoutes,
  teamRoutes,
  platformPortalRoutes,
  supportUserRoutes,
  identityRoutes,
  identityAccessRoutes,
  offlineAuthorizationRoutes,
  classificationRoutes,
  targetRoutes,
  targetAttachmentRoutes,
  targetImportRoutes,
  geocodingRoutes,
  formRoutes,
  formStructureRoutes,
  formIllustrationRoutes,
  formVisibilityRoutes,
  formAutomationRoutes,
  formPackageRoutes,
  processRoutes,
  categoryRoutes,
  executionRoutes,
  planningRoutes,
  executionCreationRoutes,
  batchRoutes,
  executionImportRoutes,
  executionMediaRoutes,
  fillingRoutes,
  reviewRoutes,
  reviewDecisionRoutes,
  reviewReasonRoutes,
  routineRoutes,
  fieldWorkRoutes,
  pushRoutes,
  securityPolicyRoutes,
  figureRoutes,
  auditRoutes,
];

export interface BackendOptions {
  /** The server's id in the phones' list of servers. */
  serverId: string;
  /** The address that phones use for this server; offline grants name it as their issuer. */
  publicApiUrl: string;
  /** `large` creates much more sample data, to measure performance. */
  size?: 'normal' | 'large';
  /**
   * Leaves out of half of the records what clients can do without, to test that they do. Off in tests of the backend.
   */
  isSparing?: boolean;
  now?: () => number;
}

export interface Backend {
  /** Handles a request. The caller has removed `/api` from its address. */
  handle(request: IncomingMessage, response: ServerResponse): void;
  authority: OfflineAuthority;
  /** The records in memory. Tests change them as if another user had done so. */
  data: BackendData;
  log: RequestLog;
  interference: Interference;
  /** Varies some responses in ways in which other servers differ from this one. */
  respondsInOtherWays: boolean;
  /** Without an e-mail, expires the access tokens of all users. */
  expireAccessTokens(userEmail?: string): void;
  users: SampleUser[];
  close(): Promise<void>;
}

export async function createBackend(options: BackendOptions): Promise<Backend> {
  const clock = createClock(options.now ?? Date.now);
  const startedAt = clock.now();
  const data = await createSampleData(options.size ?? 'normal', startedAt);
  const service: Service = {
    serverId: options.serverId,
    data,
    clock,
    tokens: new TokenSigner(),
    offline: new OfflineSigner(options.publicApiUrl),
    trail: new AuditTrail(() => pastEvents(data, startedAt)),
  };
  const log = new RequestLog();
  const interference = new Interference();
  const server = await createHttpLayer(
    clock,
    log,
    interference,
    (...response) => recordCall(service, ...response),
    (request, payload) => {
      const told = options.isSparing ? tellSparingly(request, payload) : payload;
      return backend.respondsInOtherWays ? tellInOtherWays(request, told) : told;
    },
  );
  const api = new Api(server, service);
  for (const addRoutes of ROUTES) addRoutes(api);
  await server.ready();

  const backend: Backend = {
    handle: (request, response) => server.routing(request, response),
    authority: service.offline.authority,
    data,
    log,
    interference,
    users: SAMPLE_USERS,
    respondsInOtherWays: false,
    expireAccessTokens: (userEmail) => {
      const id = userEmail === undefined ? null : accountOf(data, userEmail).id;
      for (const session of data.sessions.values()) {
        if (id === null || session.usuario_id === id) session.serie_access += 1;
      }
    },
    close: async () => {
      interference.clear();
      await server.close();
    },
  };
  return backend;
}
