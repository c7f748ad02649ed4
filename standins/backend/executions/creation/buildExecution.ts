/*
 * Builds the stored form of an execution: a flat record, plus the collections and synchronization
 * state that surround it. The record is put together from three groups of fields, for form, target
 * and assignee, and each group has its own builder. Reassignment uses the same builders to
 * overwrite just the group that changes, so a field that depends on one of the three belongs in
 * its builder. Values are copied from the portal's data at the time of the call, and later changes
 * there don't reach the record. Storing the result in the portal is up to the caller.
 */
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import type { GeolocationMode } from '../../../../src/form/records/formRecords';
import { NO_SCORE } from '../../../../src/form/scores/scoring';
import { findPortalLink } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import type { Execution, PhoneSyncState } from '../../data/executions';
import type { Form, FrozenForm } from '../../data/forms';
import type { Account } from '../../data/people';
import { mainResponsibleIdOf, type Target } from '../../data/targets';

/**
 * Everything that differs between new executions. The frozen form must stem from the same form,
 * since the record takes id and name from one and the snapshot from the other.
 */
interface ExecutionOrder {
  id: string;
  form: Form;
  frozen: FrozenForm;
  target: Target;
  designated: Account;
  /** Planned date and time in São Paulo. */
  data_programada_data: string | null;
  /**
   * Null if only the day is planned. The combined timestamp then uses midnight.
   */
  data_programada_hora: string | null;
  created_at: string;
}

/** Builds an execution that isn't started yet. */
export function buildExecution(data: BackendData, portal: Portal, order: ExecutionOrder): Execution {
  // The two are stored as given and also combined into a UTC timestamp with the fixed offset
  // -03:00: 2025-03-05 at 09:30 becomes 2025-03-05T12:30:00.000Z, and without a time
  // 2025-03-05T03:00:00.000Z.
  const { data_programada_data: day, data_programada_hora: time } = order;
  // Raised before it is used: after number 7, this execution gets 8. Each call uses up a number,
  // so call this only for executions that will be stored.
  portal.ultimo_numero_execucao += 1;
  const record: Execution['record'] = {
    id: order.id,
    empresa_id: portal.id,
    numero_execucao: portal.ultimo_numero_execucao,
    status: 'PENDENTE',
    created_at: order.created_at,
    ...buildFormFields(order.form, order.frozen),
    ...buildTargetFields(data, portal, order.target),
    ...buildAssigneeFields(portal, order.designated),
    executor_real_usuario_id: null,
    finalizado_por_codigo: null,
    finalizado_por_nome: null,
    data_programada_data: day,
    data_programada_hora: time,
    data_programada: day && new Date(`${day}T${time ?? '00:00'}:00-03:00`).toISOString(),
    iniciado_em: null,
    finalizado_em: null,
    geolocalizacao_inicio: null,
    geolocalizacao_fim: null,
    latitude_inicio: null,
    longitude_inicio: null,
    latitude_fim: null,
    longitude_fim: null,
    observacao_final: null,
    respostas: [],
    resumo_pontuacao: NO_SCORE,
    nota_final: null,
    processo_id: null,
    processo_revisao_id: null,
    processo_etapa_id: null,
  };
  return {
    record,
    midias: [],
    midias_removidas: [],
    programacoes: new Map(),
    eventos: [],
    revisao: null,
    campo: createPhoneSyncState(order.designated.id),
  };
}

/**
 * The snapshot is the object held by the frozen form, not a copy. Other executions may share it,
 * so it must not be modified through a record.
 */
export const buildFormFields = (form: Form, frozen: FrozenForm) => ({
  formulario_id: form.id,
  formulario_nome: form.nome,
  formulario_versao_id: frozen.formulario_versao_id,
  formulario_snapshot: frozen.snapshot,
  snapshot_criado_em: frozen.snapshot_criado_em,
  geolocalizacao_modo_efetivo: form.geolocalizacao_modo as GeolocationMode,
  mostrar_pontuacao: form.mostrar_pontuacao,
});

/** Copied into the execution, which keeps the target's present address if that changes later. */
export function buildTargetFields(data: BackendData, portal: Portal, target: Target) {
  // If no account is found, the three responsavel_alvo fields are null. The code can also be null
  // by itself, when the person has no link to this portal.
  const responsible = data.accounts.get(mainResponsibleIdOf(target) ?? '');
  return {
    alvo_id: target.id,
    alvo_nome: target.nome,
    alvo_codigo_externo: target.codigo_externo,
    local_nome: target.nome,
    local_codigo_externo: target.codigo_externo,
    alvo_localizacao: targetLocationOf(target),
    alvo_cadastro_cpf_cnpj: target.cpf_cnpj,
    alvo_cadastro_endereco: target.endereco,
    alvo_cadastro_numero: target.numero,
    alvo_cadastro_complemento: target.complemento,
    alvo_cadastro_bairro: target.bairro,
    alvo_cadastro_cidade: target.cidade,
    alvo_cadastro_estado: target.estado,
    alvo_cadastro_cep: target.cep,
    alvo_cadastro_contato_nome: target.contato_nome,
    alvo_cadastro_contato_telefone: target.contato_telefone,
    alvo_cadastro_latitude: target.latitude,
    alvo_cadastro_longitude: target.longitude,
    alvo_cadastro_ativo: target.ativo,
    responsavel_alvo_usuario_id: responsible?.id ?? null,
    responsavel_alvo_codigo:
      (responsible && findPortalLink(responsible, portal)?.codigo_identificacao) ?? null,
    responsavel_alvo_nome: responsible?.nome ?? null,
  };
}

/**
 * Both coordinates are needed. The comparison with null matters, as 0 is a valid latitude and
 * longitude that a test for truthiness would discard.
 */
const targetLocationOf = ({ latitude, longitude }: Target): ExecutionRecord['alvo_localizacao'] =>
  latitude === null || longitude === null
    ? { status: 'SEM_LOCALIZACAO' }
    : { status: 'COORDENADAS_CADASTRADAS', latitude, longitude, origem: 'CADASTRO' };

/**
 * A person can be in several teams, but the record has room for one, so the first team of the
 * portal link is taken. Without a team, both team fields are null.
 */
export function buildAssigneeFields(portal: Portal, designated: Account) {
  const team = portal.equipes.get(findPortalLink(designated, portal)?.equipes[0]?.equipe_id ?? '');
  return {
    usuario_id: designated.id,
    usuario_nome: designated.nome,
    designado_nome: designated.nome,
    equipe_id: team?.id ?? null,
    equipe_nome: team?.nome ?? null,
  };
}

/** The user who is mainly responsible for the target, as shown in the timeline; null if there is none. */
export const targetResponsibleOf = ({ responsavel_alvo_codigo, responsavel_alvo_nome }: ExecutionRecord) =>
  responsavel_alvo_nome && { codigo: responsavel_alvo_codigo, nome: responsavel_alvo_nome };

/**
 * Creates new collections on each call, so that executions don't share them. The epoch starts at 1
 * and reassignment raises it; the set of assignees starts with the first one and grows.
 */
const createPhoneSyncState = (designatedId: string): PhoneSyncState => ({
  chave_criacao: null,
  epoca: 1,
  designados: new Set([designatedId]),
  recibos: new Map(),
  pacotes: new Map(),
  bases: new Map(),
  envios_midia: [],
  respostas_offline: new Map(),
  versoes_conhecidas: new Map(),
});
