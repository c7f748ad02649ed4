/*
 * Configures the shared hook for changing records so that it works on targets. It supplies the
 * endpoint, the record's schema, the search for a created target and the wording of the
 * deactivation dialog, and has the phone's copy of the targets updated after a change.
 */
import { targetRecord } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import { useRecordChanges } from '../../core/saving/useRecordChanges';
import { findCreatedTarget, TARGET_SAVE_OPTIONS } from '../form/targetSaving';
import { usePhoneTargetsCopyUpdate } from '../phone/usePhoneTargetsCopyUpdate';

/** Creates, edits and deactivates targets, in the administrators' list and on phones. */
export function useTargetChanges() {
  const { updateAfterChange } = usePhoneTargetsCopyUpdate();
  // The order matters if `TARGET_SAVE_OPTIONS` ever gets a member named here: the later one,
  // written out below, wins.
  return useRecordChanges({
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

export type TargetChanges = ReturnType<typeof useTargetChanges>;
