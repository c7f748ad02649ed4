/*
 * Turns the state of members and candidates into the Portuguese texts that the team dialogs show.
 * The refusal functions share one convention: a string is the reason and disables the action, null
 * allows it. The nouns for targets vary by Portal, so sentences about them are inflected at run
 * time.
 */
import type { TeamCandidate, TeamMember } from '../../../../client/records/people/team';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

/**
 * Every profile other than these two, even an unknown one, is shown as "Usuário".
 */
export const memberRoleLabel = ({ perfil }: { perfil: string }) =>
  ['ADMINISTRADOR', 'PROPRIETARIO'].includes(perfil) ? 'Administrador' : 'Usuário';

export const OWN_MEMBERSHIP_REFUSAL =
  'Você não pode mover ou desvincular a si próprio da Estrutura Operacional.';

/** Returns why a user can't be removed from the team, or null. Users responsible for targets must keep a leader. */
export function memberRemovalRefusalText(
  member: TeamMember,
  { Targets, targets, target }: PortalWords,
): string | null {
  // The flag alone decides. The count below merely shapes the wording.
  if (!member.desvinculacao_bloqueada_por_alvos) return null;
  const count = member.alvos_ativos_responsavel_count;
  const isOne = count === 1;
  const noun = isOne ? target : targets;
  // With 3 and the noun "lojas" this gives "3 lojas ativas", with 1 "1 loja ativa". A blocked
  // member with a count of 0 gets the bare word, as "0 lojas" would contradict the refusal.
  const held = count > 0 ? `${count} ${noun} ${inflect(isOne ? 'ativa' : 'ativas', noun)}` : Targets;
  return `Desvinculação indisponível: este usuário é responsável por ${held}. Reassocie ${phrase(isOne ? 'essa' : 'essas', noun)} antes de removê-lo da Estrutura Operacional.`;
}

type Situation = Pick<TeamCandidate, 'usuario_ativo' | 'portal_ativo' | 'ativo' | 'situacao_label'>;

export function memberStatusChipProps({ usuario_ativo, portal_ativo, ativo, situacao_label }: Situation) {
  // A block on the platform outranks the Portal's status, and "Ativo" requires all three flags.
  const look = !usuario_ativo
    ? ({ label: 'Bloqueado globalmente', color: 'error' } as const)
    : portal_ativo && ativo
      ? ({ label: 'Ativo', color: 'success' } as const)
      : { label: 'Inativo' };
  // A label from the server replaces the text but keeps the colour derived from the flags. An
  // empty one falls back to the derived label.
  return { ...look, label: situacao_label || look.label };
}

/** Why a user can't be added to the team; null if they can. */
export function memberLinkRefusalText(candidate: TeamCandidate): string | null {
  // The order matters when several reasons apply: a blocked user who is also in a team is reported
  // as blocked, since moving them wouldn't lift the block.
  if (!candidate.usuario_ativo) return 'Usuário bloqueado na plataforma.';
  if (!candidate.portal_ativo) return 'Usuário inativo neste Portal.';
  if (candidate.vinculos_operacionais_total > 0) {
    return 'Este usuário já está em um nó. Para trazê-lo, use “Mover” no nó em que ele está.';
  }
  // Catches refusals by the server that none of the checks above explains.
  return candidate.disponivel_para_vinculo ? null : 'Este usuário não pode ser vinculado.';
}

/** For example "Associado a Loja 2 sob responsabilidade de Sônia Marques". */
export function currentTeamText(candidate: TeamCandidate): string {
  const {
    vinculos_operacionais_total,
    estrutura_atual_nome: place,
    superior_atual_label: leader,
  } = candidate;
  // The empty string lets callers drop the text with a simple truthiness check.
  if (vinculos_operacionais_total === 0) return '';
  return `Associado a ${place}${leader ? ` sob responsabilidade de ${leader}` : ''}`;
}
