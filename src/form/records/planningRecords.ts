/** What is offered to whoever plans executions, and what the server says of their plans. */
import {
  choice,
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  record,
  required,
  text,
  transform,
  withAliases,
} from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';
import { geolocationMode } from './formRecords';

/** A target by its name alone, for whoever plans an execution anew. */
export const targetName = record({ id, nome: text(), codigo_externo: text() });

/** A form of which executions can be created. */
export const formChoice = record({
  formulario_id: withAliases(id, 'id'),
  nome: text(),
  geolocalizacao_modo: geolocationMode,
});
export type FormChoice = Infer<typeof formChoice>;

/** Somebody who can be sent. */
export const executorChoice = record({
  id: withAliases(id, 'usuario_id'),
  usuario_id: withAliases(id, 'id'),
  nome: withAliases(text(), 'usuario_nome'),
  codigo_identificacao: withAliases(text(null), 'codigo'),
  /** Code and name, where the server has put them together. */
  identificacao_label: text(),
});
export type ExecutorChoice = Infer<typeof executorChoice>;

export const executorChoices = orDefaults(record({ items: list(executorChoice) }));

const SCOPES = ['PROPRIAS', 'EQUIPE', 'TODAS'] as const;
export type PlanningScope = (typeof SCOPES)[number];

/** Whose executions somebody may list, and whose are listed at first: their own, if nothing else is allowed. */
export const scopeOffer = transform(
  orDefaults(record({ recommended: choice(SCOPES, null), allowed: list(required.choice(SCOPES)) })),
  ({ recommended, allowed }) => {
    const [first = 'PROPRIAS'] = allowed;
    const initial = recommended && allowed.includes(recommended) ? recommended : first;
    return { initial, allowed: allowed.length > 0 ? allowed : [first] };
  },
);
export type ScopeOffer = Infer<typeof scopeOffer>;

/** Why nothing is created for one of the targets; not every server says for which. */
const batchFailure = record({
  alvo_id: text(),
  alvo_codigo: text(),
  alvo_nome: text(),
  erro_mensagem: text(),
});
export type BatchFailure = Infer<typeof batchFailure>;

/** What would become of a batch. */
export const batchPreview = record({
  /** A filter may find others by now than when it was chosen. */
  total_alvos: optional(required.number),
  total_validos: number(),
  total_falhas: number(),
  falhas: list(batchFailure),
  /** There are more than are listed. */
  falhas_truncadas: flag(),
});

export const batchResult = orDefaults(
  record({
    /** Some servers only count what went wrong. */
    total_criados: optional(required.number),
    total_falhas: number(),
    status: text(),
    /** The batch had been created before, and its response was lost. */
    reutilizado: flag(),
    /** Not every server names them. */
    falhas: list(batchFailure),
  }),
);
export type BatchResult = Required<Infer<typeof batchResult>>;

/** What became of each execution that was to be cancelled. */
export const batchCancelResult = record({
  nao_canceladas: optional(required.number),
  items: list(record({ id, numero_execucao: executionNumber, sucesso: flag(true), motivo_recusa: text() })),
});
export type BatchCancelResult = Infer<typeof batchCancelResult>;
