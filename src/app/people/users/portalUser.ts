import type { PortalUser } from '../../../client/records/people/user';
import { formatCellValue } from '../../../text/cells';

/** On the whole platform: no Portal can lift that. */
export const isBlocked = ({ global_ativo }: Pick<PortalUser, 'global_ativo'>) => !global_ativo;

export const BLOCKED_HERE_TEXT =
  'Usuário bloqueado. Não é possível ativá-lo neste portal. Apenas usuários autorizados podem desbloquear.';

type Detail = [label: string, text: string];

const known = (...details: Detail[]) => details.filter(([, text]) => text);

/** Why somebody is blocked and since when, as far as that is known. */
export function blockDetails({ bloqueio_motivo, bloqueio_em }: PortalUser): Detail[] {
  return known(
    ['Motivo do bloqueio', bloqueio_motivo],
    ['Bloqueado em', bloqueio_em ? formatCellValue(bloqueio_em, 'datetime') : ''],
  );
}

/** The same, and by whom. */
export function allBlockDetails(user: PortalUser): Detail[] {
  const { bloqueado_por_nome, bloqueado_por_email } = user;
  const author = [bloqueado_por_nome, bloqueado_por_email].filter(Boolean).join(' - ');
  return [...blockDetails(user), ...known(['Bloqueado por', author])];
}
