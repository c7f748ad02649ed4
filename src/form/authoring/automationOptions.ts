/** Forms, classifications, users and groups of a Portal that automations can refer to. */
import { type Infer, id, list, record, text } from '../../text/data/schema';

/** Forms, classifications and users to choose from, also when a form is imported. */
export const referenceOptions = record({
  formularios: list(record({ id, codigo: text(), nome: text() })),
  classificacoes: list(record({ id, nome: text() })),
  usuarios: list(
    record({
      id,
      nome: text(),
      identificacao_label: text(),
      /** Forms that the user may execute. */
      formulario_ids: list(id),
    }),
  ),
});
export type ReferenceOptions = Infer<typeof referenceOptions>;

/** Forms whose executions must all be finished before the next execution is created. */
const convergenceGroup = record({
  id,
  nome: text(),
  /** Forms that the next execution may use; an empty list allows any. */
  formulario_destino_ids: list(id),
  participantes: list(record({ id, destino_id: text() })),
});
export type ConvergenceGroup = Infer<typeof convergenceGroup>;

export const automationOptions = record({
  ...referenceOptions.members,
  grupos_convergencia: list(convergenceGroup),
  /** Every saved action of the Portal that creates an execution. */
  acoes_criar_execucao: list(
    record({
      formulario_origem_id: id,
      formulario_origem_codigo: text(),
      formulario_origem_nome: text(),
      formulario_destino_id: text(),
      convergencia_grupo_id: text(),
      convergencia_grupo_nome: text(),
    }),
  ),
});
export type AutomationOptions = Infer<typeof automationOptions>;
