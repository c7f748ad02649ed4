import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { PortalUser } from '../../../../client/records/people/user';

export interface HeldProfile {
  id: string;
  nome: string;
}

/** What the editor needs to know before it opens. */
export interface EditedUser {
  user: PortalUser;
  profiles: HeldProfile[];
  /** The screen that sent for the editor. */
  returnTo?: string;
}

export const readUser = (id: string) => dataOf<PortalUser>(ApiClient.get(apiPath`/usuarios/${id}`));

export async function readEditedUser(id: string): Promise<EditedUser> {
  const [user, profiles] = await Promise.all([
    readUser(id),
    dataOf<HeldProfile[]>(ApiClient.get(apiPath`/usuarios/${id}/perfis`)),
  ]);
  return { user, profiles };
}
