import type { AuditEvent } from '../../../src/client/records/audit';

/** Whose it is decides who may read it. */
export interface StoredEvent extends AuditEvent {
  usuario_id: string | null;
  empresa_id: string | null;
}
