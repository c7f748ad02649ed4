import type { AuditEvent } from '../../../src/client/records/audit';

/** An audit event with its user and Portal, which decide who may read it. */
export interface StoredEvent extends AuditEvent {
  usuario_id: string | null;
  empresa_id: string | null;
}
