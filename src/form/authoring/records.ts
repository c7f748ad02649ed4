/** Forms as the form builder lists and saves them; sections and questions are in `formRecords.ts`. */
import {
  choice,
  choiceOrUnknown,
  flag,
  type Infer,
  id,
  list,
  number,
  orDefaults,
  record,
  text,
  transform,
  union,
  withAliases,
} from '../../text/data/schema';
import { GEOLOCATION_MODES, questionType } from '../records/formRecords';

export const category = record({ id, nome: text(), ativo: flag(true) });
export type CategoryRecord = Infer<typeof category>;

/** Who may execute a form: all users, those of some teams, or single users. */
const VISIBILITY_TYPES = ['TODOS', 'ESTRUTURAS_ESPECIFICAS', 'USUARIOS_ESPECIFICOS'] as const;
export const visibilityType = choice(VISIBILITY_TYPES, 'TODOS');
export type VisibilityType = Infer<typeof visibilityType>;

/** Settings that are saved with the form itself, not with its sections and questions. */
const formSettings = record({
  /** Unique in the Portal. */
  codigo: text(),
  nome: text(),
  descricao: text(null),
  categoria_id: text(),
  ativo: flag(true),
  geolocalizacao_modo: choiceOrUnknown(GEOLOCATION_MODES, 'NAO_EXIGE'),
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

/** Response after creating a form. Some servers wrap the form in a member `form`. */
export const createFormResponse = union(
  transform(record({ form: formRecord }), ({ form }) => form),
  formRecord,
);

/** Response after saving a form, with the number of its pending executions. */
export const saveFormResponse = record({ pendingExecutions: orDefaults(record({ total: number() })) });
export type SaveFormResponse = Infer<typeof saveFormResponse>;

/** Number of executions that were cancelled with a form, and of those that couldn't be cancelled any more. */
export const cancelledExecutions = record({
  canceled: withAliases(number(), 'canceladas'),
  ignored: withAliases(number(), 'ignoradas'),
});

export const formListItem = record({
  ...formRecord.members,
  categoria_nome: text(),
  /** Null for servers that don't send this member. */
  tem_pontuacao: flag(null),
  execucoes_total: number(),
  execucoes_pendentes: number(),
  execucoes_em_andamento: number(),
  execucoes_finalizadas: number(),
  execucoes_canceladas: number(),
});
export type FormListItem = Infer<typeof formListItem>;

export const formVisibility = record({
  /** Null for servers that don't send this member. */
  visibilidade_tipo: choiceOrUnknown(VISIBILITY_TYPES, null),
  /** `estruturas` and `usuarios` are both kept, although `visibilidade_tipo` uses only one of them. */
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
  /** Explains the question type in a sentence. */
  descricao: text(),
});
export type QuestionTypeRecord = Infer<typeof offeredQuestionType>;
