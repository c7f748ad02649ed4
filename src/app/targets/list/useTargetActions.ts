/*
 * Binds the general saving of records to targets: the endpoint, the schema of a record, how a
 * created target is found, and the texts for deactivation. After a change, `updateAfterChange`
 * updates the targets kept for offline use.
 */
import { targetRecord } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { findCreatedTarget, TARGET_SAVE_OPTIONS } from '../form/targetSaving';
import { useOfflineTargetsUpdate } from '../phone/useOfflineTargetsUpdate';

/** Creates, edits and deactivates targets, in the administrators' list and on phones. */
export function useTargetActions() {
  const { updateAfterChange } = useOfflineTargetsUpdate();
  // Members written after the spread win over members of the same name in `TARGET_SAVE_OPTIONS`.
  return useRecordActions({
    endpoint: '/alvos',
    record: targetRecord,
    ...TARGET_SAVE_OPTIONS,
    findMade: findCreatedTarget,
    changes: 'target',
    onChanged: updateAfterChange,
    removal: {
      title: 'Confirmar inativação',
      subject: ({ codigo_externo, nome }) => codeAndNameOrDash(codigo_externo, nome),
      message: () => 'O registro será inativado e deixará de aparecer para novas operações.',
    },
  });
}

export type TargetActions = ReturnType<typeof useTargetActions>;
