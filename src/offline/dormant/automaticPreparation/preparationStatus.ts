export interface AutomaticPreparationEntry {
  state: 'ready' | 'pending' | 'incompatible' | 'error';
  /** A sentence or a code; none for what is ready. */
  reason?: string;
}

/** What a run finds out. */
export interface Coverage {
  contextKey: string;
  phase: 'running' | 'incomplete' | 'complete';
  /** How many executions the list had. */
  consulted: number;
  /** By execution. */
  entries: Readonly<Record<string, AutomaticPreparationEntry>>;
  /** Why the list as a whole isn't covered. */
  reason?: string;
}

export interface AutomaticPreparationStatus extends Coverage {
  eligible: number;
  prepared: number;
  pending: number;
  incompatible: number;
  errors: number;
  updatedAt: string;
}

/** A run that has ended is complete only when it has left nothing to do. */
export function summarizeAutomaticPreparationStatus(coverage: Coverage): AutomaticPreparationStatus {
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
