import type { StoredEvent } from '../../data/audit';

/**
 * The audit trail: who did what. Sample events from before the start are created at the first read, as they are many
 * and seldom needed.
 */
export class AuditTrail {
  private past: StoredEvent[] | null = null;
  private readonly recent: StoredEvent[] = [];

  constructor(private readonly createPastEvents: () => StoredEvent[]) {}

  addEvent(event: StoredEvent): void {
    this.recent.push(event);
  }

  listNewestFirst(): StoredEvent[] {
    this.past ??= this.createPastEvents();
    return [...this.recent.toReversed(), ...this.past];
  }
}
