/*
 * Takes the first removal that is no longer under way, reports its refusal text on the stage and
 * asks showSent to look the file up on the server again.
 */
import { useEffect } from 'react';
import {
  type EvidenceRemoval,
  isUnderWay,
  removalRefusalText,
} from '../../../offline/evidence/removalRecords';
import { type Hands, showSent } from './queueReading';

/** What the server refuses to remove comes back into view, with the reason. */
export function useRefusedRemoval(hands: Hands, removals: readonly EvidenceRemoval[]): void {
  const refused = removals.find((removal) => !isUnderWay(removal));
  const refusal = refused && removalRefusalText(refused.refused?.sentence);
  // Plain strings let the effect skip a new list that holds the same refusal.
  const { question = '', client_upload_id = '' } = refused?.evidence ?? {};
  useEffect(() => {
    if (!refusal) return;
    hands.world.stage.fail(refusal);
    void showSent(hands, [{ question, client_upload_id }]);
  }, [hands, refusal, question, client_upload_id]);
}
