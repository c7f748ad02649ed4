/** The HTTP server without its routes: request log, simulated faults for tests, and the format of error responses. */
import { Readable } from 'node:stream';
import multipart from '@fastify/multipart';
import fastify, {
  type FastifyError,
  type FastifyInstance,
  type FastifyReply,
  type FastifyRequest,
} from 'fastify';
import type { Clock } from '../clock';
import type { Interference } from '../testing/interference';
import type { RequestLog } from '../testing/requestLog';
import { Failure, notFound, unreadableRequest } from './failures';

const JSON_LIMIT = 4 * 1024 * 1024;
const UPLOAD_LIMIT = 40 * 1024 * 1024;

export async function createHttpLayer(
  clock: Clock,
  log: RequestLog,
  interference: Interference,
  /** Called with each response before a simulated fault or `transformPayload` changes it. */
  onResponse: (request: FastifyRequest, status: number, payload: unknown) => void,
  transformPayload: (request: FastifyRequest, payload: unknown) => unknown,
): Promise<FastifyInstance> {
  const server = fastify({
    bodyLimit: JSON_LIMIT,
    routerOptions: { maxParamLength: 1000, querystringParser: parseQuery },
    frameworkErrors: sendFailure,
  });
  await server.register(multipart, {
    attachFieldsToBody: true,
    limits: { fileSize: UPLOAD_LIMIT },
  });
  // phones upload files in binary chunks
  server.addContentTypeParser('application/octet-stream', { parseAs: 'buffer' }, (_, body, done) =>
    done(null, body),
  );
  server.decorateRequest('logged', null);
  server.decorateRequest('fault', undefined);
  server.decorateRequest('caller', null);

  server.addHook('onRequest', async (request) => {
    const [path = ''] = request.url.split('?');
    request.logged = { at: clock.now(), method: request.method, path, user: null, status: null };
    log.entries.push(request.logged);
    request.fault = interference.next(request.logged);
    if (request.fault?.kind === 'refuse') {
      throw new Failure(request.fault.status, request.fault.code, 'Não foi possível concluir a operação.');
    }
  });

  server.addHook('onSend', async (request, reply, payload) => {
    if (request.logged) request.logged.status = reply.statusCode;
    onResponse(request, reply.statusCode, payload);
    // simulates servers that send this header, by which browsers cache responses for as long as they like
    reply.header('last-modified', new Date(0).toUTCString());
    if (request.fault?.kind === 'hold') {
      request.fault.arrived.open();
      await request.fault.released.opened;
    }
    return request.fault?.kind === 'lose' ? brokenResponse(reply) : transformPayload(request, payload);
  });

  server.setErrorHandler(sendFailure);
  server.setNotFoundHandler(() => {
    throw notFound();
  });
  return server;
}

/** Ignores empty parameters. If one is repeated, the last value counts. */
const parseQuery = (query: string): Record<string, string> =>
  Object.fromEntries([...new URLSearchParams(query)].filter(([, value]) => value !== ''));

/**
 * Breaks the connection within the response body. Without any response, browsers silently retry requests on a reused
 * connection, and the client would never notice the loss.
 */
function brokenResponse(reply: FastifyReply): Readable {
  reply.code(200).removeHeader('content-length');
  return Readable.from(
    (async function* () {
      yield '{';
      throw new Error('The connection is broken.');
    })(),
  );
}

function sendFailure(error: FastifyError | Failure, _request: FastifyRequest, reply: FastifyReply): void {
  const { status, code, message, details } = error instanceof Failure ? error : toFailure(error);
  reply.code(status).send({ error: { code, message, details }, code, message });
}

/** Converts errors of the framework: 4xx for unreadable or oversized bodies, 500 for bugs in this backend. */
function toFailure(error: FastifyError): Failure {
  const status = error.statusCode ?? 500;
  if (status === 413) return new Failure(413, 'PAYLOAD_TOO_LARGE', 'O conteúdo enviado é grande demais.');
  if (status < 500) return unreadableRequest();
  console.error(error);
  return new Failure(500, 'INTERNAL_ERROR', 'Ocorreu um erro inesperado. Tente novamente.');
}
