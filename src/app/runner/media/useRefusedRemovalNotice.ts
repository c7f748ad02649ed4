/*
 * Reports the first removal that is no longer pending as a failure on the stage, then has
 * showUploadedFiles read the server's media again to find that file.
 */
import { useEffect } from 'react';
import {
  type EvidenceRemoval,
  isRemovalPending,
  removalRefusalText,
} from '../../../offline/evidence/removalRecords';
import type { OpenForm } from '../opened/openForm';
import { showUploadedFiles } from './showQueuedEvidence';

/** If the server refuses to remove a file, shows the file again and the reason. */
export function useRefusedRemovalNotice(form: OpenForm, removals: readonly EvidenceRemoval[]): void {
  // Later refusals wait until this one leaves the list.
  const refused = removals.find((removal) => !isRemovalPending(removal));
  const refusal = refused && removalRefusalText(refused.refused?.sentence);
  // Taken out as strings, so that an equal refusal in a new array does not by itself run the
  // effect again.
  const { question = '', client_upload_id = '' } = refused?.evidence ?? {};
  useEffect(() => {
    if (!refusal) return;
    form.deps.stage.fail(refusal);
    void showUploadedFiles(form, [{ question, client_upload_id }]);
  }, [form, refusal, question, client_upload_id]);
}
