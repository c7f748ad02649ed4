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

/** Target that is offered for new executions, by the server or from the phone's copy. */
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
  /** Missing if all listed targets can be chosen. */
  selecionavel: optional(required.flag),
  indisponibilidade: optional(record({ mensagem: text() })),
  /** Worker who would get the execution, if the server decides that. */
  executor_resolvido: optional(record({ identificacao_label: withAliases(text(), 'nome') })),
});
export type TargetChoice = Infer<typeof targetChoice>;

/** Filter options, which are sent with each page of targets. */
export const targetChoicePageFilters = record({ filter_options: orNull(targetFilterOptions) });
