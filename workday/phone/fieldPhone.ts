/*
 * Adds a device key and server grants to the in-memory phone, whose own methods still run in each
 * step. Authorization starts with the public key, goes on with a signed challenge, and ends with a
 * grant kept under the name of its scope, where unlocking looks it up. Key and grants live in one
 * object that is handed on when the app restarts.
 */
import { parseOfflineGrant } from '../../src/offline/localFirst/binding';
import type { OfflineScope } from '../../src/offline/vault/transactions/offlineScope';
import { createTestPhone as deviceKey } from '../../standins/backend/testing/testPhone';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { type MemoryDisk, scopeNameOf } from '../../standins/phone/memory/memoryMedia';
import { MemoryPhone } from '../../standins/phone/memory/memoryPhone';

/** What the phone keeps outside its disk: its own key, and the offline grants from the server. */
interface SecureStorage {
  key: ReturnType<typeof deviceKey>;
  grants: Map<string, string>;
}

/** An in-memory phone that signs the server's challenges, and opens its vault only with a real offline grant. */
export class FieldPhone extends MemoryPhone {
  private constructor(
    private readonly secure: SecureStorage,
    disk?: MemoryDisk,
  ) {
    super(disk);
  }

  static create(server: TestServer): FieldPhone {
    return new FieldPhone({ key: deviceKey(server), grants: new Map() });
  }

  override killAndReopen(): FieldPhone {
    super.killAndReopen();
    return new FieldPhone(this.secure, this.disk);
  }

  override async beginAuthorization(scope: OfflineScope) {
    const request = await super.beginAuthorization(scope);
    return { ...request, devicePublicKey: this.secure.key.devicePublicKey };
  }

  override async proveAuthorization({ challenge }: { challenge: string }) {
    await super.proveAuthorization({ challenge });
    // The challenge is base64url-coded JSON. Its id is read from the decoded form, but the key
    // signs the text as received.
    const { challengeId } = JSON.parse(Buffer.from(challenge, 'base64url').toString());
    return { challengeId, signature: this.secure.key.prove(challenge) };
  }

  override updateAuthorization({ grant }: { grant: string }) {
    const { sub, empresa_id } = parseOfflineGrant(grant);
    // The ids become strings so that the name matches the one unlock builds from its scope;
    // otherwise the grant would not be found.
    const scope = scopeNameOf({ usuarioId: String(sub), empresaId: String(empresa_id) });
    this.secure.grants.set(scope, grant);
    // The in-memory phone gets only the scope name in place of the grant; unlock puts the real one
    // back into the record.
    return super.updateAuthorization({ grant: scope });
  }

  override async unlock(scope: OfflineScope) {
    const record = await super.unlock(scope);
    const grant = this.secure.grants.get(scopeNameOf(scope)) ?? '';
    return { ...record, grant, permissions: parseOfflineGrant(grant).permissions as string[] };
  }
}
