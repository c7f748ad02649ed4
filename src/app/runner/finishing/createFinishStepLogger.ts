/**
 * Logs how long each step of finishing an execution takes, to find out why a phone hangs. Off unless a developer sets
 * `isOn`. The log in `localStorage` survives a restart.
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

export function createFinishStepLogger(isOn = false): OnFinishStage {
  if (!isOn) return () => {};
  const operation = randomUuid();
  const start = performance.now();
  return (stage, count) => {
    const elapsed_ms = Math.round(performance.now() - start);
    const entry: FinishTraceEntry = { operation, stage, elapsed_ms, ...(count !== undefined && { count }) };
    try {
      const kept = [...readLoggedFinishSteps(), entry].slice(-MAX_ENTRIES);
      localStorage.setItem(KEY, JSON.stringify(kept));
    } catch {
      // ignores a full storage, as the entry is also logged to the console
    }
    console.warn('LOCALFIRST_FINISH_TRACE', JSON.stringify(entry));
  };
}

function readLoggedFinishSteps(): unknown[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}
