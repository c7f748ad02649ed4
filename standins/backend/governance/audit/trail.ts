import type { StoredEvent } from '../../data/audit';

/**
 * The audit trail: who did what. Sample events from before the start are created at the first read, as they are many
 * and seldom needed.
 */
export class AuditTrail {
  private past: StoredEvent[] | null = null;
  private readonly recent: StoredEvent[] = [];

  constructor(private readonly makeUpPast: () => StoredEvent[]) {}

  add(event: StoredEvent): void {
    this.recent.push(event);
  }

  newestFirst(): StoredEvent[] {
    this.past ??= this.makeUpPast();
    return [...this.recent.toReversed(), ...this.past];
  }
}
