import {
  alsoCalled,
  type Description,
  flag,
  id,
  list,
  needed,
  number,
  optional,
  orNull,
  type Read,
  record,
  text,
} from '../../text/data/door';
import {
  presentResponsibles,
  type TargetResponsibleLink,
  targetClassification,
  targetFilterOptions,
} from './target';

type Responsible = Omit<TargetResponsibleLink, 'vigente_ate'>;
const responsaveis: Description<Responsible[]> = presentResponsibles;

/** A target as it is offered for new executions, whoever offers it: the server's lists, or the phone's own copy. */
export const targetChoice = record({
  id,
  codigo_externo: alsoCalled(text(null), 'codigo'),
  nome: text(),
  ativo: flag(true),
  cidade: text(null),
  estado: alsoCalled(text(null), 'uf'),
  latitude: number(null),
  longitude: number(null),
  responsavel_usuario_id: text(null),
  responsavel_apoio_usuario_id: text(null),
  classificacoes: list(targetClassification),
  responsaveis,
  /** Absent where everything that is listed can be chosen. */
  selecionavel: optional(needed.flag),
  indisponibilidade: optional(record({ mensagem: text() })),
  /** Who would get the execution, where the server decides. */
  executor_resolvido: optional(record({ identificacao_label: alsoCalled(text(), 'nome') })),
});
export type TargetChoice = Read<typeof targetChoice>;

/** What a page of them brings along. */
export const besideTargetChoices = record({ filter_options: orNull(targetFilterOptions) });
