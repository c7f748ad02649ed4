/*
 * Loads a user together with their profiles and maps the user to the values that the form edits.
 */
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import {
  type AssignedProfile,
  assignedProfile,
  type PortalUser,
  portalUser,
  type UserSave,
} from '../../../../client/records/people/user';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';

/** Data that the user editor needs before it opens. */
export interface EditedUser {
  user: PortalUser;
  profiles: AssignedProfile[];
  /** Page to return to when the editor closes. */
  returnTo?: string;
}

/**
 * The names differ on two fields: the code comes from codigo_identificacao_local and the active
 * flag from portal_ativo.
 */
export const userFormValues = (user: PortalUser): UserSave => ({
  codigo_identificacao: user.codigo_identificacao_local,
  nome: user.nome,
  email: user.email,
  telefone: user.telefone,
  ativo: user.portal_ativo,
});

export const loadUser = (id: string) => responseData(ApiClient.get(apiPath`/usuarios/${id}`), portalUser);

export async function loadUserForEditing(id: string): Promise<EditedUser> {
  // Both requests run in parallel, and if either fails the whole load rejects, so the editor never
  // opens with a user but no profiles.
  const [user, profiles] = await Promise.all([
    loadUser(id),
    responseData(ApiClient.get(apiPath`/usuarios/${id}/perfis`), list(assignedProfile)),
  ]);
  // returnTo is left out here, as only the caller that read the URL knows it.
  return { user, profiles };
}
