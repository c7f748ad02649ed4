import { flag, type Infer, id, number, record, text } from '../../../text/data/schema';
import { identificationCode } from './user';

/** Team in the hierarchy of a Portal. */
export const team = record({
  id,
  nome: text(),
  descricao: text(null),
  /** Null for a team at the top. */
  equipe_pai_id: text(null),
  ativo: flag(true),
  usuarios_vinculados_count: number(),
});
export type TeamRecord = Infer<typeof team>;

export interface TeamSave {
  nome: string;
  descricao: string | null;
  equipe_pai_id: string | null;
  ativo: boolean;
  /** First user of a new team. Required for one at the top. */
  usuario_inicial_id?: string;
}

const teamPerson = {
  id,
  ...identificationCode,
  nome: text(),
  email: text(),
  /** Name of the user's role, as in the session. */
  perfil: text(),
};

export const teamMember = record({
  ...teamPerson,
  ativo: flag(true),
  /** Whether the user can't leave the team, because others have to take over their targets first. */
  desvinculacao_bloqueada_por_alvos: flag(),
  alvos_ativos_responsavel_count: number(),
});
export type TeamMember = Infer<typeof teamMember>;

export const teamCandidate = record({
  ...teamPerson,
  /** False if the user is blocked on the whole platform. */
  usuario_ativo: flag(true),
  /** Whether the user is active in this Portal. */
  portal_ativo: flag(true),
  /** Equals `portal_ativo`. */
  ativo: flag(true),
  vinculos_operacionais_total: number(),
  /** Whether the user is active, not blocked, and in no team yet. */
  disponivel_para_vinculo: flag(),
  situacao_label: text(),
  estrutura_atual_nome: text('estrutura operacional'),
  /** Who leads the user's present team. */
  superior_atual_label: text(),
});
export type TeamCandidate = Infer<typeof teamCandidate>;
