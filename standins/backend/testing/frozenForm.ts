import type { ExecutionRecord } from '../../../src/form/records/executionRecords';
import { type FormSnapshot, parseFormSnapshot } from '../../../src/form/records/formRecords';

/**
 * Aliases of members in received forms. They are left out, as they would bring back the values from before a change.
 */
const MEMBER_ALIASES = ['perguntas', 'opcoes', 'regras', 'tipo_codigo'];

/** Changes the form of this execution alone, as if it had been created from another form. */
export function changeFrozenForm(record: ExecutionRecord, change: (form: FormSnapshot) => void): void {
  const text = JSON.stringify(parseFormSnapshot(record.formulario_snapshot), (name, value) =>
    MEMBER_ALIASES.includes(name) ? undefined : value,
  );
  const form = JSON.parse(text) as FormSnapshot;
  change(form);
  record.formulario_snapshot = form;
}
