/** A form as the server describes it: sections of questions with their options and conditional rules. */

export type QuestionTypeCode =
  | 'TEXTO_CURTO'
  | 'TEXTO_LONGO'
  | 'NUMERO'
  | 'NOTA'
  | 'SIM_NAO'
  | 'LISTA_SUSPENSA'
  | 'ESCOLHA_UNICA'
  | 'MULTIPLA_ESCOLHA'
  | 'DATA'
  | 'HORA'
  | 'FOTO'
  | 'ASSINATURA'
  | 'ARQUIVO';

export type GeolocationMode = 'NAO_EXIGE' | 'EXIGE_FINALIZACAO' | 'EXIGE_INICIO_E_FINALIZACAO';

export type RuleConditionType = 'OPCAO' | 'NUMERICO';
export type RuleOperator = 'EQ' | 'NE' | 'GT' | 'GTE' | 'LT' | 'LTE';
export type RuleAction =
  | 'MOSTRAR_PERGUNTA'
  | 'OCULTAR_PERGUNTA'
  | 'OBRIGAR_PERGUNTA'
  | 'DESOBRIGAR_PERGUNTA'
  | 'MOSTRAR_SECAO'
  | 'OCULTAR_SECAO';

export type AllowedFileGroup = 'PDF' | 'DOCUMENTOS' | 'PLANILHAS' | 'TEXTO' | 'XML' | 'IMAGENS';

/**
 * What an item carries once it is frozen into an execution: the living form's id and the frozen copy's own.
 * Items of a living form have neither.
 */
export interface FrozenIdentity {
  id_original?: string;
  snapshot_id?: string;
  deleted_at?: string | null;
}

export interface FormOption extends FrozenIdentity {
  id: string;
  descricao: string;
  ordem: number;
  pontuacao: number;
  ativa: boolean;
  updated_at?: string;
}

export interface FormRule extends FrozenIdentity {
  id: string;
  nome: string | null;
  descricao: string | null;
  tipo_condicao: RuleConditionType;
  opcao_origem_id: string | null;
  operador_comparacao: RuleOperator | null;
  valor_comparacao: number | null;
  tipo_acao: RuleAction;
  pergunta_destino_id: string | null;
  secao_destino_id: string | null;
  ativa: boolean;
  updated_at?: string;
  opcao_origem_snapshot_id?: string | null;
  pergunta_origem_id?: string | null;
  pergunta_origem_snapshot_id?: string | null;
  pergunta_destino_snapshot_id?: string | null;
  secao_destino_snapshot_id?: string | null;
}

export interface FormQuestion extends FrozenIdentity {
  id: string;
  tipo_pergunta_id?: string;
  tipo_pergunta_codigo: QuestionTypeCode;
  tipo_codigo?: QuestionTypeCode;
  titulo: string;
  descricao: string | null;
  ordem: number;
  peso: number;
  /** Goes before `peso` where both are present. */
  pergunta_peso?: number;
  ativa: boolean;
  obrigatoria: boolean;
  permite_observacao: boolean;
  pontua: boolean;
  exibir_no_pdf?: boolean;
  valor_padrao?: string | null;
  imagem_ilustrativa_caminho?: string | null;
  nota_maxima?: number | null;
  nota_modo_entrada?: 'ESTRELAS' | 'NUMERICO';
  nota_permite_decimal?: boolean;
  nota_casas_decimais?: number;
  classificacao_descricao_minima?: string | null;
  classificacao_descricao_maxima?: string | null;
  permite_negativo?: boolean;
  permite_zero?: boolean;
  valor_minimo?: number | null;
  valor_maximo?: number | null;
  exige_foto?: boolean;
  minimo_fotos?: number;
  maximo_fotos?: number;
  maximo_arquivos?: number;
  tamanho_maximo_mb?: number;
  tipos_permitidos?: AllowedFileGroup[];
  aplicavel?: boolean;
  updated_at?: string;
  options: FormOption[];
  rules: FormRule[];
  /** Some frozen forms name the two lists so instead. */
  opcoes?: FormOption[];
  regras?: FormRule[];
}

export interface FormSection extends FrozenIdentity {
  id: string;
  nome: string;
  descricao: string | null;
  ordem: number;
  peso: number;
  ativa: boolean;
  nova_pagina: boolean;
  aplicavel?: boolean;
  updated_at?: string;
  questions: FormQuestion[];
  /** Some frozen forms name the list so instead. */
  perguntas?: FormQuestion[];
}

export interface FormSnapshot {
  snapshot_schema_version: 1;
  formulario: { id: string; nome: string; geolocalizacao_modo: GeolocationMode; mostrar_pontuacao: boolean };
  secoes: FormSection[];
}
