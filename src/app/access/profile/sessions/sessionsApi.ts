/** The open sessions of oneself, and those of a whole Portal for whoever looks after them. */
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { UserSessionItem } from '../../../../client/records/account';
import { answerForAsker } from '../answerForAsker';

export type SessionStatusFilter = 'ATIVA' | 'REVOGADA' | 'TODAS';

export interface EndedSessions {
  /** The session of this browser was among them. */
  sessao_atual: boolean;
}

type Answer<Data> = Promise<{ data: { data: Data } }>;

async function dataOf<Data>(answer: Answer<Data>): Promise<Data> {
  return (await answerForAsker(answer)).data.data;
}

export const listMySessions = (status: SessionStatusFilter) =>
  dataOf<UserSessionItem[]>(ApiClient.get('/auth/sessions', { params: { status } }));

export const endMySession = (id: string) =>
  dataOf<EndedSessions>(ApiClient.delete(apiPath`/auth/sessions/${id}`));

export const endMyOtherSessions = () =>
  dataOf<EndedSessions>(ApiClient.post('/auth/sessions/encerrar-outras'));

export const listPortalSessions = (status: SessionStatusFilter, search: string) =>
  dataOf<UserSessionItem[]>(
    ApiClient.get('/auth/portal/sessions', { params: { status, busca: search || undefined } }),
  );

export const endPortalSession = (id: string) =>
  dataOf<EndedSessions>(ApiClient.delete(apiPath`/auth/portal/sessions/${id}`));

export const endUserPortalSessions = (userId: string) =>
  dataOf<EndedSessions>(ApiClient.post(apiPath`/auth/portal/sessions/usuarios/${userId}/encerrar`));
