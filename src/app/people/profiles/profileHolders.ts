/** How many people a change of a profile reaches, and what they are told of beforehand. */
import type { AccessProfile } from '../../../client/records/people/accessProfile';

type Counted = Pick<AccessProfile, 'usuarios_ativos_count' | 'usuarios'>;

/**
 * Falls back to `usuarios` only if the active count is null or undefined. An active count of 0 is
 * kept, so 0 active of 5 users gives 0.
 */
export const holderCount = ({ usuarios_ativos_count, usuarios }: Counted) =>
  usuarios_ativos_count ?? usuarios ?? 0;

export function inactivationText(profile: Counted): string {
  const count = holderCount(profile);
  // With nobody affected, a plain question is asked instead of the warning about lost permissions.
  return count > 0
    ? `Este perfil está vinculado a ${count} usuário(s) ativo(s). Ao inativá-lo, esses usuários deixarão de receber as permissões concedidas por ele. Os vínculos serão preservados e voltarão a valer se o perfil for ativado novamente. Se você tiver este perfil, também deixará de receber essas permissões.`
    : 'Inativar perfil? O perfil deixará de conceder permissões e não poderá ser atribuído a novos usuários. Ele poderá ser ativado novamente.';
}
