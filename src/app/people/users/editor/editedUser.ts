import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { PortalUser, UserSave } from '../../../../client/records/people/user';
import { identificationCode } from '../../shared/person';
import { isActiveInPortal } from '../portalUser';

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

/** The editor's form. */
export const userValues = (user: PortalUser): UserSave => ({
  codigo_identificacao: identificationCode(user),
  nome: user.nome,
  email: user.email,
  telefone: user.telefone ?? '',
  ativo: isActiveInPortal(user),
});

export const readUser = (id: string) => dataOf<PortalUser>(ApiClient.get(apiPath`/usuarios/${id}`));

export async function readEditedUser(id: string): Promise<EditedUser> {
  const [user, profiles] = await Promise.all([
    readUser(id),
    dataOf<HeldProfile[]>(ApiClient.get(apiPath`/usuarios/${id}/perfis`)),
  ]);
  return { user, profiles };
}
