import { useEffect } from 'react';
import {
  type EvidenceRemoval,
  isRemovalPending,
  removalRefusalText,
} from '../../../offline/evidence/removalRecords';
import { type Services, showSentFiles } from './showQueuedEvidence';

/** If the server refuses to remove a file, shows the file again and the reason. */
export function useRefusedRemovalNotice(services: Services, removals: readonly EvidenceRemoval[]): void {
  const refused = removals.find((removal) => !isRemovalPending(removal));
  const refusal = refused && removalRefusalText(refused.refused?.sentence);
  const { question = '', client_upload_id = '' } = refused?.evidence ?? {};
  useEffect(() => {
    if (!refusal) return;
    services.deps.stage.fail(refusal);
    void showSentFiles(services, [{ question, client_upload_id }]);
  }, [services, refusal, question, client_upload_id]);
}
