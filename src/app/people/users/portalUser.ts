import type { PortalUser } from '../../../client/records/people/user';
import { formatCellValue } from '../../../text/cells';

/** Whether the user is blocked on the whole platform. Administrators of a Portal can't undo this. */
export const isBlockedOnPlatform = ({ global_ativo }: Pick<PortalUser, 'global_ativo'>) => !global_ativo;

export const BLOCKED_HERE_TEXT =
  'Usuário bloqueado. Não é possível ativá-lo neste portal. Apenas usuários autorizados podem desbloquear.';

type Detail = [label: string, text: string];

const withoutEmptyDetails = (...details: Detail[]) => details.filter(([, text]) => text);

/** Reason and time of the block, if known. */
export function getUserBlockDetails({ bloqueio_motivo, bloqueio_em }: PortalUser): Detail[] {
  return withoutEmptyDetails(
    ['Motivo do bloqueio', bloqueio_motivo],
    ['Bloqueado em', bloqueio_em ? formatCellValue(bloqueio_em, 'datetime') : ''],
  );
}

/** Reason, time and author of the block, if known. */
export function getUserBlockDetailsWithAuthor(user: PortalUser): Detail[] {
  const { bloqueado_por_nome, bloqueado_por_email } = user;
  const author = [bloqueado_por_nome, bloqueado_por_email].filter(Boolean).join(' - ');
  return [...getUserBlockDetails(user), ...withoutEmptyDetails(['Bloqueado por', author])];
}
