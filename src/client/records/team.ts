/** A node of the tree in which the people of a Portal stand. */
export interface TeamRecord {
  id: string;
  nome: string;
  descricao: string | null;
  equipe_pai_id: string | null;
  ativo: boolean;
  usuarios_vinculados_count: number;
}
