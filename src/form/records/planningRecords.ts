/** What planners can choose for new executions, and the server's responses to their plans. */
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

/** A target with only its name and code, offered when an execution is edited. */
export const targetName = record({ id, nome: text(), codigo_externo: text() });

/** A form that can be chosen for new executions. */
export const formChoice = record({
  formulario_id: withAliases(id, 'id'),
  nome: text(),
  geolocalizacao_modo: geolocationMode,
});
export type FormChoice = Infer<typeof formChoice>;

/** A user who can be chosen to carry out an execution. */
export const executorChoice = record({
  id: withAliases(id, 'usuario_id'),
  usuario_id: withAliases(id, 'id'),
  nome: withAliases(text(), 'usuario_nome'),
  codigo_identificacao: withAliases(text(null), 'codigo'),
  /** Code and name in one text, if the server combines them. */
  identificacao_label: text(),
});
export type ExecutorChoice = Infer<typeof executorChoice>;

export const executorChoices = orDefaults(record({ items: list(executorChoice) }));

const SCOPES = ['PROPRIAS', 'EQUIPE', 'TODAS'] as const;
export type PlanningScope = (typeof SCOPES)[number];

/** Whose executions a user may list, and whose are listed at first. Falls back to the user's own. */
export const scopeOffer = transform(
  orDefaults(record({ recommended: choice(SCOPES, null), allowed: list(required.choice(SCOPES)) })),
  ({ recommended, allowed }) => {
    const [first = 'PROPRIAS'] = allowed;
    const initial = recommended && allowed.includes(recommended) ? recommended : first;
    return { initial, allowed: allowed.length > 0 ? allowed : [first] };
  },
);
export type ScopeOffer = Infer<typeof scopeOffer>;

/** Why no execution is created for one of the targets; some servers don't say for which. */
const batchFailure = record({
  alvo_id: text(),
  alvo_codigo: text(),
  alvo_nome: text(),
  erro_mensagem: text(),
});
export type BatchFailure = Infer<typeof batchFailure>;

/** Expected result of creating a batch of executions. */
export const batchPreview = record({
  /** Number of targets that the filter finds now; may differ from when it was chosen. */
  total_alvos: optional(required.number),
  total_validos: number(),
  total_falhas: number(),
  falhas: list(batchFailure),
  /** There are more failures than `falhas` lists. */
  falhas_truncadas: flag(),
});

export const batchResult = orDefaults(
  record({
    /** Missing if the server only counts failures. */
    total_criados: optional(required.number),
    total_falhas: number(),
    status: text(),
    /** An earlier request already created the batch, but its response was lost. */
    reutilizado: flag(),
    /** Empty if the server only counts the failures. */
    falhas: list(batchFailure),
  }),
);
export type BatchResult = Required<Infer<typeof batchResult>>;

/** Result for each execution that was to be cancelled. */
export const batchCancelResult = record({
  nao_canceladas: optional(required.number),
  items: list(record({ id, numero_execucao: executionNumber, sucesso: flag(true), motivo_recusa: text() })),
});
export type BatchCancelResult = Infer<typeof batchCancelResult>;
