import { targetRecord } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import { useRecordChanges } from '../../core/saving/useRecordChanges';
import { findMadeTarget, SAVED_TARGET } from '../form/savedTarget';
import { useCatalogueRenewal } from '../phone/useCatalogueRenewal';

/** Creates, edits and deactivates targets, in the administrators' list and on phones. */
export function useTargetChanges() {
  const { renewAfterChange } = useCatalogueRenewal();
  return useRecordChanges({
    endpoint: '/alvos',
    record: targetRecord,
    ...SAVED_TARGET,
    findMade: findMadeTarget,
    changes: 'target',
    onChanged: renewAfterChange,
    removal: {
      title: 'Confirmar inativação',
      subject: ({ codigo_externo, nome }) => codeAndNameOrDash(codigo_externo, nome),
      message: () => 'O registro será inativado e deixará de aparecer para novas operações.',
    },
  });
}

export type TargetChanges = ReturnType<typeof useTargetChanges>;
