/** Schemas for targets: the places and clients that workers visit. */
import {
  choice,
  choiceOrUnknown,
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
  text,
  transform,
  withAliases,
  withDefault,
} from '../../text/data/schema';
import { automationOutcome, executionRef } from './automation';

export const RESPONSIBLE_ROLES = ['PRINCIPAL', 'CORRESPONSAVEL', 'APOIO'] as const;
export type ResponsibleRole = (typeof RESPONSIBLE_ROLES)[number];

const responsibleLink = transform(
  record({
    usuario_id: withAliases(id, 'id'),
    papel: choiceOrUnknown(RESPONSIBLE_ROLES, 'CORRESPONSAVEL'),
    nome: withDefault(required.text, ''),
    codigo_identificacao: withAliases(withDefault(required.text, null), 'codigo'),
    /** Code and name in one text. Some servers send the name only in this member. */
    identificacao_label: optional(required.text),
    vigente_ate: text(null),
  }),
  (link) => {
    const { nome, identificacao_label: label } = link;
    return nome || !label ? link : { ...link, nome: label, codigo_identificacao: null };
  },
);
export type TargetResponsibleLink = Infer<typeof responsibleLink>;

/** Only current links: if one that has ended were saved again, the user would be responsible once more. */
export const presentResponsibles = transform(list(responsibleLink), (links) =>
  links.filter(({ vigente_ate }) => vigente_ate === null),
);

/** Classification as a member of a target. */
export const targetClassification = record({ id: withAliases(id, 'nome'), nome: required.text, cor: text() });
export type TargetClassification = Infer<typeof targetClassification>;

const sentTarget = record({
  id,
  codigo_externo: text(),
  nome: text(),
  ativo: flag(true),
  descricao: text(null),
  cpf_cnpj: text(null),
  contato_nome: text(null),
  contato_telefone: text(null),
  endereco: text(null),
  numero: text(null),
  complemento: text(null),
  bairro: text(null),
  cidade: text(null),
  estado: text(null),
  cep: text(null),
  latitude: number(null),
  longitude: number(null),
  raio_tolerancia_metros: number(null),
  classificacao_ids: orNull(list(id)),
  classificacoes: list(targetClassification),
  responsaveis: orNull(presentResponsibles),
  responsavel_usuario_id: text(null),
  responsavel_nome: text(null),
  responsavel_codigo_identificacao: text(null),
  responsavel_apoio_usuario_id: text(null),
  responsavel_apoio_nome: text(null),
  responsavel_apoio_codigo_identificacao: text(null),
  equipe_id: text(null),
  equipe_nome: text(null),
  created_at: text(),
  updated_at: text(),
});

export const targetRecord = transform(sentTarget, (target) => ({
  ...target,
  classificacao_ids: target.classificacao_ids ?? target.classificacoes.map(({ id }) => id),
  responsaveis: target.responsaveis ?? buildResponsiblesFromOldFields(target),
}));
export type TargetRecord = Infer<typeof targetRecord>;

/** Older servers send two separate users instead of a list. */
function buildResponsiblesFromOldFields(target: Infer<typeof sentTarget>): TargetResponsibleLink[] {
  const principal = {
    papel: 'PRINCIPAL',
    usuario_id: target.responsavel_usuario_id,
    nome: target.responsavel_nome,
    codigo_identificacao: target.responsavel_codigo_identificacao,
  };
  const support = {
    papel: 'APOIO',
    usuario_id: target.responsavel_apoio_usuario_id,
    nome: target.responsavel_apoio_nome,
    codigo_identificacao: target.responsavel_apoio_codigo_identificacao,
  };
  return parse(presentResponsibles, [principal, support]) ?? [];
}

/** Request body of the target form. It replaces the whole target: missing members are emptied. */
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
  /** Current links. The server ends those that are missing. */
  responsaveis: Pick<TargetResponsibleLink, 'usuario_id' | 'papel'>[];
  /** Repeats the responsible users for older servers. */
  responsavel_usuario_id?: string | null;
  responsavel_apoio_usuario_id?: string | null;
}

/** Classification in the list on its own screen, with the number of its targets. */
export const classification = record({
  id,
  nome: text(),
  cor: text(),
  ativo: flag(true),
  alvos_ativos: number(),
  alvos_inativos: number(),
  alvos_vinculados: number(),
});
export type ClassificationRecord = Infer<typeof classification>;

const targetFilterOption = record({
  value: withAliases(id, 'id'),
  label: withAliases(text(), 'nome', 'value', 'id'),
  /** Code and name, for options that are users. */
  identificacao_label: optional(required.text),
});
export type TargetFilterOption = Infer<typeof targetFilterOption>;

