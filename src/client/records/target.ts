/** Targets: the places and clients that people visit. */

export type ResponsibleRole = 'PRINCIPAL' | 'CORRESPONSAVEL' | 'APOIO';

export interface TargetResponsibleLink {
  usuario_id: string;
  papel: ResponsibleRole;
  nome: string;
  codigo_identificacao: string | null;
  identificacao_label?: string;
  /** A link with an end is history and counts for nothing. */
  vigente_ate: string | null;
}

export interface TargetClassification {
  id: string;
  nome: string;
  cor: string;
}

export interface TargetRecord {
  id: string;
  codigo_externo: string;
  nome: string;
  ativo: boolean;
  descricao: string | null;
  cpf_cnpj: string | null;
  contato_nome: string | null;
  contato_telefone: string | null;
  endereco: string | null;
  numero: string | null;
  complemento: string | null;
  bairro: string | null;
  cidade: string | null;
  estado: string | null;
  cep: string | null;
  latitude: number | null;
  longitude: number | null;
  raio_tolerancia_metros: number | null;
  classificacao_ids: string[];
  classificacoes: TargetClassification[];
  responsaveis: TargetResponsibleLink[];
  responsavel_usuario_id: string | null;
  responsavel_nome: string | null;
  responsavel_codigo_identificacao: string | null;
  responsavel_apoio_usuario_id: string | null;
  responsavel_apoio_nome: string | null;
  responsavel_apoio_codigo_identificacao: string | null;
  equipe_id: string | null;
  equipe_nome: string | null;
  created_at: string;
  updated_at: string;
}

/** A classification as its own screen lists it, with the targets that carry it. */
export interface ClassificationRecord extends TargetClassification {
  ativo: boolean;
  alvos_ativos: number;
  alvos_inativos: number;
  alvos_vinculados: number;
}
