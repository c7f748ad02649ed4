/**
 * A form as the server sends it: sections of questions with their options and conditional rules.
 *
 * Editable forms are changed in the form builder. Each execution has a snapshot of its form, which never changes:
 * digests are computed from it, so it is kept as sent (`RawFormSnapshot`) and parsed by `parseFormSnapshot` when it is
 * used.
 */
import { memoiseByObject } from '../../text/data/memoiseByObject';
import {
  choice,
  choiceOrUnknown,
  dictionary,
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  parse,
  record,
  required,
  type Schema,
  text,
  unchecked,
  withAliases,
} from '../../text/data/schema';

export const questionType = choice(
  [
    'TEXTO_CURTO',
    'TEXTO_LONGO',
    'NUMERO',
    'NOTA',
    'SIM_NAO',
    'LISTA_SUSPENSA',
    'ESCOLHA_UNICA',
    'MULTIPLA_ESCOLHA',
    'DATA',
    'HORA',
    'FOTO',
    'ASSINATURA',
    'ARQUIVO',
    'DESCONHECIDO',
  ],
  'DESCONHECIDO',
);
/** Unknown types of newer servers become DESCONHECIDO: such a question is shown, but can't be answered. */
export type QuestionTypeCode = Infer<typeof questionType>;
/** Types that can be added to a form and answered. */
export type KnownQuestionType = Exclude<QuestionTypeCode, 'DESCONHECIDO'>;

export const GEOLOCATION_MODES = ['NAO_EXIGE', 'EXIGE_FINALIZACAO', 'EXIGE_INICIO_E_FINALIZACAO'] as const;
export const geolocationMode = choice(GEOLOCATION_MODES, 'NAO_EXIGE');
export type GeolocationMode = Infer<typeof geolocationMode>;

export const RULE_OPERATORS = ['EQ', 'NE', 'GT', 'GTE', 'LT', 'LTE'] as const;
export type RuleOperator = (typeof RULE_OPERATORS)[number];

export type RuleAction =
  | 'MOSTRAR_PERGUNTA'
  | 'OCULTAR_PERGUNTA'
  | 'OBRIGAR_PERGUNTA'
  | 'DESOBRIGAR_PERGUNTA'
  | 'MOSTRAR_SECAO'
  | 'OCULTAR_SECAO';

export type AllowedFileGroup = 'PDF' | 'DOCUMENTOS' | 'PLANILHAS' | 'TEXTO' | 'XML' | 'IMAGENS';

/** Values of `AllowedFileGroup`, perhaps also unknown ones. If the list is missing, the default categories apply. */
const fileCategories: Schema<string[] | undefined> = {
  parse: (sent) => (Array.isArray(sent) ? parse(list(required.text), sent) : undefined),
};

/**
 * Schemas for the parts of a form. `inUse` is the schema of `ativa`: an item without this member is inactive in an
 * editable form, but active in a snapshot.
 */
