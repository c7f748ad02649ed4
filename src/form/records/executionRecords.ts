/** An execution as the server sends it: one form, filled at one target by one worker. */
import {
  choice,
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  orNull,
  parse,
  record,
  required,
  type Schema,
  text,
  transform,
  union,
  withAliases,
  withDefault,
} from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';
import { type GeolocationMode, geolocationMode, rawFormSnapshot, snapshotForm } from './formRecords';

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

/** Newer servers may send other statuses, which are shown as their codes: look statuses up with a fallback. */
const executionStatus: Schema<ExecutionStatus> = transform(text(), (code) => code as ExecutionStatus);

export const geolocationCapture = record({
  latitude: number(null),
  longitude: number(null),
  precisao_metros: number(null),
  capturado_em: text(null),
  tentativa_em: optional(text(null)),
  status_localizacao: choice(
    ['CAPTURADA', 'PERMISSAO_NEGADA', 'INDISPONIVEL', 'TIMEOUT', 'NAO_SUPORTADO'],
    'INDISPONIVEL',
  ),
  codigo_erro: text(null),
});
export type GeolocationCapture = Infer<typeof geolocationCapture>;
export type LocationStatus = GeolocationCapture['status_localizacao'];

/** Answer to one question. At most one value member is present, depending on the question's type. */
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

/** An answer as it is stored. Members without a value are absent, never null. */
export const executionAnswer = record({
  id,
  execucao_id: text(),
  pergunta_id: id,
  snapshot_pergunta_id: text(),
  valor_texto: optional(text(null)),
  valor_numero: optional(number(null)),
  valor_booleano: optional(flag(null)),
  valor_data: optional(text(null)),
  valor_hora: optional(text(null)),
  opcao_id: optional(text(null)),
  opcao_ids: optional(orNull(list(id))),
  observacao: optional(text(null)),
  /** Chosen options with their names. Some servers send only these, without `opcao_id` and `opcao_ids`. */
  opcoes: list(
    record({
      id: withAliases(id, 'opcao_id'),
      id_original: optional(id),
      snapshot_id: optional(id),
      descricao: text(),
    }),
  ),
  nota_obtida: number(null),
  respondido_em: text(),
  /** Changes exactly when the answer does. */
  updated_at: withAliases(text(), 'respondido_em'),
  deleted_at: optional(text(null)),
});
export type ExecutionAnswer = Infer<typeof executionAnswer>;

export const scoreSummary = record({
  tem_pontuacao: flag(),
  pontuacao_obtida: number(null),
  pontuacao_maxima_possivel: number(null),
  nota_normalizada_10: number(null),
});
export type ScoreSummary = Infer<typeof scoreSummary>;

const targetPosition = withDefault(
  union(
    record({
      status: required.choice(['COORDENADAS_CADASTRADAS']),
      latitude: required.number,
      longitude: required.number,
      origem: choice(['CADASTRO'], 'CADASTRO'),
    }),
    record({ status: required.choice(['SEM_LOCALIZACAO']) }),
  ),
  { status: 'SEM_LOCALIZACAO' } as const,
);
export type TargetPosition = Infer<typeof targetPosition>;

/** Details of the target, copied when the execution was created. */
export const targetTexts = record({
  alvo_cadastro_cpf_cnpj: text(null),
  alvo_cadastro_endereco: text(null),
  alvo_cadastro_numero: text(null),
  alvo_cadastro_complemento: text(null),
  alvo_cadastro_bairro: text(null),
  alvo_cadastro_cidade: text(null),
  alvo_cadastro_estado: text(null),
  alvo_cadastro_cep: text(null),
  alvo_cadastro_contato_nome: text(null),
  alvo_cadastro_contato_telefone: text(null),
});
export type TargetTexts = Infer<typeof targetTexts>;

/** Members by which lists of executions and reviews filter, search, sort and group their rows. */
export const listedExecution = record({
  id,
  /** "OFFLINE" for executions created on a phone, until the server numbers them. */
  numero_execucao: executionNumber,
  status: text(),
  created_at: text(),
  data_programada_data: text(null),
  data_programada_hora: text(null),
  data_programada: text(null),
  formulario_id: withAliases(text(), 'formulario_modelo_id', 'form_id'),
  formulario_nome: text(),
  alvo_id: withAliases(text(), 'local_id', 'target_id'),
  alvo_nome: withAliases(text(), 'local_nome'),
  alvo_codigo_externo: withAliases(text(), 'local_codigo_externo'),
  usuario_id: text(),
  designado_nome: withAliases(text(), 'usuario_nome'),
});
export type ListedExecution = Infer<typeof listedExecution>;

