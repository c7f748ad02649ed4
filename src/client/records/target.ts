/** Targets: the places and clients that people visit. */
import { flag, id, number, type Read, record, text } from '../../text/data/door';
import type { AutomationOutcome, ExecutionRef } from './automation';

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

export const targetClassification = record({ id, nome: text(), cor: text() });
export type TargetClassification = Read<typeof targetClassification>;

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

/** What the form sends, always whole: a member that is missing here is emptied. */
export interface TargetSave
  extends Omit<
    TargetRecord,
    | 'id'
    | 'classificacoes'
    | 'responsaveis'
    | 'equipe_id'
    | 'equipe_nome'
    | 'created_at'
    | 'updated_at'
    | `responsavel_${string}`
  > {
  /** The present links: whoever is left out becomes history. */
  responsaveis: { usuario_id: string; papel: ResponsibleRole }[];
  /** Copies for older servers. */
  responsavel_usuario_id?: string | null;
  responsavel_apoio_usuario_id?: string | null;
}

/** A classification as its own screen lists it, with the targets that carry it. */
export const classification = record({
  ...targetClassification.members,
  ativo: flag(true),
  alvos_ativos: number(),
  alvos_inativos: number(),
  alvos_vinculados: number(),
});
export type ClassificationRecord = Read<typeof classification>;

export interface TargetFilterOption {
  /** The same as `value`. */
  id: string;
  value: string;
  /** The same as `label`. */
  nome: string;
  label: string;
  /** Of people: their code and name. */
  identificacao_label?: string;
}

/** What the server sorts a list of targets by. */
export type TargetSortKey = 'codigo_externo' | 'nome' | 'cidade_estado' | 'ativo' | 'created_at';

/** The same for the targets that a new execution can be created for. */
export type TargetChoiceSortKey = 'codigo_externo' | 'nome' | 'cidade_estado' | 'responsaveis';

/** What the filters of a list of targets offer: only what the caller's targets hold. */
export interface TargetFilterOptions {
  classificacoes: TargetFilterOption[];
  responsaveis: TargetFilterOption[];
  responsaveis_principais: TargetFilterOption[];
  responsaveis_apoio: TargetFilterOption[];
  cidades: TargetFilterOption[];
  ufs: TargetFilterOption[];
  status: TargetFilterOption[];
  /** The caller reaches targets for which nobody is responsible. */
  can_filter_without_responsibles: boolean;
  /** Does some target lack it? */
  empty_options: Record<
    | 'sem_classificacao'
    | 'sem_responsaveis'
    | 'sem_responsavel_principal'
    | 'sem_responsavel_apoio'
    | 'sem_cidade'
    | 'sem_uf',
    boolean
  >;
}

/** Somebody who may be linked to a target, or is linked and may not be touched by the caller. */
export interface ResponsibleCandidate {
  id: string;
  nome: string;
  codigo_identificacao: string | null;
  identificacao_label?: string;
  selecionavel: boolean;
}

export type AttachmentType = 'FOTO' | 'ARQUIVO';

export interface TargetAttachment {
  id: string;
  tipo: AttachmentType;
  nome_original: string;
  tamanho_bytes: number;
  created_at: string;
}

export interface TargetAttachmentLimits {
  quantidade_ativa: number;
  quantidade_max: number;
  tamanho_maximo_mb: number;
}

export type TargetEventType =
  | 'ALVO_CRIADO'
  | 'ALVO_ALTERADO'
  | 'FOTO_ADICIONADA'
  | 'ARQUIVO_ADICIONADO'
  | 'ANEXOS_ADICIONADOS'
  | 'ANEXO_REMOVIDO'
  | 'AUTOMACAO_APOS_FINALIZACAO';

/** One change of a field, in texts that are ready to be read. */
export interface TargetFieldChange {
  /** Links to people stand under `responsaveis.` and their role. */
  campo: string;
  label: string;
  valor_anterior: string | null;
  valor_novo: string | null;
}

export interface NamedAttachment {
  tipo: AttachmentType;
  nome_arquivo: string;
}

/** An entry of a target's history; each kind fills the members that it needs. */
export interface TargetEvent {
  id: string;
  tipo: TargetEventType;
  ocorrido_em: string;
  ator?: { nome: string };
  /** SISTEMA when somebody of the platform did it. */
  ator_tipo: 'USUARIO' | 'SISTEMA';
  origem?: 'MANUAL' | 'IMPORTACAO' | 'API';
  alteracoes?: TargetFieldChange[];
  anexo?: NamedAttachment;
  anexos?: NamedAttachment[];
  acoes?: AutomationOutcome[];
  efetuado_por_execucao?: ExecutionRef;
}

/** Where an address lies, as far as the service knows. */
export interface GeocodingAnswer {
  found: boolean;
  point: { latitude: number; longitude: number } | null;
  /** Whose data it is. */
  attribution?: string;
}