function createFormSchemas(inUse: Schema<boolean>) {
  const item = {
    id,
    /** Only in snapshots: the item's id in the editable form (`id_original`) and in the snapshot. */
    id_original: optional(id),
    snapshot_id: optional(id),
    deleted_at: optional(text(null)),
    ativa: inUse,
    updated_at: optional(text()),
  };
  const option = record({ ...item, descricao: text(), ordem: number(), pontuacao: number(null) });
  const rule = record({
    ...item,
    id: text(),
    ativa: flag(true),
    nome: text(null),
    descricao: text(null),
    tipo_condicao: choiceOrUnknown(['OPCAO', 'NUMERICO'], 'OPCAO'),
    opcao_origem_id: text(null),
    operador_comparacao: choiceOrUnknown(RULE_OPERATORS, null),
    valor_comparacao: number(null),
    /** A `RuleAction`, or an unknown action, which has no effect. */
    tipo_acao: text(),
    pergunta_destino_id: text(null),
    secao_destino_id: text(null),
    opcao_origem_snapshot_id: optional(text(null)),
    pergunta_origem_id: optional(text(null)),
    pergunta_origem_snapshot_id: optional(text(null)),
    pergunta_destino_snapshot_id: optional(text(null)),
    secao_destino_snapshot_id: optional(text(null)),
  });
  const question = record({
    ...item,
    tipo_pergunta_id: optional(id),
    tipo_pergunta_codigo: withAliases(questionType, 'tipo_codigo'),
    titulo: text(),
    descricao: text(null),
    ordem: number(),
    peso: number(),
    /** Takes precedence over `peso`. */
    pergunta_peso: optional(required.number),
    obrigatoria: flag(),
    permite_observacao: flag(),
    pontua: flag(),
    exibir_no_pdf: flag(true),
    valor_padrao: text(null),
    imagem_ilustrativa_caminho: text(null),
    nota_maxima: number(null),
    /** No default, as a rating without these three members accepts four decimal places. */
    nota_modo_entrada: optional(text()),
    nota_permite_decimal: optional(required.flag),
    nota_casas_decimais: optional(required.number),
    classificacao_descricao_minima: text(null),
    classificacao_descricao_maxima: text(null),
    /** If missing, snapshots accept negative numbers, but editable forms don't. */
    permite_negativo: optional(required.flag),
    permite_zero: flag(true),
    valor_minimo: number(null),
    valor_maximo: number(null),
    exige_foto: flag(),
    minimo_fotos: number(),
    /** 0 means no limit. */
    maximo_fotos: number(),
    maximo_arquivos: number(1),
    tamanho_maximo_mb: number(10),
    tipos_permitidos: fileCategories,
    /** Only in reports: false if rules hide the question for the given answers. */
    aplicavel: optional(required.flag),
    options: withAliases(list(option), 'opcoes'),
    rules: withAliases(list(rule), 'regras'),
  });
  const section = record({
    ...item,
    nome: text(),
    descricao: text(null),
    ordem: number(),
    peso: number(),
    nova_pagina: flag(),
    aplicavel: optional(required.flag),
    questions: withAliases(list(question), 'perguntas'),
  });
  return { option, rule, question, section };
}

export const editableForm = createFormSchemas(flag());
export const snapshotForm = createFormSchemas(flag(true));

export type FormOption = Infer<typeof editableForm.option>;
export type FormRule = Infer<typeof editableForm.rule>;
export type FormQuestion = Infer<typeof editableForm.question>;
export type FormSection = Infer<typeof editableForm.section>;

/** The form snapshot of an execution as it was sent, not parsed. */
export const rawFormSnapshot = dictionary(unchecked);
export type RawFormSnapshot = Infer<typeof rawFormSnapshot>;

export const formSnapshot = record({
  snapshot_schema_version: number(),
  formulario: orDefaults(
    record({ id: text(), nome: text(), geolocalizacao_modo: geolocationMode, mostrar_pontuacao: flag(true) }),
  ),
  secoes: list(snapshotForm.section),
});
export type FormSnapshot = Infer<typeof formSnapshot>;

// memoised, as a thousand executions may share one form
const parseSnapshotOnce = memoiseByObject(
  (sent: RawFormSnapshot) => parse(formSnapshot, sent) as FormSnapshot,
);
const parseSectionsOnce = memoiseByObject((sent: unknown[]) => parse(list(snapshotForm.section), sent) ?? []);

const NO_FORM: RawFormSnapshot = {};

/** Executions that were never opened may lack their snapshot: the result is a form without questions. */
export const parseFormSnapshot = (sent: RawFormSnapshot | null): FormSnapshot =>
  parseSnapshotOnce(sent ?? NO_FORM);

/** Parses sections that are sent without their form. */
export const parseSnapshotSections = (sent: unknown): FormSection[] =>
  Array.isArray(sent) ? parseSectionsOnce(sent) : [];
