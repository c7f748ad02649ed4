/**
 * Responses that some servers send in another form, for `Backend.respondsInOtherWays`. The changes are written by hand,
 * independently of the client's schemas, to find where a schema requires too much.
 */
import type { FastifyRequest } from 'fastify';
import type { Profile, SessionRecord, SessionUser } from '../../../src/client/records/account';
import type { BatchFailure } from '../../../src/form/records/planningRecords';
import { retold } from './retold';

/** Owners of the platform belong to no Portal. */
const inNoPortal = (user: SessionUser) =>
  user.papeis_globais?.includes('PROPRIETARIO') ? { ...user, empresa_id: '' } : user;

/** Without a refresh token, the session ends with its first access token. */
function unrenewable({ user, portal, ...session }: SessionRecord) {
  const told = inNoPortal(user);
  return { ...session, refresh_token: '', user: told, ...(told.empresa_id && { portal }) };
}

const withoutIds = ({ falhas = [], ...batch }: { falhas?: BatchFailure[] }) => ({
  ...batch,
  falhas: falhas.map(({ alvo_id: _, ...failure }) => failure),
});

const OTHER_WAYS: Partial<Record<string, (told: never) => unknown>> = {
  'POST /auth/login': (told: SessionRecord) => ('user' in told ? unrenewable(told) : told),
  'POST /auth/selecionar-portal': unrenewable,
  'GET /auth/me': (told: Profile) => inNoPortal(told),
  'POST /execucoes/lotes/preview': withoutIds,
  'POST /execucoes/lotes': withoutIds,
};

export const tellInOtherWays = (request: FastifyRequest, payload: unknown) =>
  retold(request, payload, (route) => OTHER_WAYS[route]);
