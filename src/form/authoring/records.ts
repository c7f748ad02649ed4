/** Forms as whoever builds them reads them; what a form asks stands in `formRecords.ts`. */
import {
  choice,
  flag,
  type Infer,
  id,
  list,
  number,
  openChoice,
  orDefaults,
  record,
  text,
  transform,
  union,
  withAliases,
} from '../../text/data/schema';
import { GEOLOCATION_MODES, questionType } from '../records/formRecords';

/** Of forms, and of items too. */
export const category = record({ id, nome: text(), ativo: flag(true) });
export type CategoryRecord = Infer<typeof category>;

/** Who may execute a form: everybody, the people of some teams, or some people. */
const VISIBILITY_TYPES = ['TODOS', 'ESTRUTURAS_ESPECIFICAS', 'USUARIOS_ESPECIFICOS'] as const;
export const visibilityType = choice(VISIBILITY_TYPES, 'TODOS');
export type VisibilityType = Infer<typeof visibilityType>;

/** The members that are saved with the form itself. */
const formSettings = record({
  /** Unique in its Portal. */
  codigo: text(),
  nome: text(),
  descricao: text(null),
  categoria_id: text(),
  ativo: flag(true),
  geolocalizacao_modo: openChoice(GEOLOCATION_MODES, 'NAO_EXIGE'),
  mostrar_pontuacao: flag(true),
  exige_revisao_superior: flag(),
  dispensar_revisao_quando_executor_revisor: flag(),
});
export type FormSettings = Infer<typeof formSettings>;

export const formRecord = record({
  ...formSettings.members,
  id,
  visibilidade_tipo: visibilityType,
  /** Changes with the settings only, not with sections and questions. */
  updated_at: text(),
});
export type FormRecord = Infer<typeof formRecord>;

/** What the server says of a new form. */
export const createdForm = union(
  transform(record({ form: formRecord }), ({ form }) => form),
  formRecord,
);

/** What it says of a saved change. */
export const savedForm = record({ pendingExecutions: orDefaults(record({ total: number() })) });
export type SavedForm = Infer<typeof savedForm>;

/** How many executions were cancelled with a form, and how many are too far on for that. */
export const cancelledExecutions = record({
  canceled: withAliases(number(), 'canceladas'),
  ignored: withAliases(number(), 'ignoradas'),
});

export const formListItem = record({
  ...formRecord.members,
  categoria_nome: text(),
  /** Null where the server doesn't say. */
  tem_pontuacao: flag(null),
  execucoes_total: number(),
  execucoes_pendentes: number(),
  execucoes_em_andamento: number(),
  execucoes_finalizadas: number(),
  execucoes_canceladas: number(),
});
export type FormListItem = Infer<typeof formListItem>;

export const formVisibility = record({
  /** Null where the server doesn't say. */
  visibilidade_tipo: openChoice(VISIBILITY_TYPES, null),
  /** Kept under every type, as the people are. */
  estruturas: list(record({ id })),
  usuarios: list(record({ usuario_id: id })),
});
export type FormVisibility = Infer<typeof formVisibility>;

export const visibilityUserOption = record({
  id,
  nome: text(),
  codigo_identificacao: text(),
  email: text(),
});
export type VisibilityUserOption = Infer<typeof visibilityUserOption>;

export const offeredQuestionType = record({
  id,
  codigo: questionType,
  /** A sentence that explains it. */
  descricao: text(),
});
export type QuestionTypeRecord = Infer<typeof offeredQuestionType>;
