/**
 * Adds routes to the server. Guarded ones check, in this order: access token, Portal, offline grant, permission. Their
 * handlers then check that the record exists, the values sent and the record's state.
 */
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type AccessRule, type Caller, mayEnterPortal, permissionsIn } from '../access';
import type { GrantPayload } from '../offlineGrants';
import type { Service } from '../service';
import { findSessionByAccessToken } from '../sessions';
import type { Fault } from '../testing/interference';
import type { LoggedRequest } from '../testing/requestLog';
import { Failure, forbidden } from './failures';

/**
 * The HTTP layer decorates requests with these members. `logged` and `fault` are set by its own
 * `onRequest` hook, `caller` only by guarded routes.
 */
declare module 'fastify' {
  interface FastifyRequest {
    logged: LoggedRequest | null;
    fault: Fault | undefined;
    caller: Caller | null;
  }
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
/**
 * Exactly one space separates method and path, as `addRoute` splits the text there.
 */
type Endpoint = `${Method} /${string}`;

/** The names of a path's parameters: `id` for `/users/:id`. */
type PathParameters<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | PathParameters<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never;

/**
 * These types are derived from the path and check nothing at runtime. Query parameters may be
 * undefined because the server drops empty ones.
 */
type ApiRequest<Path extends string> = FastifyRequest<{
  Params: Record<PathParameters<Path>, string>;
  Querystring: Partial<Record<string, string>>;
}>;

/** Returns the response body, or undefined for 204 No Content. */
type Handler<Path extends string> = (request: ApiRequest<Path>, reply: FastifyReply) => unknown;
type CallerHandler<Path extends string> = (
  caller: Caller,
  request: ApiRequest<Path>,
  reply: FastifyReply,
) => unknown;

export class Api {
  constructor(
    private readonly server: FastifyInstance,
    readonly service: Service,
  ) {}

  /**
   * Adds a route without access checks. `request.caller` stays null here, even if the client sends
   * a token.
   */
  open<E extends Endpoint>(endpoint: E, handler: Handler<E>): void {
    this.addRoute(endpoint, undefined, handler);
  }

  guarded<E extends Endpoint>(endpoint: E, mayCall: AccessRule, handler: CallerHandler<E>): void {
    this.addRoute(endpoint, mayCall, (request: ApiRequest<E>, reply) => {
      // The `onRequest` hook has already set the caller or refused the request. This check also
      // narrows the type, so that handlers get a caller that can't be null.
      if (!request.caller) throw invalidAccessToken();
      return handler(request.caller, request, reply);
    });
  }

  private addRoute<E extends Endpoint>(endpoint: E, mayCall: AccessRule | undefined, handler: Handler<E>) {
    const [method = '', url = ''] = endpoint.split(' ');
    this.server.route({
      method,
      url,
      // Runs before Fastify parses the body, so a caller without access gets 401 or 403 even for
      // an unreadable body. The server's own hook runs earlier, so `request.logged` is already
      // set.
      onRequest: async (request) => {
        if (!mayCall) return;
        request.caller = identifyCaller(this.service, request);
        checkOfflineHeaders(this.service, request.caller, request.headers);
        if (!mayCall(request.caller)) throw forbidden();
      },
      handler: async (request, reply) => {
        // The async wrapper turns a synchronous throw of the handler into a rejection, which the
        // `catch` below relies on.
        const handle = async () => handler(request as ApiRequest<E>, reply);
        // Simulates a request that arrives twice: the handler runs two times and the client gets
        // the second outcome. A failure of the first run is ignored, and the status is reset to
        // 200 because that run may have set another one.
        if (request.fault?.kind === 'repeat') {
          await handle().catch(() => {});
          reply.code(200);
        }
        const body = await handle();
        // `reply.sent` covers handlers that have already answered through the reply and return
        // nothing.
        return body === undefined && !reply.sent ? reply.code(204).send() : body;
      },
    });
  }
}

const invalidAccessToken = () =>
  new Failure(401, 'ACCESS_TOKEN_INVALID', 'Sua sessão expirou. Faça login novamente.');

/**
 * Resolves token, session, account and Portal in this order, each from the one before. The first
 * that fails decides the error.
 */
function identifyCaller(service: Service, request: FastifyRequest): Caller {
  const token = request.headers.authorization?.replace(/^Bearer /, '') ?? '';
  const session = findSessionByAccessToken(service, token);
  if (!session) throw invalidAccessToken();
  const account = service.data.accounts.get(session.usuario_id);
  if (!account) throw new Failure(404, 'USER_NOT_FOUND', 'Usuário não encontrado.');
  // Set before the Portal checks, so the log also names the user of a request that they refuse.
  // After 401 or 404 the user stays null.
  if (request.logged) request.logged.user = account.email;
  const portal = service.data.portals.get(session.empresa_id);
  // Covers both a Portal that no longer exists and one that is inactive.
  if (!portal?.ativo) {
    throw new Failure(403, 'INVALID_PORTAL_CONTEXT', 'Este Portal não está mais disponível.');
  }
  if (!mayEnterPortal(account, portal)) {
    throw new Failure(403, 'PORTAL_ACCESS_DENIED', 'Você não tem mais acesso a este Portal.');
  }
  // Requests refused above don't count as activity, but those that later fail the offline or
  // permission check do.
  session.ultima_atividade_em = service.clock.now();
  return { session, account, portal, permissions: permissionsIn(account, portal) };
}

/**
 * Checks that a phone's offline grant and server id belong to the session. Runs before the permission check, as phones
 * renew the grant after 412, but treat 403 as a permanent failure of a finished execution.
 */
function checkOfflineHeaders(service: Service, caller: Caller, headers: FastifyRequest['headers']): void {
  const grant = headers['x-tovalin-offline-grant'];
  const serverId = headers['x-tovalin-mobile-server'];
  // Both headers are optional: a request without them passes. If either is sent and doesn't match,
  // the answer is the same 412.
  const isGrantFine =
    grant === undefined ||
    isGrantOfCaller(service, caller, service.offline.read(String(grant), service.clock.now()));
  if (!isGrantFine || (serverId !== undefined && serverId !== service.serverId)) {
    throw new Failure(412, 'OFFLINE_GRANT_INVALID', 'A autorização offline não corresponde a esta sessão.');
  }
}

/**
 * A null grant fails the first comparison, as undefined never equals an account's id.
 */
function isGrantOfCaller(
  { data }: Service,
  { account, portal }: Caller,
  grant: GrantPayload | null,
): boolean {
  return (
    grant?.sub === account.id &&
    grant.empresa_id === portal.id &&
    data.devices.get(grant.device_id)?.revogado === false
  );
}
