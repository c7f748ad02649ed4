/** Requests for the user's own sessions, and for all sessions of a Portal, which administrators manage. */
import type { AxiosResponse } from 'axios';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { endedSessions, userSession } from '../../../../client/records/account';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { list } from '../../../../text/data/schema';

/**
 * Sent to the server unchanged as the `status` parameter.
 */
export type SessionStatusFilter = 'ATIVA' | 'REVOGADA' | 'TODAS';

/**
 * Takes a request that has already started, checks the session before reading the response, and
 * expects a list of sessions in it.
 */
const readSessionList = (request: Promise<AxiosResponse>) =>
  responseData(rejectIfSessionReplaced(request), list(userSession));
/**
 * Unlike the lists, these responses may come without data, so callers mustn't rely on a result.
 */
const readEndedSessionsResponse = (request: Promise<AxiosResponse>) =>
  optionalResponseData(rejectIfSessionReplaced(request), endedSessions);

export const listMySessions = (status: SessionStatusFilter) =>
  readSessionList(ApiClient.get('/auth/sessions', { params: { status } }));

export const endMySession = (id: string) =>
  readEndedSessionsResponse(ApiClient.delete(apiPath`/auth/sessions/${id}`));

/**
 * Sends no id, so nothing in the path or body names the session to keep.
 */
export const endMyOtherSessions = () =>
  readEndedSessionsResponse(ApiClient.post('/auth/sessions/encerrar-outras'));

/**
 * An empty search becomes undefined, which Axios leaves out of the address, instead of sending an
 * empty `busca`.
 */
export const listPortalSessions = (status: SessionStatusFilter, search: string) =>
  readSessionList(ApiClient.get('/auth/portal/sessions', { params: { status, busca: search || undefined } }));

export const endPortalSession = (id: string) =>
  readEndedSessionsResponse(ApiClient.delete(apiPath`/auth/portal/sessions/${id}`));

/**
 * Expects the id of a user, not of a session as in `endPortalSession`.
 */
export const endUserPortalSessions = (userId: string) =>
  readEndedSessionsResponse(ApiClient.post(apiPath`/auth/portal/sessions/usuarios/${userId}/encerrar`));
