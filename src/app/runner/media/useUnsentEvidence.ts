import { useEffect, useState } from 'react';
import { EVIDENCE_EVENT } from '../../../offline/evidence/evidenceEvents';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { EvidenceRemoval } from '../../../offline/evidence/removalRecords';
import type { WaitingEvidence } from '../../../offline/evidence/waitingEvidence';

interface UnsentEvidence {
  /** False until the upload queue was read. */
  isRead: boolean;
  entries: readonly EvidenceQueueItem[];
  refused: readonly EvidenceQueueItem[];
  refusal: WaitingEvidence['refusal'];
  /** Evidence that was removed on this device, but perhaps not on the server yet. */
  removals: readonly EvidenceRemoval[];
  error: string;
  online: boolean;
}

/**
 * Returns the evidence of an execution that waits to be uploaded, and updates it when the queue changes. `serverId` is
 * the server's id of an execution that was created on this phone.
 */
export function useUnsentEvidence(executionId: string, serverId = executionId): UnsentEvidence {
  const [shown, setShown] = useState<UnsentEvidence & { executionId: string }>();
  useEffect(() => {
    let latest = 0;
    const load = async () => {
      latest += 1;
      const turn = latest;
      const isOwn = (id: string) => [executionId, serverId].includes(id);
      const waiting = await waitingEvidence.list().catch(() => null);
      const removals = await waitingEvidence.removals().catch(() => []);
      if (turn !== latest) return;
      const own = waiting?.filter((group) => isOwn(group.executionId)) ?? [];
      const read = {
        removals: removals.filter(({ evidence }) => isOwn(evidence.execution)),
        entries: own.flatMap(({ items }) => items),
        refused: own.flatMap(({ refused }) => refused),
        refusal: own.find(({ refusal }) => refusal)?.refusal ?? null,
        error: '',
      };
      const online = navigator.onLine;
      setShown((before) => {
        const known = before?.executionId === executionId ? before : NOTHING_YET;
        return { ...known, ...(waiting ? read : { error: UNREADABLE }), executionId, isRead: true, online };
      });
    };
    void load();
    window.addEventListener(EVIDENCE_EVENT, load);
    return () => {
      latest = Number.POSITIVE_INFINITY;
      window.removeEventListener(EVIDENCE_EVENT, load);
    };
  }, [executionId, serverId]);
  return shown?.executionId === executionId ? shown : NOTHING_YET;
}

const UNREADABLE = 'Não foi possível acessar as evidências neste dispositivo.';
const NOTHING_YET: UnsentEvidence = {
  isRead: false,
  entries: [],
  refused: [],
  refusal: null,
  removals: [],
  error: '',
  online: true,
};
