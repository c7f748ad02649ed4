import { useState } from 'react';
import { errorText } from '../../../client/errors';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { asStored } from '../../core/grid/records/makeOnce';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { editsOf, isFormDirty } from '../../core/widgets/forms/formState';
import { SAVED_TARGET } from '../form/savedTarget';
import { useCatalogueRenewal } from '../phone/useCatalogueRenewal';
import { useTargetDetailKeys } from './detailQueries';

/**
 * Editing the target on its own page. Why a save failed stands there, too, until it is closed or succeeds; also when only
 * the answer got lost, and the page shows what was saved.
 */
export function useTargetEditing(target: TargetRecord) {
  const { detail } = useTargetDetailKeys(target.id);
  const { renewAfterChange } = useCatalogueRenewal();
  const records = useRecordChanges({
    endpoint: '/alvos',
    record: targetRecord,
    ...SAVED_TARGET,
    shownAt: detail,
    changes: 'target',
    onChanged: renewAfterChange,
  });
  const [failed, setFailed] = useState<{ text: string; edits: Partial<TargetSave> } | null>(null);
  const shown = SAVED_TARGET.valuesOf(target);
  if (failed && !isFormDirty(shown, { ...shown, ...failed.edits })) setFailed(null);

  async function save(values: TargetSave): Promise<TargetRecord | undefined> {
    try {
      const saved = await records.save(values);
      setFailed(null);
      return saved;
    } catch (failure) {
      setFailed({ text: errorText(failure), edits: editsOf(shown, asStored(values)) });
      throw failure;
    }
  }

  return { records: { ...records, save }, failureText: failed?.text, dismissFailure: () => setFailed(null) };
}
