export interface AutomaticPreparationEntry {
  state: 'ready' | 'pending' | 'incompatible' | 'error';
  /** Why the execution isn't ready: a text for the worker, or an error code. */
  reason?: string;
}

export interface PreparationCoverage {
  contextKey: string;
  phase: 'running' | 'incomplete' | 'complete';
  /** Number of executions in the worker's list. */
  consulted: number;
  /** Result for each execution, by its id. */
  entries: Readonly<Record<string, AutomaticPreparationEntry>>;
  /** Why the list as a whole couldn't be prepared. */
  reason?: string;
}

export interface AutomaticPreparationStatus extends PreparationCoverage {
  eligible: number;
  prepared: number;
  pending: number;
  incompatible: number;
  errors: number;
  updatedAt: string;
}

/** A finished run counts as complete only if no execution is pending or has failed. */
export function summarizeAutomaticPreparationStatus(
  coverage: PreparationCoverage,
): AutomaticPreparationStatus {
  const { phase, entries, reason } = coverage;
  const count = (state: AutomaticPreparationEntry['state']) =>
    Object.values(entries).filter((entry) => entry.state === state).length;
  const [prepared, pending, errors] = [count('ready'), count('pending'), count('error')];
  const isCovered = pending + errors === 0 && !reason;
  return {
    ...coverage,
    phase: phase === 'running' ? phase : isCovered ? 'complete' : 'incomplete',
    eligible: prepared + pending + errors,
    prepared,
    pending,
    incompatible: count('incompatible'),
    errors,
    updatedAt: new Date().toISOString(),
  };
}
