/**
 * Processes join stages that each use one form. The server tells a revision of a process as it keeps it; what follows
 * from the automation of single forms it tells as the picture that is drawn of either.
 */
import type { AutomationActionKind } from '../authoring/automationRecords';

export interface ProcessRevisionGraph {
  processo: { nome: string };
  revisao: {
    entrada_etapa_id: string;
    runtime_version: number | string;
    vigente: boolean;
    estado: 'PUBLICADA' | 'RASCUNHO';
  };
  nos: ProcessStage[];
  arestas: ProcessTransition[];
  acoes_alvo: ProcessTargetAction[];
  /** Stages that wait until all the executions before them are finished. */
  convergencias: { grupo_id: string; etapa_destino_id: string }[];
  alertas?: { codigo: string; entidade_tipo: string; entidade_id: string }[];
}

export interface ProcessStage {
  id: string;
  nome: string;
  formulario_id: string;
  entrada: boolean;
  formulario_ativo: boolean;
  formulario_excluido: boolean;
}

export interface ProcessTransition {
  id: string;
  etapa_origem_id: string;
  etapa_destino_id: string;
  /** Null in processes from before there were modes. */
  modo: 'NORMAL' | 'RETORNO' | null;
  ordem: number;
  ativa: boolean;
  automacao_ativa?: boolean;
  automacao_id: string;
  /** With the role CHEGADA it arrives where the group comes together. */
  convergencia?: { grupo_id: string; papel: string }[];
}

export interface ProcessTargetAction {
  id: string;
  etapa_origem_id: string;
  ordem: number;
  tipo: Exclude<AutomationActionKind, 'CRIAR_EXECUCAO'>;
  ativa: boolean;
  automacao_ativa?: boolean;
}

/**
 * Stages, or forms, and what leads from one to the next. What is optional is known only where forms are told with their
 * automation: a process says nothing of it.
 */
export interface FlowGraph {
  formulario_origem: FlowForm;
  formulario_selecionado: FlowForm;
  formularios_raiz: FlowForm[];
  modo: 'cadeia' | 'local';
  profundidade_maxima: number;
  nos: FlowStage[];
  arestas: FlowConnection[];
  acoes_alvo: FlowTargetAction[];
  ciclos: FlowCycle[];
  alertas: FlowAlert[];
}

export interface FlowForm {
  id: string;
  codigo: string;
  nome: string;
  ativo: boolean;
}

export interface FlowStage extends FlowForm {
  automacao_id: string | null;
  automacao_ativa?: boolean;
  is_raiz: boolean;
  /** It uses the form that was asked for. */
  is_selecionado: boolean;
  /** The column in which it stands, counted from 0. */
  nivel: number;
  total_acoes: number;
  total_acoes_criar_execucao: number;
  total_acoes_alvo: number;
  exige_revisao_superior: boolean;
  formulario_id: string;
  /** How many stages use this form. */
  formulario_reuso: number;
}

interface FlowOrigin {
  origem_id: string;
  origem_codigo: string;
  origem_nome: string;
}

interface FlowEnds extends FlowOrigin {
  /** Without one the connection leads nowhere. */
  destino_id: string | null;
  destino_codigo: string | null;
  destino_nome: string | null;
}

export interface FlowConnection extends FlowEnds {
  id: string;
  ordem: number;
  tipo: string;
  tipo_rotulo: string;
  ativa: boolean;
  automacao_ativa: boolean;
  anexar_pdf_origem?: boolean;
  aguardar_convergencia: boolean;
  /** It sends the work back, which is as it should be. */
  retornar_tarefa_anterior: boolean;
  convergencia_grupo_id: string | null;
  convergencia_grupo_nome: string | null;
  designado?: FlowDesignation | null;
  /** Null where it always leads on. */
  condicao?: FlowCondition | null;
  /** It closes a loop, by a return or by mistake. */
  is_ciclo: boolean;
  alertas: FlowAlert[];
}

export interface FlowDesignation {
  regra: string;
  regra_rotulo: string | null;
  usuario_id: string | null;
  usuario_nome: string | null;
  usuario_codigo: string | null;
}

export interface FlowCondition {
  /** A finished sentence. */
  descricao: string | null;
  operador_rotulo?: string | null;
  pergunta_titulo?: string | null;
  pergunta_tipo?: string | null;
}

export interface FlowTargetAction extends FlowOrigin {
  id: string;
  ordem: number;
  tipo: string;
  tipo_rotulo: string;
  ativa: boolean;
  automacao_ativa: boolean;
  classificacao: { nome: string } | null;
  condicao?: FlowCondition | null;
  alertas: FlowAlert[];
}

export interface FlowCycle extends FlowEnds {
  /** The connection that closes it. */
  acao_id: string | null;
  caminho: string[];
  descricao?: string | null;
  /** RETORNO_TAREFA_ANTERIOR is as it should be. */
  tipo?: string;
  mensagem?: string | null;
}

export interface FlowAlert {
  tipo: string;
  nivel: 'error' | 'warning';
  /** The stage that shows it, or empty. */
  formulario_id: string;
  acao_id: string | null;
  entidade_tipo: string;
  entidade_id: string | null;
  mensagem: string;
}

/** A stage that uses a form. */
export interface FormProcessLink {
  processo: { id: string; nome: string; situacao: string };
  revisao: { id: string };
  etapa: { id: string };
}

export interface FormProcessLinks {
  pagina: { total: number; limite: number; offset: number };
  totais: { processos: number; etapas: number };
  itens: FormProcessLink[];
}
