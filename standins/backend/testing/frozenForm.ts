import type { ExecutionRecord } from '../../../src/form/records/executionRecords';
import { type FormSnapshot, parseFormSnapshot } from '../../../src/form/records/formRecords';

/** What they held is under the first names once a form was read, and would outlive a change to it. */
const OTHER_NAMES = ['perguntas', 'opcoes', 'regras', 'tipo_codigo'];

/** As if this execution alone had been created from another form. */
export function changeFrozenForm(record: ExecutionRecord, change: (form: FormSnapshot) => void): void {
  const text = JSON.stringify(parseFormSnapshot(record.formulario_snapshot), (name, value) =>
    OTHER_NAMES.includes(name) ? undefined : value,
  );
  const form = JSON.parse(text) as FormSnapshot;
  change(form);
  record.formulario_snapshot = form;
}