/** Columns by which the server can sort a list of targets. */
export type TargetSortKey = 'codigo_externo' | 'nome' | 'cidade_estado' | 'ativo' | 'created_at';

/** Columns by which the server can sort the targets offered for a new execution. */
export type TargetChoiceSortKey = 'codigo_externo' | 'nome' | 'cidade_estado' | 'responsaveis';

/** Filter options for a list of targets: only values of targets that the user may see. */
export const targetFilterOptions = record({
  classificacoes: list(targetFilterOption),
  responsaveis: list(targetFilterOption),
  responsaveis_principais: list(targetFilterOption),
  responsaveis_apoio: list(targetFilterOption),
  cidades: list(targetFilterOption),
  ufs: list(targetFilterOption),
  /** If missing, the options are active and inactive. */
  status: optional(list(targetFilterOption)),
  /** Whether the user may see targets for which nobody is responsible. */
  can_filter_without_responsibles: flag(),
  /** For each filter, whether some targets have no value. */
  empty_options: orDefaults(
    record({
      sem_classificacao: flag(),
      sem_responsaveis: flag(),
      sem_responsavel_principal: flag(),
      sem_responsavel_apoio: flag(),
      sem_cidade: flag(),
      sem_uf: flag(),
    }),
  ),
});
export type TargetFilterOptions = Infer<typeof targetFilterOptions>;

/**
 * User who can be made responsible for a target. `selecionavel` is false for linked users whom the current user may not
 * change.
 */
export const responsibleCandidate = record({
  id,
  nome: text(),
  codigo_identificacao: withAliases(text(null), 'codigo'),
  identificacao_label: text(),
  selecionavel: flag(true),
});
export type ResponsibleCandidate = Infer<typeof responsibleCandidate>;

const attachmentType = choice(['FOTO', 'ARQUIVO'], 'ARQUIVO');
export type AttachmentType = Infer<typeof attachmentType>;

export const targetAttachment = record({
  id,
  tipo: attachmentType,
  nome_original: text(),
  tamanho_bytes: number(),
  created_at: text(),
});
export type TargetAttachment = Infer<typeof targetAttachment>;

/** If one of the three is missing, no limit is shown or enforced. */
export const targetAttachmentLimits = record({
  quantidade_ativa: required.number,
  quantidade_max: required.number,
  tamanho_maximo_mb: required.number,
});
export type TargetAttachmentLimits = Infer<typeof targetAttachmentLimits>;

/** Change of one field, in texts that are ready to show. */
const targetFieldChange = record({
  /** For responsible users: `responsaveis.` and their role. */
  campo: text(),
  label: text(),
  valor_anterior: text(null),
  valor_novo: text(null),
});
export type TargetFieldChange = Infer<typeof targetFieldChange>;

const namedAttachment = record({ tipo: attachmentType, nome_arquivo: withDefault(required.text, 'Anexo') });

const TARGET_EVENT_TYPES = [
  'ALVO_CRIADO',
  'ALVO_ALTERADO',
  'FOTO_ADICIONADA',
  'ARQUIVO_ADICIONADO',
  'ANEXOS_ADICIONADOS',
  'ANEXO_REMOVIDO',
  'AUTOMACAO_APOS_FINALIZACAO',
] as const;
export type TargetEventType = (typeof TARGET_EVENT_TYPES)[number];

/** Entry in a target's history. Each type fills only some of the members. */
export const targetEvent = record({
  id,
  /** Null for a type that this version doesn't know. */
  tipo: choice(TARGET_EVENT_TYPES, null),
  ocorrido_em: text(),
  ator: orDefaults(record({ nome: text() })),
  /** SISTEMA for changes by the platform's staff. */
  ator_tipo: choice(['USUARIO', 'SISTEMA'], 'USUARIO'),
  origem: choice(['MANUAL', 'IMPORTACAO', 'API'], 'MANUAL'),
  alteracoes: list(targetFieldChange),
  anexo: orDefaults(namedAttachment),
  anexos: list(namedAttachment),
  acoes: list(automationOutcome),
  efetuado_por_execucao: orNull(executionRef),
});
export type TargetEvent = Infer<typeof targetEvent>;

/** Position of an address, if the geocoding service knows it. */
export const geocodingResponse = orDefaults(
  record({
    found: flag(true),
    point: orNull(record({ latitude: number(null), longitude: number(null) })),
    /** Source of the map data, to be shown with the position. */
    attribution: text(),
  }),
);
export type GeocodingResponse = Infer<typeof geocodingResponse>;
