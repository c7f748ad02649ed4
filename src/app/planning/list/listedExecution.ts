import type { ExecutionSummary } from '../../../form/records/executionRecords';

/** Servers differ in what they call the ids of an execution's target and form. */
export type SentExecution = Omit<ExecutionSummary, 'alvo_id' | 'formulario_id'> &
  Partial<
    Record<
      'alvo_id' | 'local_id' | 'target_id' | 'formulario_id' | 'formulario_modelo_id' | 'form_id',
      string
    >
  >;

/** A row of the planners' list under the names by which its filters and its editor know it. */
export function listedExecution(sent: SentExecution): ExecutionSummary {
  return {
    ...sent,
    alvo_id: sent.alvo_id || sent.local_id || sent.target_id || '',
    formulario_id: sent.formulario_id || sent.formulario_modelo_id || sent.form_id || '',
  };
}
