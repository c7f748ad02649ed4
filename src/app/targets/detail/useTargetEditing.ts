import { useState } from 'react';
import { errorText } from '../../../client/errors';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { SAVED_TARGET } from '../form/savedTarget';
import { useCatalogueRenewal } from '../phone/useCatalogueRenewal';
import { useTargetDetailKeys } from './detailQueries';

/** Editing the target on its own page. Why a save failed stands there, too, until it is closed or succeeds. */
export function useTargetEditing(targetId: string) {
  const { detail } = useTargetDetailKeys(targetId);
  const { renewAfterChange } = useCatalogueRenewal();
  const records = useRecordChanges({
    endpoint: '/alvos',
    record: targetRecord,
    ...SAVED_TARGET,
    shownAt: detail,
    changes: 'target',
    onChanged: renewAfterChange,
  });
  const [failureText, setFailureText] = useState('');

  async function save(values: TargetSave): Promise<TargetRecord | undefined> {
    try {
      const saved = await records.save(values);
      setFailureText('');
      return saved;
    } catch (failure) {
      setFailureText(errorText(failure));
      throw failure;
    }
  }

  return { records: { ...records, save }, failureText, dismissFailure: () => setFailureText('') };
}
