/**
 * A small backend with sample data, all in memory: the service as far as the program can tell. It checks
 * what a real one would check, and starts afresh with the same data each time.
 *
 * `data/` says what it knows, `sample/` fills that in at the start, `routes/` serves one area of the API in
 * each file, and `access.ts` decides who may call. What the responses take stands in a folder for each area, such as
 * `targets/`; `field/` is for phones that work without a connection. `testing/` holds what tests do from outside.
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

/** Each area of the API once: a new one is added here. */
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
  /** The server's name in the phones' catalogue. */
  serverId: string;
  /** The address under which phones know it; offline grants are issued in its name. */
  publicApiUrl: string;
  /** Large data is for measuring. */
  size?: 'normal' | 'large';
  /** Half of the records come with no more than the program can't do without. Tests of the backend itself read them whole. */
  isSparing?: boolean;
  now?: () => number;
}

export interface Backend {
  /** Takes a request whose address no longer begins with /api. */
  handle(request: IncomingMessage, response: ServerResponse): void;
  authority: OfflineAuthority;
  /** The records themselves: a test changes them as another person would. */
  data: BackendData;
  log: RequestLog;
  interference: Interference;
  /** See `sparing/otherWays.ts`. */
  respondsInOtherWays: boolean;
  /** The next call of this person, or of everybody, finds its access token expired. */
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
