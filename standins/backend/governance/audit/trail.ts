import type { StoredEvent } from '../../data/audit';

/**
 * Who did what. What happened before the start is only made up when somebody first looks, as it is very much, and
 * hardly any start of the backend ever needs it.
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
