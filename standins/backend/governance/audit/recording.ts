/** Records finished requests in the audit trail. Of their bodies, it keeps only the names of the fields. */
import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { isRecord } from '../../../../src/text/data/records';
import { findAccountByEmail } from '../../data/backendData';
import type { Service } from '../../service';
import { auditEventName, isSignInRoute } from './eventNames';

export function recordRequest(
  service: Service,
  request: FastifyRequest,
  status: number,
  payload: unknown,
): void {
  const { data, clock, trail } = service;
  const { caller, method } = request;
  const route = request.routeOptions.url ?? '';
  const name = auditEventName(method, route);
  // skips requests with an expired token: the client repeats them with a new one
  if (!name || (!caller && !isSignInRoute(route))) return;

  const responseMember = createMemberReader(
    typeof payload === 'string' && payload.startsWith('{') ? JSON.parse(payload) : null,
  );
  const bodyMember = createMemberReader(request.body);
  const userMember = createMemberReader(responseMember('user'));
  const typedEmail = String(bodyMember('email') ?? '')
    .trim()
    .toLowerCase();
  const account =
    caller?.account ?? data.accounts.get(String(userMember('id'))) ?? findAccountByEmail(data, typedEmail);
  const portalId = userMember('empresa_id') ?? caller?.portal.id ?? account?.vinculos[0]?.empresa_id;
  const portal = data.portals.get(String(portalId));
  const isDone = status < 400;

  trail.addEvent({
    id: randomUUID(),
    created_at: clock.timestamp(),
    ...name,
    entidade_id: textOrNull(
      createMemberReader(request.params)('id') ?? createMemberReader(responseMember('data'))('id'),
    ),
    usuario_id: account?.id ?? null,
    usuario_nome: account?.nome ?? null,
    // recorded only if it looks like an e-mail, as users sometimes type a password into this field
    usuario_email: account?.email ?? (typedEmail.includes('@') ? typedEmail : null),
    empresa_id: portal?.id ?? null,
    empresa_nome: portal?.nome ?? null,
    papel_global: account?.papeis_globais[0] ?? null,
    // the address is gone if the client has closed the connection
    ip: textOrNull(request.ip)?.replace('::ffff:', '') ?? null,
    metodo_http: method,
    rota: route,
    status_http: status,
    mensagem: isDone ? null : textOrNull(responseMember('message')),
    sucesso: isDone,
    metadados: { campos: Buffer.isBuffer(request.body) ? [] : Object.keys(request.body ?? {}) },
  });
}

const createMemberReader = (value: unknown) => (name: string) => (isRecord(value) ? value[name] : undefined);

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);
