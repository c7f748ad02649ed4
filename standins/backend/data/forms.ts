import type {
  FormSection,
  FormSnapshot,
  GeolocationMode,
  QuestionTypeCode,
} from '../../../src/form/formRecords';

export interface Category {
  id: string;
  nome: string;
  ativo: boolean;
}

export interface QuestionType {
  id: string;
  codigo: QuestionTypeCode;
  descricao: string;
}

export interface Form {
  id: string;
  codigo: string;
  nome: string;
  descricao: string | null;
  categoria_id: string;
  ativo: boolean;
  excluido: boolean;
  geolocalizacao_modo: GeolocationMode;
  mostrar_pontuacao: boolean;
  exige_revisao_superior: boolean;
  dispensar_revisao_quando_executor_revisor: boolean;
  updated_at: string;
  secoes: FormSection[];
  visibilidade: FormVisibility;
  automacao: FormAutomation | null;
  /** What new executions get of this form; null once the form has changed. */
  congelado: FrozenForm | null;
}

export interface FormVisibility {
  tipo: 'TODOS' | 'ESTRUTURAS_ESPECIFICAS' | 'USUARIOS_ESPECIFICOS';
  equipe_ids: string[];
  usuario_ids: string[];
}

/** What happens by itself once an execution of the form is finished. */
export interface FormAutomation {
  id: string;
  ativa: boolean;
  acoes: AutomationAction[];
}

export interface AutomationAction {
  id: string;
  tipo:
    | 'CRIAR_EXECUCAO'
    | 'ASSOCIAR_CLASSIFICACAO'
    | 'DESASSOCIAR_CLASSIFICACAO'
    | 'ATIVAR_ALVO'
    | 'INATIVAR_ALVO';
  ativa: boolean;
  programacao_modo: 'DATA_ATUAL' | 'APOS_PERIODO' | 'DEFINIR_FINALIZACAO';
  condicao?: AutomationCondition;
  classificacao_id?: string;
  formulario_destino_id?: string;
  designado_regra?:
    | 'MESMO_DESIGNADO_ORIGEM'
    | 'RESPONSAVEL_PRINCIPAL_ALVO'
    | 'USUARIO_ESPECIFICO'
    | 'PRIMEIRO_SUPERIOR_DISPONIVEL';
  designado_usuario_id?: string;
  anexar_pdf_origem?: boolean;
  programacao_quantidade?: number;
  programacao_unidade?: 'DIAS' | 'DIAS_UTEIS';
  aguardar_convergencia?: boolean;
  convergencia_grupo_id?: string;
  convergencia_grupo_nome?: string;
  convergencia_participante_formulario_ids?: string[];
  retornar_tarefa_anterior?: boolean;
}

export interface AutomationCondition {
  fonte: 'PONTUACAO_FINAL' | 'RESPOSTA';
  pergunta_id?: string;
  pergunta_tipo?: QuestionTypeCode;
  operador: string;
  valor_numero?: number;
  valor_texto?: string;
  valor_booleano?: boolean;
  valor_data?: string;
  valor_hora?: string;
  opcao_id?: string;
  opcao_ids?: string[];
}

/** A form as it stood at one moment. All executions created from that state share it, and nothing changes it. */
export interface FrozenForm {
  formulario_versao_id: string;
  snapshot_criado_em: string;
  snapshot: FormSnapshot;
}

/** Stages that each use one form, joined by the actions of those forms' automations. */
export interface Process {
  id: string;
  nome: string;
  situacao: 'ATIVO' | 'INATIVO';
  revisoes: { id: string; grafo: ProcessRevisionGraph }[];
}

export interface ProcessRevisionGraph {
  processo: { nome: string };
  revisao: {
    entrada_etapa_id: string;
    runtime_version: number;
    vigente: boolean;
    estado: 'PUBLICADA' | 'RASCUNHO';
  };
  nos: {
    id: string;
    nome: string;
    formulario_id: string;
    entrada: boolean;
    formulario_ativo: boolean;
    formulario_excluido: boolean;
  }[];
  arestas: {
    id: string;
    etapa_origem_id: string;
    etapa_destino_id: string;
    modo: 'NORMAL' | 'RETORNO' | null;
    ordem: number;
    ativa: boolean;
    automacao_ativa: boolean;
    automacao_id: string;
    convergencia: { grupo_id: string; papel: string }[];
  }[];
  acoes_alvo: {
    id: string;
    etapa_origem_id: string;
    ordem: number;
    tipo: AutomationAction['tipo'];
    ativa: boolean;
    automacao_ativa: boolean;
  }[];
  convergencias: { grupo_id: string; etapa_destino_id: string }[];
  alertas: { codigo: string; entidade_tipo: string; entidade_id: string }[];
}
