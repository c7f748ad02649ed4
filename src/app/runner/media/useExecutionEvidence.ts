/*
 * Reads an execution's queued evidence when the screen opens and again at each EVIDENCE_EVENT, and
 * gives the latest reading to React. Readings may overlap, so each takes a number and only the
 * newest may set the state.
 */
import { useEffect, useState } from 'react';
import { EVIDENCE_EVENT } from '../../../offline/evidence/evidenceEvents';
import { executionEvidence } from '../../../offline/evidence/evidenceQueue';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';

interface ExecutionEvidence {
  /** False until this device was asked. */
  isRead: boolean;
  entries: readonly EvidenceQueueItem[];
  error: string;
  online: boolean;
}

/** What of an execution is still on its way to the server, kept current. */
export function useExecutionEvidence(executionId: string): ExecutionEvidence {
  const [shown, setShown] = useState<ExecutionEvidence & { executionId: string }>();
  useEffect(() => {
    let latest = 0;
    const load = async () => {
      latest += 1;
      const turn = latest;
      const entries = await executionEvidence(executionId).catch(() => null);
      if (turn !== latest) return;
      const online = navigator.onLine;
      // A failed reading keeps the entries already known for this execution and adds the error;
      // those of another execution are not carried over.
      setShown((before) => ({
        executionId,
        isRead: true,
        online,
        entries: entries ?? (before?.executionId === executionId ? before.entries : []),
        error: entries ? '' : 'Não foi possível acessar as evidências neste dispositivo.',
      }));
    };
    void load();
    window.addEventListener(EVIDENCE_EVENT, load);
    return () => {
      // No turn equals infinity, so a reading still under way can't set the state after cleanup.
      latest = Number.POSITIVE_INFINITY;
      window.removeEventListener(EVIDENCE_EVENT, load);
    };
  }, [executionId]);
  // After a change of execution, the old entries are withheld until the new ones are read.
  return shown?.executionId === executionId ? shown : NOTHING_YET;
}

const NOTHING_YET: ExecutionEvidence = { isRead: false, entries: [], error: '', online: true };
