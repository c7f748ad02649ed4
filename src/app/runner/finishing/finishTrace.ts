/**
 * Tells how long each step of a finish takes on a phone that is said to hang. Off unless somebody looks into that:
 * the entries then stand in local storage, from where they can be read after a restart.
 */
import type { OnFinishStage } from '../../../offline/localFirst/store/finishing';
import { randomUuid } from '../../../text/data/identifiers';

const KEY = 'tovalin.localfirst.finish-trace.v1';
const MAX_ENTRIES = 120;

interface FinishTraceEntry {
  operation: string;
  stage: string;
  elapsed_ms: number;
  count?: number;
}

export function finishTrace(isOn = false): OnFinishStage {
  if (!isOn) return () => {};
  const operation = randomUuid();
  const start = performance.now();
  return (stage, count) => {
    const elapsed_ms = Math.round(performance.now() - start);
    const entry: FinishTraceEntry = { operation, stage, elapsed_ms, ...(count !== undefined && { count }) };
    try {
      const kept = [...readEntries(), entry].slice(-MAX_ENTRIES);
      localStorage.setItem(KEY, JSON.stringify(kept));
    } catch {
      // the console has it too
    }
    console.warn('LOCALFIRST_FINISH_TRACE', JSON.stringify(entry));
  };
}

function readEntries(): unknown[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}
