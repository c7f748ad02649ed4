/**
 * Responses that some servers send in another form, for `Backend.variesResponses`. The changes are written by hand,
 * independently of the client's schemas, to find where a schema requires too much.
 */
import type { FastifyRequest } from 'fastify';
import type { Profile, SessionRecord, SessionUser } from '../../../src/client/records/account';
import type { BatchFailure } from '../../../src/form/records/planningRecords';
import { transformResponse } from './transformResponse';

/** Owners of the platform belong to no Portal. */
const omitOwnersPortal = (user: SessionUser) =>
  user.papeis_globais?.includes('PROPRIETARIO') ? { ...user, empresa_id: '' } : user;

/** Without a refresh token, the session ends with its first access token. */
function omitRefreshToken({ user, portal, ...session }: SessionRecord) {
  const told = omitOwnersPortal(user);
  return { ...session, refresh_token: '', user: told, ...(told.empresa_id && { portal }) };
}

const omitTargetIds = ({ falhas = [], ...batch }: { falhas?: BatchFailure[] }) => ({
  ...batch,
  falhas: falhas.map(({ alvo_id: _, ...failure }) => failure),
});

const VARIANTS: Partial<Record<string, (told: never) => unknown>> = {
  'POST /auth/login': (told: SessionRecord) => ('user' in told ? omitRefreshToken(told) : told),
  'POST /auth/selecionar-portal': omitRefreshToken,
  'GET /auth/me': (told: Profile) => omitOwnersPortal(told),
  'POST /execucoes/lotes/preview': omitTargetIds,
  'POST /execucoes/lotes': omitTargetIds,
};

export const varyResponse = (request: FastifyRequest, payload: unknown) =>
  transformResponse(request, payload, (route) => VARIANTS[route]);
