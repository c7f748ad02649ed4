import { useState } from 'react';
import { errorText } from '../../../client/errors';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { TARGET_SAVE_OPTIONS } from '../form/targetSaving';
import { useOfflineTargetsUpdate } from '../phone/useOfflineTargetsUpdate';
import { useTargetDetailQueryKeys } from './detailQueries';

/**
 * Edits the target on its own page. The error of a failed save stays visible until it is closed or newer data arrives,
 * as perhaps only the response got lost.
 */
export function useTargetEditing(target: TargetRecord) {
  const { detail } = useTargetDetailQueryKeys(target.id);
  const { updateAfterChange } = useOfflineTargetsUpdate();
  const records = useRecordActions({
    endpoint: '/alvos',
    record: targetRecord,
    ...TARGET_SAVE_OPTIONS,
    shownAt: detail,
    changes: 'target',
    onChanged: updateAfterChange,
  });
  const [failed, setFailed] = useState<{ text: string; target: TargetRecord } | null>(null);

  async function save(values: TargetSave): Promise<TargetRecord | undefined> {
    try {
      const saved = await records.save(values);
      setFailed(null);
      return saved;
    } catch (failure) {
      setFailed({ text: errorText(failure), target });
      throw failure;
    }
  }

  return {
    records: { ...records, save },
    failureText: failed?.target === target ? failed.text : undefined,
    dismissFailure: () => setFailed(null),
  };
}
