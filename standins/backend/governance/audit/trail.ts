/**
 * Who did what: what happens from the start on, before that a made-up year. That is only thought out when somebody
 * first looks, as hardly any start of the backend ever needs it.
 */
import type { AuditEvent } from '../../../../src/client/records/audit';
import type { BackendData } from '../../data/backendData';
import { pastEvents } from './pastEvents';

export interface StoredEvent extends AuditEvent {
  usuario_id: string | null;
  empresa_id: string | null;
}

export class AuditTrail {
  private past: StoredEvent[] | null = null;
  private readonly recent: StoredEvent[] = [];

  constructor(
    private readonly data: BackendData,
    private readonly startedAt: number,
  ) {}

  add(event: StoredEvent): void {
    this.recent.push(event);
  }

  newestFirst(): StoredEvent[] {
    this.past ??= pastEvents(this.data, this.startedAt);
    return [...this.recent.toReversed(), ...this.past];
  }
}
