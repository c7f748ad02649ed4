/** Requests for the user's own sessions, and for all sessions of a Portal, which administrators manage. */
import type { AxiosResponse } from 'axios';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { endedSessions, userSession } from '../../../../client/records/account';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { responseForSameSession } from '../../../../client/session/requestSession';
import { list } from '../../../../text/data/schema';

export type SessionStatusFilter = 'ATIVA' | 'REVOGADA' | 'TODAS';

const readSessions = (request: Promise<AxiosResponse>) =>
  responseData(responseForSameSession(request), list(userSession));
const readEndedSessions = (request: Promise<AxiosResponse>) =>
  optionalResponseData(responseForSameSession(request), endedSessions);

export const listMySessions = (status: SessionStatusFilter) =>
  readSessions(ApiClient.get('/auth/sessions', { params: { status } }));

export const endMySession = (id: string) =>
  readEndedSessions(ApiClient.delete(apiPath`/auth/sessions/${id}`));

export const endMyOtherSessions = () => readEndedSessions(ApiClient.post('/auth/sessions/encerrar-outras'));

export const listPortalSessions = (status: SessionStatusFilter, search: string) =>
  readSessions(ApiClient.get('/auth/portal/sessions', { params: { status, busca: search || undefined } }));

export const endPortalSession = (id: string) =>
  readEndedSessions(ApiClient.delete(apiPath`/auth/portal/sessions/${id}`));

export const endUserPortalSessions = (userId: string) =>
  readEndedSessions(ApiClient.post(apiPath`/auth/portal/sessions/usuarios/${userId}/encerrar`));
