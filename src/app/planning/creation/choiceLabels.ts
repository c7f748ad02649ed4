/*
 * Turns executor and form records into labels and into the value and label pairs of selects, with
 * a dash where no text is left.
 */
import type { ExecutorChoice, FormChoice } from '../../../form/records/planningRecords';

/** Returns "LJ014 - Centro", or only one of them if the other is empty. */
export function codeAndName(code: string | null, name: string): string {
  // A missing or blank part is filtered out before joining, so no stray separator remains.
  return [code?.trim(), name.trim()].filter(Boolean).join(' - ');
}

export const formatExecutorLabel = ({ identificacao_label, codigo_identificacao, nome }: ExecutorChoice) =>
  identificacao_label || codeAndName(codigo_identificacao, nome);

export const toExecutorOption = (person: ExecutorChoice) => ({
  value: person.id,
  label: formatExecutorLabel(person) || '—',
});

export const toFormOption = ({ formulario_id, nome }: FormChoice) => ({
  value: formulario_id,
  label: nome.trim() || '-',
});
