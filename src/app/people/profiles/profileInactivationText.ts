/*
 * Builds the confirmation question for deactivating a profile from its number of active users,
 * which has to be filled in already, as there is no fallback to `usuarios` here.
 */
import type { AccessProfile } from '../../../client/records/people/accessProfile';
import { formatNumberPtBr } from '../../../text/numbers';

/** Warns how many users lose permissions if the profile is deactivated. */
export function profileInactivationText({ usuarios_ativos_count: count }: AccessProfile): string {
  // At 0 the text asks plainly, without mentioning affected users.
  return count > 0
    ? `Este perfil está vinculado a ${formatNumberPtBr(count)} usuário(s) ativo(s). Ao inativá-lo, esses usuários deixarão de receber as permissões concedidas por ele. Os vínculos serão preservados e voltarão a valer se o perfil for ativado novamente. Se você tiver este perfil, também deixará de receber essas permissões.`
    : 'Inativar perfil? O perfil deixará de conceder permissões e não poderá ser atribuído a novos usuários. Ele poderá ser ativado novamente.';
}
