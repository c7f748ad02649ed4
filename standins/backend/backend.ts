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
import { type BackendData, getAccountByEmail } from './data/backendData';
import { recordRequest } from './governance/audit/recording';
import { AuditTrail } from './governance/audit/trail';
import { Api } from './http/api';
import { createHttpLayer } from './http/httpLayer';
import { OfflineGrantSigner } from './offlineGrants';
import { minimizeResponse } from './responseVariants/minimizeResponse';
import { varyResponse } from './responseVariants/varyResponse';
import { addPreferenceRoutes } from './routes/account/preferences';
import { addProfileRoutes } from './routes/account/profile';
import { addSessionRoutes } from './routes/account/sessions';
import { addSignInRoutes } from './routes/account/signIn';
import { addBatchRoutes } from './routes/executions/batches';
import { addExecutionCreationRoutes } from './routes/executions/creation';
import { addFillingRoutes } from './routes/executions/filling';
import { addExecutionImportRoutes } from './routes/executions/import';
import { addExecutionMediaRoutes } from './routes/executions/media';
import { addPlanningRoutes } from './routes/executions/planning';
import { addExecutionRoutes } from './routes/executions/records';
import { addReviewDecisionRoutes } from './routes/executions/reviewDecisions';
import { addReviewRoutes } from './routes/executions/reviews';
import { addFieldWorkRoutes } from './routes/fieldWork';
import { addFormAutomationRoutes } from './routes/forms/automation';
import { addCategoryRoutes } from './routes/forms/categories';
import { addFormRoutes } from './routes/forms/forms';
import { addFormIllustrationRoutes } from './routes/forms/illustrations';
import { addFormPackageRoutes } from './routes/forms/packages';
import { addFormStructureRoutes } from './routes/forms/structure';
import { addFormVisibilityRoutes } from './routes/forms/visibility';
import { addAuditRoutes } from './routes/governance/audit';
import { addFigureRoutes } from './routes/governance/figures';
import { addSecurityPolicyRoutes } from './routes/governance/policies';
import { addHealthRoutes } from './routes/health';
import { addOfflineAuthorizationRoutes } from './routes/offlineAuthorization';
import { addUserPasswordRoutes } from './routes/people/passwords';
import { addIdentityRoutes } from './routes/people/platform/identities';
import { addIdentityAccessRoutes } from './routes/people/platform/identityAccess';
import { addPlatformPortalRoutes } from './routes/people/platform/portals';
import { addSupportUserRoutes } from './routes/people/platform/supportUsers';
import { addProfileCatalogueRoutes } from './routes/people/profiles';
import { addProfileUserRoutes } from './routes/people/profileUsers';
import { addTeamRoutes } from './routes/people/teams';
import { addUserImportRoutes } from './routes/people/userImport';
import { addUserRoutes } from './routes/people/users';
import { addPortalImageRoutes } from './routes/portalImages';
import { addProcessRoutes } from './routes/processes/processes';
import { addPushRoutes } from './routes/push';
import { addReviewReasonRoutes } from './routes/reviewReasons';
import { addRoutineRoutes } from './routes/routine';
import { addClassificationRoutes } from './routes/targets/classifications';
import { addGeocodingRoutes } from './routes/targets/geocoding';
import { addTargetAttachmentRoutes } from './routes/targets/targetAttachments';
import { addTargetImportRoutes } from './routes/targets/targetImport';
import { addTargetRoutes } from './routes/targets/targets';
import { addVocabularyRoutes } from './routes/vocabulary';
import { createPastEvents } from './sample/pastEvents';
import { SAMPLE_USERS, type SampleUser } from './sample/people/roster';
import { createSampleData } from './sample/sampleData';
import type { Service } from './service';
import { Interference } from './testing/interference';
import { RequestLog } from './testing/requestLog';
import { TokenSigner } from './tokens';

/** All routes of the API. Add new ones to this list. */
const ROUTES: ((api: Api) => void)[] = [
  addHealthRoutes,
  addSignInRoutes,
  addProfileRoutes,
  addSessionRoutes,
  addPreferenceRoutes,
  addVocabularyRoutes,
  addPortalImageRoutes,
  addUserRoutes,
  addUserPasswordRoutes,
  addUserImportRoutes,
  addProfileCatalogueRoutes,
  addProfileUserRoutes,
  addTeamRoutes,
  addPlatformPortalRoutes,
  addSupportUserRoutes,
  addIdentityRoutes,
  addIdentityAccessRoutes,
  addOfflineAuthorizationRoutes,
  addClassificationRoutes,
  addTargetRoutes,
  addTargetAttachmentRoutes,
  addTargetImportRoutes,
  addGeocodingRoutes,
  addFormRoutes,
  addFormStructureRoutes,
  addFormIllustrationRoutes,
  addFormVisibilityRoutes,
  addFormAutomationRoutes,
  addFormPackageRoutes,
  addProcessRoutes,
  addCategoryRoutes,
  addExecutionRoutes,
  addPlanningRoutes,
  addExecutionCreationRoutes,
  addBatchRoutes,
  addExecutionImportRoutes,
  addExecutionMediaRoutes,
  addFillingRoutes,
  addReviewRoutes,
  addReviewDecisionRoutes,
  addReviewReasonRoutes,
  addRoutineRoutes,
  addFieldWorkRoutes,
  addPushRoutes,
  addSecurityPolicyRoutes,
  addFigureRoutes,
  addAuditRoutes,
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
  variesResponses: boolean;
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
    offline: new OfflineGrantSigner(options.publicApiUrl),
    trail: new AuditTrail(() => createPastEvents(data, startedAt)),
  };
  const log = new RequestLog();
  const interference = new Interference();
  const server = await createHttpLayer(
    clock,
    log,
    interference,
    (...response) => recordRequest(service, ...response),
    (request, payload) => {
      const told = options.isSparing ? minimizeResponse(request, payload) : payload;
      return backend.variesResponses ? varyResponse(request, told) : told;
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
    variesResponses: false,
    expireAccessTokens: (userEmail) => {
      const id = userEmail === undefined ? null : getAccountByEmail(data, userEmail).id;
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
