/** An execution as the server describes it: one form, filled at one target by one person. */
import type { FormSection, FormSnapshot, GeolocationMode } from './formRecords';

export type ExecutionStatus =
  | 'PENDENTE'
  | 'EM_ANDAMENTO'
  | 'AGUARDANDO_REVISAO'
  | 'CORRECAO_SOLICITADA'
  | 'FINALIZADA'
  | 'REPROVADA'
  | 'CANCELADA';

export type ReviewStatus =
  'PENDENTE' | 'EM_ANALISE' | 'APROVADA' | 'REPROVADA' | 'AJUSTE_SOLICITADO' | 'CANCELADA';

export type LocationStatus = 'CAPTURADA' | 'PERMISSAO_NEGADA' | 'INDISPONIVEL' | 'TIMEOUT' | 'NAO_SUPORTADO';

export interface GeolocationCapture {
  latitude: number | null;
  longitude: number | null;
  precisao_metros: number | null;
  capturado_em: string | null;
  tentativa_em?: string | null;
  status_localizacao: LocationStatus;
  codigo_erro: string | null;
}

/** The answer to one question; at most one value member is present, chosen by the question's type. */
export interface AnswerPayload {
  pergunta_id: string;
  valor_texto?: string | null;
  valor_numero?: number | null;
  valor_booleano?: boolean | null;
  valor_data?: string | null;
  valor_hora?: string | null;
  opcao_id?: string | null;
  opcao_ids?: string[] | null;
  observacao?: string | null;
}

export interface ExecutionAnswer extends AnswerPayload {
  id: string;
  execucao_id: string;
  snapshot_pergunta_id: string;
  opcoes: { id: string; id_original: string; snapshot_id: string; descricao: string }[];
  nota_obtida: number | null;
  respondido_em: string;
  updated_at: string;
  deleted_at: null;
}

export interface ScoreSummary {
  tem_pontuacao: boolean;
  pontuacao_obtida: number | null;
  pontuacao_maxima_possivel: number | null;
  nota_normalizada_10: number | null;
}

export type TargetPosition =
  | { status: 'COORDENADAS_CADASTRADAS'; latitude: number; longitude: number; origem: 'CADASTRO' }
  | { status: 'SEM_LOCALIZACAO' };

export interface ExecutionRecord {
  id: string;
  empresa_id: string;
  /** Counts up in the Portal; text once it is beyond what a number holds exactly. */
  numero_execucao: number | string;
  status: ExecutionStatus;
  created_at: string;
  formulario_id: string;
  formulario_nome: string;
  formulario_versao_id: string;
  formulario_snapshot: FormSnapshot;
  snapshot_criado_em: string;
  geolocalizacao_modo_efetivo: GeolocationMode;
  mostrar_pontuacao: boolean;
  alvo_id: string;
  alvo_nome: string;
  alvo_codigo_externo: string;
  local_nome: string;
  local_codigo_externo: string;
  alvo_localizacao: TargetPosition;
  alvo_cadastro_cpf_cnpj: string | null;
  alvo_cadastro_endereco: string | null;
  alvo_cadastro_numero: string | null;
  alvo_cadastro_complemento: string | null;
  alvo_cadastro_bairro: string | null;
  alvo_cadastro_cidade: string | null;
  alvo_cadastro_estado: string | null;
  alvo_cadastro_cep: string | null;
  alvo_cadastro_contato_nome: string | null;
  alvo_cadastro_contato_telefone: string | null;
  alvo_cadastro_latitude: number | null;
  alvo_cadastro_longitude: number | null;
  alvo_cadastro_ativo: boolean;
  responsavel_alvo_usuario_id: string | null;
  responsavel_alvo_codigo: string | null;
  responsavel_alvo_nome: string | null;
  usuario_id: string;
  usuario_nome: string;
  designado_nome: string;
  equipe_id: string | null;
  equipe_nome: string | null;
  executor_real_usuario_id: string | null;
  finalizado_por_codigo: string | null;
  finalizado_por_nome: string | null;
  data_programada_data: string | null;
  data_programada_hora: string | null;
  data_programada: string | null;
  iniciado_em: string | null;
  finalizado_em: string | null;
  geolocalizacao_inicio: GeolocationCapture | null;
  geolocalizacao_fim: GeolocationCapture | null;
  latitude_inicio: number | null;
  longitude_inicio: number | null;
  latitude_fim: number | null;
  longitude_fim: number | null;
  observacao_final: string | null;
  respostas: ExecutionAnswer[];
  resumo_pontuacao: ScoreSummary;
  nota_final: number | null;
  processo_id: string | null;
  processo_revisao_id: string | null;
  processo_etapa_id: string | null;
}

