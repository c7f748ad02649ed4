/** Converts an execution created on this phone to the record that screens know from the server. */
import type {
  ExecutionAnswer,
  ExecutionRecord,
  ExecutionStructure,
} from '../../../form/records/executionRecords';
import { isExecutionEndedElsewhere } from '../createdRefusals';
import type {
  CachedFormStructure,
  CreatedAnswer,
  CreatedExecutionState,
  CreatedSyncState,
  OfflineCreatedExecution,
} from '../creationRecords';

/** The `_offline` members tell screens that the execution was created on this phone, and how far its upload is. */
export interface CreatedExecution extends ExecutionRecord {
  _offline_created: true;
  /**
   * The state at the time of reading; a later upload doesn't change a record that was already
   * built.
   */
  _offline_sync_state: CreatedSyncState;
  /**
   * Null until the server's id is known. Calls to the server need this id, as `id` is always the
   * local one.
   */
  _offline_server_execution_id: string | null;
}

/**
 * Narrows `execution`, so that whoever reads a created execution gets the `_offline` members
 * without a cast.
 */
export interface CreatedExecutionStructure extends ExecutionStructure {
  execution: CreatedExecution;
}

/**
 * Only converts, without reading or writing the vault. `entry` supplies the identity, target and
 * schedule, `state` the progress and answers. The same `sections` array goes into the result and
 * into the snapshot, so modifying one would modify both.
 */
export function buildCreatedExecutionStructure(
  entry: OfflineCreatedExecution,
  { sections }: Pick<CachedFormStructure, 'sections'>,
  state: CreatedExecutionState,
): CreatedExecutionStructure {
  const { localId, formulario_id, formulario_nome, geolocalizacao_modo_efetivo, createdAt } = entry;
  // A new execution is stored without `observacao_final`, so the default makes it null instead of
  // undefined in the record.
  const { localStatus, startedAt, finalizedAt, finishGeo, answers, observacao_final = null } = state;
  // Both coordinates are needed for a location, and they are compared with null because 0 is
  // valid: 0 and 0 give 'COORDENADAS_CADASTRADAS', 0 and null give 'SEM_LOCALIZACAO'.
  const { alvo_latitude: latitude, alvo_longitude: longitude, alvo_codigo_externo } = entry;
  // An end elsewhere outranks the local status: an execution that is 'EM_ANDAMENTO' here is then
  // shown as 'FINALIZADA'. Its `finalizado_em` still comes from the local state, so it stays null
  // if the worker never finished it on this phone.
  const isOver = localStatus === 'FINALIZADA_LOCALMENTE' || isExecutionEndedElsewhere(entry);
  // `SERVER_ONLY_FIELDS` is spread first, so a field set below wins over its default there. Where
  // the entry has no number yet, 'OFFLINE' is shown. The form's id also serves as
  // `formulario_versao_id`, and the creation time as the snapshot's time.
  return {
    sections,
    execution: {
      ...SERVER_ONLY_FIELDS,
      id: localId,
      empresa_id: entry.empresaId,
      numero_execucao: entry.numeroExecucao ?? 'OFFLINE',
      status: isOver ? 'FINALIZADA' : localStatus,
      created_at: createdAt,
      formulario_id,
      formulario_nome,
      formulario_versao_id: formulario_id,
      formulario_snapshot: {
        snapshot_schema_version: 1,
        formulario: {
          id: formulario_id,
          nome: formulario_nome,
          geolocalizacao_modo: geolocalizacao_modo_efetivo,
          // assumed, as the phone doesn't know it: forms show points unless an administrator has switched them off
          mostrar_pontuacao: true,
        },
        secoes: sections,
      },
      snapshot_criado_em: createdAt,
      geolocalizacao_modo_efetivo,
      alvo_id: entry.alvo_id,
      alvo_nome: entry.alvo_nome,
      alvo_codigo_externo: alvo_codigo_externo ?? '',
      local_nome: entry.alvo_nome,
      local_codigo_externo: alvo_codigo_externo ?? '',
      alvo_localizacao:
        latitude === null || longitude === null
          ? { status: 'SEM_LOCALIZACAO' }
          : { status: 'COORDENADAS_CADASTRADAS', latitude, longitude, origem: 'CADASTRO' },
      alvo_cadastro_latitude: latitude,
      alvo_cadastro_longitude: longitude,
      usuario_id: entry.executor_id,
      usuario_nome: entry.designado_nome,
      designado_nome: entry.designado_nome,
      data_programada: entry.data_programada,
      data_programada_data: entry.data_programada_data,
      data_programada_hora: entry.data_programada_hora,
      iniciado_em: startedAt,
      finalizado_em: finalizedAt,
      geolocalizacao_fim: finishGeo,
      latitude_fim: finishGeo?.latitude ?? null,
      longitude_fim: finishGeo?.longitude ?? null,
      observacao_final,
      respostas: answers.map((answer) => toExecutionAnswer(localId, answer)),
      _offline_created: true,
      _offline_sync_state: entry.syncState,
      _offline_server_execution_id: entry.serverExecutionId,
    },
  };
}

/**
 * Adds what a server answer has and the stored one lacks. `respondido_em` is the time of the last
 * save, as `saveAnswer` replaces `updated_at` each time.
 */
function toExecutionAnswer(execucao_id: string, answer: CreatedAnswer): ExecutionAnswer {
  // The order matters: the fields after the spread replace any of the same name in the stored
  // answer. The score stays null, as none is calculated here.
  return {
    ...answer,
    execucao_id,
    snapshot_pergunta_id: answer.pergunta_id,
    opcoes: [],
    nota_obtida: null,
    respondido_em: answer.updated_at,
    deleted_at: null,
  };
}

/** Fields that the phone doesn't know, or that mean nothing before the server has the execution. */
const SERVER_ONLY_FIELDS = {
  mostrar_pontuacao: false,
  alvo_cadastro_cpf_cnpj: null,
  alvo_cadastro_endereco: null,
  alvo_cadastro_numero: null,
  alvo_cadastro_complemento: null,
  alvo_cadastro_bairro: null,
  alvo_cadastro_cidade: null,
  alvo_cadastro_estado: null,
  alvo_cadastro_cep: null,
  alvo_cadastro_contato_nome: null,
  alvo_cadastro_contato_telefone: null,
  alvo_cadastro_ativo: true,
  responsavel_alvo_usuario_id: null,
  responsavel_alvo_codigo: null,
  responsavel_alvo_nome: null,
  equipe_id: null,
  equipe_nome: null,
  executor_real_usuario_id: null,
  finalizado_por_codigo: null,
  finalizado_por_nome: null,
  geolocalizacao_inicio: null,
  latitude_inicio: null,
  longitude_inicio: null,
  resumo_pontuacao: {
    tem_pontuacao: false,
    pontuacao_obtida: null,
    pontuacao_maxima_possivel: null,
    nota_normalizada_10: null,
  },
  nota_final: null,
  processo_id: null,
  processo_revisao_id: null,
  processo_etapa_id: null,
} satisfies Partial<ExecutionRecord>;
