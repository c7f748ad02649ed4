import {
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orNull,
  record,
  required,
  type Schema,
  text,
  withAliases,
} from '../../text/data/schema';
import {
  presentResponsibles,
  type TargetResponsibleLink,
  targetClassification,
  targetFilterOptions,
} from './target';

type Responsible = Omit<TargetResponsibleLink, 'vigente_ate'>;
const responsaveis: Schema<Responsible[]> = presentResponsibles;

/** A target as it is offered for new executions, whoever offers it: the server's lists, or the phone's own copy. */
export const targetChoice = record({
  id,
  codigo_externo: withAliases(text(null), 'codigo'),
  nome: text(),
  ativo: flag(true),
  cidade: text(null),
  estado: withAliases(text(null), 'uf'),
  latitude: number(null),
  longitude: number(null),
  responsavel_usuario_id: text(null),
  responsavel_apoio_usuario_id: text(null),
  classificacoes: list(targetClassification),
  responsaveis,
  /** Absent where everything that is listed can be chosen. */
  selecionavel: optional(required.flag),
  indisponibilidade: optional(record({ mensagem: text() })),
  /** Who would get the execution, where the server decides. */
  executor_resolvido: optional(record({ identificacao_label: withAliases(text(), 'nome') })),
});
export type TargetChoice = Infer<typeof targetChoice>;

/** What a page of them brings along. */
export const besideTargetChoices = record({ filter_options: orNull(targetFilterOptions) });