/** What the execution carries of its target in words. */
export type TargetTexts = Pick<
  ExecutionRecord,
  Exclude<
    Extract<keyof ExecutionRecord, `alvo_cadastro_${string}`>,
    'alvo_cadastro_latitude' | 'alvo_cadastro_longitude' | 'alvo_cadastro_ativo'
  >
>;

/** What lists show of an execution: everything but the frozen form, the answers and the positions. */
export interface ExecutionSummary
  extends Omit<
    ExecutionRecord,
    'formulario_snapshot' | 'respostas' | 'geolocalizacao_inicio' | 'geolocalizacao_fim' | 'resumo_pontuacao'
  > {
  formulario_snapshot?: { formulario: { geolocalizacao_modo: GeolocationMode } };
  tem_pontuacao: boolean;
}

export interface ExecutionStructure {
  execution: ExecutionRecord;
  sections: FormSection[];
}

export interface MediaItem {
  id: string;
  empresa_id: string;
  execucao_id: string;
  /** None for a file that belongs to the execution itself, such as a report that an automation passed on. */
  resposta_id: string | null;
  tipo: 'FOTO' | 'ASSINATURA' | 'ARQUIVO';
  nome_arquivo: string;
  tamanho_bytes: number;
  client_upload_id: string | null;
  created_at: string;
  deleted_at: null;
  status_sync: string | null;
}

/** What lists of executions, and of their reviews, read to filter, search, sort and group their rows. */
export interface ListedExecution {
  id: string;
  /** "OFFLINE" until the server has numbered what a phone created. */
  numero_execucao: number | string;
  status: string;
  created_at: string;
  data_programada_data?: string | null;
  data_programada_hora?: string | null;
  data_programada?: string | null;
  formulario_id: string;
  formulario_nome: string;
  alvo_id: string;
  alvo_nome: string;
  alvo_codigo_externo?: string | null;
  usuario_id?: string | null;
  designado_nome?: string | null;
}

type RoutineFields = Pick<ExecutionRecord, Exclude<keyof ListedExecution, 'status'> | 'alvo_localizacao'>;

/** What the worker may do with an execution now. */
export type AvailableAction = 'INICIAR' | 'CONTINUAR' | 'CORRIGIR';

/** An open execution in the worker's list. */
export interface RoutineRow extends RoutineFields, OfflineExecutionMarkers {
  status: ExecutionStatus;
  geolocalizacao_modo_efetivo: GeolocationMode;
  acao_disponivel: AvailableAction | null;
}

/** An open review in the worker's list: `id`, `status` and `created_at` are the review's, the rest the execution's. */
export interface ReviewRoutineRow extends RoutineFields {
  status: Extract<ReviewStatus, 'PENDENTE' | 'EM_ANALISE'>;
  acao_disponivel: 'REVISAR' | 'CONTINUAR_REVISAO';
}

/** What the phone notes on a row about its own copy of the execution; the server never sends these. */
export interface OfflineExecutionMarkers {
  /** READY when it can be filled without a connection. */
  _work_package_operational?: string | null;
  _work_package_conflict?: string | null;
  _work_package_eligibility_code?: string | null;
}
