/** The open sessions of oneself, and those of a whole Portal for whoever looks after them. */
import type { AxiosResponse } from 'axios';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { UserSessionItem } from '../../../../client/records/account';
import { answerForAsker } from '../../../../client/session/asker';

export type SessionStatusFilter = 'ATIVA' | 'REVOGADA' | 'TODAS';

export interface EndedSessions {
  /** The session of this browser was among them. */
  sessao_atual: boolean;
}

const dataForAsker = <Data>(request: Promise<AxiosResponse<{ data: Data }>>) =>
  dataOf(answerForAsker(request));

export const listMySessions = (status: SessionStatusFilter) =>
  dataForAsker<UserSessionItem[]>(ApiClient.get('/auth/sessions', { params: { status } }));

export const endMySession = (id: string) =>
  dataForAsker<EndedSessions>(ApiClient.delete(apiPath`/auth/sessions/${id}`));

export const endMyOtherSessions = () =>
  dataForAsker<EndedSessions>(ApiClient.post('/auth/sessions/encerrar-outras'));

export const listPortalSessions = (status: SessionStatusFilter, search: string) =>
  dataForAsker<UserSessionItem[]>(
    ApiClient.get('/auth/portal/sessions', { params: { status, busca: search || undefined } }),
  );

export const endPortalSession = (id: string) =>
  dataForAsker<EndedSessions>(ApiClient.delete(apiPath`/auth/portal/sessions/${id}`));

export const endUserPortalSessions = (userId: string) =>
  dataForAsker<EndedSessions>(ApiClient.post(apiPath`/auth/portal/sessions/usuarios/${userId}/encerrar`));
