/*
 * Builds small process graphs for tests from short ids. Stages and connections start from
 * complete, neutral defaults, and a test overrides just the fields that it is about. `flowGraph`
 * then runs both lists through the schema of real records.
 */
import {
  type FlowCondition,
  type FlowConnection,
  type FlowGraph,
  type FlowStage,
  flowGraph as graph,
} from '../../../form/records/processRecords';
import { parse } from '../../../text/data/schema';

/**
 * The id is also code and name, so stages sort by their ids and a short id keeps the card at its
 * minimum height. `details` comes last to override the defaults.
 */
export const flowStage = (id: string, nivel: number, details: Partial<FlowStage> = {}): FlowStage => ({
  id,
  codigo: id,
  nome: id,
  ativo: true,
  automacao_id: '',
  automacao_ativa: true,
  is_raiz: false,
  is_selecionado: false,
  nivel,
  total_acoes: 0,
  total_acoes_criar_execucao: 0,
  total_acoes_alvo: 0,
  exige_revisao_superior: false,
  formulario_id: id,
  formulario_reuso: 1,
  ...details,
});

/** `ends` are the ids of both stages, such as "AB". Further characters make the id unique. */
export const flowConnection = (ends: string, details: Partial<FlowConnection> = {}): FlowConnection => ({
  id: ends,
  origem_id: ends.charAt(0),
  origem_codigo: ends.charAt(0),
  origem_nome: ends.charAt(0),
  destino_id: ends.charAt(1),
  destino_codigo: ends.charAt(1),
  destino_nome: ends.charAt(1),
  ordem: 1,
  tipo: 'CRIAR_EXECUCAO',
  tipo_rotulo: 'Criar Execução',
  ativa: true,
  automacao_ativa: true,
  anexar_pdf_origem: false,
  aguardar_convergencia: false,
  retornar_tarefa_anterior: false,
  convergencia_grupo_id: '',
  convergencia_grupo_nome: '',
  designado: null,
  condicao: null,
  is_ciclo: false,
  alertas: [],
  ...details,
});

export const flowCondition = (details: Partial<FlowCondition>): FlowCondition => ({
  descricao: '',
  operador_rotulo: '',
  pergunta_titulo: '',
  pergunta_tipo: '',
  ...details,
});

/**
 * The layout also reads lists that aren't passed here, such as `acoes_alvo`, so a plain object
 * with two lists wouldn't do.
 */
export const flowGraph = (nos: FlowStage[], arestas: FlowConnection[]) =>
  parse(graph, { nos, arestas }) as FlowGraph;
