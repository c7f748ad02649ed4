import { flag, type Infer, id, number, record, text } from '../../../text/data/schema';
import { identificationCode } from './user';

/** A node of the tree in which the people of a Portal stand. */
export const team = record({
  id,
  nome: text(),
  descricao: text(null),
  /** Null at the top. */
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
  /** Who is linked to a new node at once; a root needs somebody. */
  usuario_inicial_id?: string;
}

const teamPerson = {
  id,
  ...identificationCode,
  nome: text(),
  email: text(),
  /** As in a session. */
  perfil: text(),
};

export const teamMember = record({
  ...teamPerson,
  ativo: flag(true),
  /** Somebody else has to take over these targets first. */
  desvinculacao_bloqueada_por_alvos: flag(),
  alvos_ativos_responsavel_count: number(),
});
export type TeamMember = Infer<typeof teamMember>;

export const teamCandidate = record({
  ...teamPerson,
  /** False for somebody who is blocked on the whole platform. */
  usuario_ativo: flag(true),
  /** In this Portal. */
  portal_ativo: flag(true),
  /** The same as `portal_ativo`. */
  ativo: flag(true),
  vinculos_operacionais_total: number(),
  /** Active, not blocked, and in no team yet. */
  disponivel_para_vinculo: flag(),
  situacao_label: text(),
  estrutura_atual_nome: text('estrutura operacional'),
  /** Who leads there. */
  superior_atual_label: text(),
});
export type TeamCandidate = Infer<typeof teamCandidate>;
