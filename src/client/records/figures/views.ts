/** Rows of the Portal's figures, one for each team, target and so on. Where there is nothing to count, a figure is null. */

export interface ExecutiveSummary {
  execucoes_total: number | null;
  execucoes_finalizadas: number | null;
  execucoes_pendentes: number | null;
  /** From 0 to 1, as every `taxa_conclusao`. */
  taxa_conclusao: number | null;
  nota_media: number | null;
  evidencias_registradas: number | null;
}

export interface TeamFigures {
  equipe_id: string;
  equipe_nome: string;
  /** The team with those above it: "A > B". */
  caminho_hierarquico: string | null;
  execucoes_total: number | null;
  taxa_conclusao: number | null;
  nota_media: number | null;
}

export interface TargetFigures {
  alvo_id: string;
  alvo_nome: string;
  alvo_codigo: string | null;
  alvo_cidade: string | null;
  alvo_estado: string | null;
  execucoes_total: number | null;
  evidencias_registradas: number | null;
  nota_media: number | null;
}

export interface FormFigures {
  formulario_id: string;
  formulario_nome: string;
  execucoes_total: number | null;
  alvos_executados: number | null;
  nota_media: number | null;
}

export interface UserFigures {
  usuario_id: string;
  usuario_nome: string;
  usuario_email: string | null;
  /** In words. */
  papel_portal: string | null;
  /** Names in one text. */
  equipes_vinculadas: string | null;
  execucoes_total: number | null;
  evidencias_registradas: number | null;
  taxa_conclusao: number | null;
}

export interface EvidenceFigures {
  execucao_id: string;
  execucao_status: string | null;
  alvo_nome: string | null;
  formulario_nome: string | null;
  usuario_nome: string | null;
  equipe_nome: string | null;
  /** In one text. */
  tipos_midia: string | null;
  evidencias_total: number | null;
  evidencias_com_pergunta: number | null;
  ultima_evidencia_em: string | null;
  execucao_finalizada_em: string | null;
  execucao_iniciada_em: string | null;
  execucao_criada_em: string | null;
}
