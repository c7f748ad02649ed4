import type { PortalUser } from '../../../client/records/people/user';
import { formatCellValue } from '../../../text/cells';

export const isActiveInPortal = ({ portal_ativo, ativo }: PortalUser) => portal_ativo ?? ativo;

/** On the whole platform: no Portal can lift that. */
export const isBlocked = ({ global_ativo }: Pick<PortalUser, 'global_ativo'>) => global_ativo === false;

export const BLOCKED_HERE_TEXT =
  'Usuário bloqueado. Não é possível ativá-lo neste portal. Apenas usuários autorizados podem desbloquear.';

/** Why somebody is blocked, since when and by whom, as far as that is known. */
export function blockDetails(user: PortalUser): [label: string, text: string][] {
  const { bloqueio_motivo, bloqueio_em, bloqueado_por_nome, bloqueado_por_email } = user;
  const details: [string, string][] = [
    ['Motivo do bloqueio', bloqueio_motivo ?? ''],
    ['Bloqueado em', bloqueio_em ? formatCellValue(bloqueio_em, 'datetime') : ''],
    ['Bloqueado por', [bloqueado_por_nome, bloqueado_por_email].filter(Boolean).join(' - ')],
  ];
  return details.filter(([, text]) => text);
}
