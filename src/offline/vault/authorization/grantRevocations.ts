/**
 * Offline grants that the phone must still delete, because the user signed out or the server withdrew them. They are
 * listed in local storage until they are deleted, so that neither a failure nor a killed app keeps a grant valid.
 */
import type { AuthorizationBridge } from '../selectedServerCalls';

export interface GrantRevocation {
  serverId: string;
  usuarioId: string;
  /** If missing, the user's grants for all Portals are revoked. */
  empresaId?: string;
}

const STORAGE_KEY = 'tovalin:offline-revocations:v1';

export class GrantRevocations {
  /** Revocations that didn't fit into local storage. They are lost when the app ends. */
  private pendingInMemory: GrantRevocation[] | null = null;

  constructor(private readonly phone: AuthorizationBridge) {}

  /** Only stores the revocation; `applyPendingRevocations` deletes the grant. */
  add(revocation: GrantRevocation): void {
    this.storePendingRevocations([...this.readPendingRevocations(), revocation]);
  }

  /** Never fails: revocations that the phone couldn't carry out stay listed for the next call. */
  async applyPendingRevocations(): Promise<void> {
    for (const revocation of this.readPendingRevocations()) {
      const { empresaId, ...person } = revocation;
      try {
        if (empresaId) await this.phone.revokeLocalAuthorization({ ...person, empresaId });
        else await this.phone.revokeIdentity(person);
        this.removeMatchingRevocations((pending) => JSON.stringify(pending) === JSON.stringify(revocation));
      } catch (failure) {
        console.warn(failure);
      }
    }
  }

  /** Removes revocations of a grant that the server has just issued again. */
  cancelRevocationsFor({ serverId, usuarioId, empresaId }: Required<GrantRevocation>): void {
    this.removeMatchingRevocations(
      (pending) =>
        pending.serverId === serverId &&
        pending.usuarioId === usuarioId &&
        (pending.empresaId ?? empresaId) === empresaId,
    );
  }

  private removeMatchingRevocations(isDone: (revocation: GrantRevocation) => boolean): void {
    this.storePendingRevocations(this.readPendingRevocations().filter((revocation) => !isDone(revocation)));
  }

  private readPendingRevocations(): GrantRevocation[] {
    if (this.pendingInMemory) return this.pendingInMemory;
    try {
      return JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    } catch {
      // a damaged list must not prevent new revocations
      return [];
    }
  }

  private storePendingRevocations(pending: GrantRevocation[]): void {
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify(pending));
      this.pendingInMemory = null;
    } catch {
      this.pendingInMemory = pending;
    }
  }
}