/** Members that lists show of an execution: all but the form snapshot, the answers and the captured positions. */
const summaryMembers = {
  ...listedExecution.members,
  ...targetTexts.members,
  empresa_id: text(),
  status: executionStatus,
  formulario_versao_id: withAliases(text(), 'formulario_id'),
  snapshot_criado_em: text(),
  geolocalizacao_modo_efetivo: withAliases(geolocationMode, 'geolocalizacao_modo'),
  mostrar_pontuacao: flag(true),
  local_nome: withAliases(text(), 'alvo_nome'),
  local_codigo_externo: withAliases(text(), 'alvo_codigo_externo'),
  alvo_localizacao: targetPosition,
  alvo_cadastro_latitude: number(null),
  alvo_cadastro_longitude: number(null),
  alvo_cadastro_ativo: flag(true),
  responsavel_alvo_usuario_id: text(null),
  responsavel_alvo_codigo: text(null),
  responsavel_alvo_nome: text(null),
  usuario_nome: withAliases(text(), 'designado_nome'),
  equipe_id: text(null),
  equipe_nome: text(null),
  executor_real_usuario_id: text(null),
  finalizado_por_codigo: text(null),
  finalizado_por_nome: text(null),
  iniciado_em: text(null),
  finalizado_em: text(null),
  latitude_inicio: number(null),
  longitude_inicio: number(null),
  latitude_fim: number(null),
  longitude_fim: number(null),
  observacao_final: text(null),
  nota_final: number(null),
  processo_id: text(null),
  processo_revisao_id: text(null),
  processo_etapa_id: text(null),
};

const formGeolocationMode = orDefaults(
  record({ formulario: orDefaults(record({ geolocalizacao_modo: orNull(geolocationMode) })) }),
);

/**
 * If the form snapshot says when the worker's position is captured, uses that instead of the execution's own setting.
 */
function withFormGeolocationMode<
  Execution extends { geolocalizacao_modo_efetivo: GeolocationMode; formulario_snapshot: unknown },
>(execution: Execution): Execution {
  const { geolocalizacao_modo: mode } =
    parse(formGeolocationMode, execution.formulario_snapshot)?.formulario ?? {};
  const isSame = !mode || mode === execution.geolocalizacao_modo_efetivo;
  return isSame ? execution : { ...execution, geolocalizacao_modo_efetivo: mode };
}

export const executionSummary = transform(
  record({ ...summaryMembers, tem_pontuacao: flag(), formulario_snapshot: formGeolocationMode }),
  withFormGeolocationMode,
);
export type ExecutionSummary = Infer<typeof executionSummary>;

export const executionRecord = transform(
  record({
    ...summaryMembers,
    /** To be parsed with `parseFormSnapshot`. Usually has the same sections as the execution's structure. */
    formulario_snapshot: orNull(rawFormSnapshot),
    geolocalizacao_inicio: orNull(geolocationCapture),
    geolocalizacao_fim: orNull(geolocationCapture),
    respostas: list(executionAnswer),
    resumo_pontuacao: orDefaults(scoreSummary),
  }),
  withFormGeolocationMode,
);
export type ExecutionRecord = Infer<typeof executionRecord>;

export const executionStructure = record({
  execution: executionRecord,
  sections: list(snapshotForm.section),
});
export type ExecutionStructure = Infer<typeof executionStructure>;

export const mediaItem = record({
  id,
  empresa_id: text(),
  execucao_id: text(),
  /** Null for a file of the execution itself, such as a report that an automation attached. */
  resposta_id: text(null),
  tipo: choice(['FOTO', 'ASSINATURA', 'ARQUIVO'], 'FOTO'),
  nome_arquivo: text(),
  tamanho_bytes: number(),
  client_upload_id: text(null),
  created_at: text(),
  deleted_at: text(null),
  status_sync: text(null),
});
export type MediaItem = Infer<typeof mediaItem>;

/** Whose executions the worker's lists can show: the worker's own, and the team's if there is one. */
export const routineScopes = transform(
  orDefaults(record({ allowed: list(required.choice(['PROPRIAS', 'EQUIPE'])), hasSubordinates: flag() })),
  ({ allowed, hasSubordinates }) => {
    const hasTeam = hasSubordinates && allowed.includes('EQUIPE');
    const scopes: typeof allowed = hasTeam ? ['PROPRIAS', 'EQUIPE'] : ['PROPRIAS'];
    return { allowed: scopes, hasSubordinates: hasTeam };
  },
);
export type RoutineScopes = Infer<typeof routineScopes>;

const routineMembers = { ...listedExecution.members, alvo_localizacao: targetPosition };

/** What the worker may do with an execution now. */
const availableAction = choice(['INICIAR', 'CONTINUAR', 'CORRIGIR'], null);
export type AvailableAction = NonNullable<Infer<typeof availableAction>>;

/** An open execution in the worker's list. */
export const routineRow = record({
  ...routineMembers,
  status: executionStatus,
  geolocalizacao_modo_efetivo: geolocationMode,
  acao_disponivel: availableAction,
});
export type RoutineRow = Infer<typeof routineRow> & OfflineExecutionMarkers;

/**
 * An open review in the worker's list: `id`, `status` and `created_at` are the review's, the rest the execution's.
 * Reviews without an available action are left out.
 */
export const reviewRoutineRow = record({
  ...routineMembers,
  status: required.choice(['PENDENTE', 'EM_ANALISE']),
  acao_disponivel: required.choice(['REVISAR', 'CONTINUAR_REVISAO']),
});
export type ReviewRoutineRow = Infer<typeof reviewRoutineRow>;

/** Members that the phone adds to a row to describe its own copy of the execution. The server never sends them. */
export interface OfflineExecutionMarkers {
  /** READY if the execution can be filled offline. */
  _work_package_operational?: string | null;
  _work_package_conflict?: string | null;
  _work_package_eligibility_code?: string | null;
}
