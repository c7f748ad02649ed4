import type { ExecutionRecord } from '../../../src/form/records/executionRecords';
import type { PreparationContext } from '../../../src/form/records/uploadRecords';
import type { Execution } from '../data/executions';
import { digestOf } from './digest';
import { formDigest } from './frozenFormFacts';

/** Digest of form, target, worker and team. The phone's copy is valid as long as it stays the same. */
export const assignmentDigest = ({ formulario_id, alvo_id, usuario_id, equipe_id }: ExecutionRecord) =>
  digestOf({ formulario_id, alvo_id, usuario_id, equipe_id });

export const buildPreparationContext = ({ record, campo }: Execution): PreparationContext => ({
  kind: 'tovalin.mobile.preparation',
  version: 1,
  epoch: campo.epoca,
  snapshot_digest: formDigest(record.formulario_snapshot),
  assignment_digest: assignmentDigest(record),
});
