/**
 * Permissions that this phone must forget, because a person signed out or the server withdrew them. They are
 * listed in local storage until the phone has done it, so that neither a failure nor a killed app keeps one alive.
 */
import type { AuthorizationBridge } from '../selectedServerCalls';

export interface Revocation {
  serverId: string;
  usuarioId: string;
  /** Left out, it means all Portals. */
  empresaId?: string;
}

const STORAGE_KEY = 'tovalin:offline-revocations:v1';

export class Revocations {
  /** Revocations that didn't fit into a full storage: they are remembered for as long as the app runs. */
  private unwritten: Revocation[] | null = null;

  constructor(private readonly phone: AuthorizationBridge) {}

  /** Only writes it down; `carryOut` does it. */
  add(revocation: Revocation): void {
    this.write([...this.read(), revocation]);
  }

  /** Never fails: what the phone couldn't forget now, it is told again the next time. */
  async carryOut(): Promise<void> {
    for (const revocation of this.read()) {
      const { empresaId, ...person } = revocation;
      try {
        if (empresaId) await this.phone.revokeLocalAuthorization({ ...person, empresaId });
        else await this.phone.revokeIdentity(person);
        this.drop((pending) => JSON.stringify(pending) === JSON.stringify(revocation));
      } catch (failure) {
        console.warn(failure);
      }
    }
  }

  /** The server has just granted anew what was still to be forgotten. */
  supersede({ serverId, usuarioId, empresaId }: Required<Revocation>): void {
    this.drop(
      (pending) =>
        pending.serverId === serverId &&
        pending.usuarioId === usuarioId &&
        (pending.empresaId ?? empresaId) === empresaId,
    );
  }

  private drop(isDone: (revocation: Revocation) => boolean): void {
    this.write(this.read().filter((revocation) => !isDone(revocation)));
  }

  private read(): Revocation[] {
    if (this.unwritten) return this.unwritten;
    try {
      return JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    } catch {
      // a damaged list must not keep others from being written down
      return [];
    }
  }

  private write(pending: Revocation[]): void {
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify(pending));
      this.unwritten = null;
    } catch {
      this.unwritten = pending;
    }
  }
}
