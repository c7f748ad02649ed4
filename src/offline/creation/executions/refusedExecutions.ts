/** Created executions that the server has refused: nothing happens to them before their worker decides. */
import { CodedError } from '../../../text/data/codedErrors';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { creationKeys, type OfflineCreatedExecution } from '../creationRecords';
import { inVault } from '../creationVault';
import type { CreationWorld } from '../creationWorld';

const isRefused = ({ syncState }: OfflineCreatedExecution) =>
  syncState === 'CONFLICT' || syncState === 'ERROR';

export class RefusedExecutions {
  constructor(private readonly world: CreationWorld) {}

  /** What the server has refused is sent again with the next run: whoever administers may have made room for it. */
  async retry(identity: OfflineIdentity): Promise<number> {
    const count = await inVault(this.world, identity, 'confirmed', async (vault) => {
      const entries = await vault.executions();
      const refused = entries.filter(isRefused);
      if (refused.length > 0) {
        await vault.writeExecutions(entries.map((entry) => (isRefused(entry) ? sendable(entry) : entry)));
      }
      return refused.length;
    });
    if (count > 0) this.world.changed(identity);
    return count;
  }

  /** The worker gives up what the server refuses, with all answers, photos and files. */
  async discard(identity: OfflineIdentity, localId: string): Promise<void> {
    const { serverExecutionId } = await inVault(this.world, identity, 'unlock', async (vault) => {
      const entry = await vault.execution(localId);
      if (!isRefused(entry)) throw new CodedError('OFFLINE_CREATED_NOT_REFUSED');
      return entry;
    });
    // first, as long as the entry still says where they are: a discard that is cut off can be done again
    await this.world.evidence.discard(localId);
    if (serverExecutionId) await this.world.evidence.discard(serverExecutionId);
    await inVault(this.world, identity, 'resume', async (vault) => {
      await vault.writeExecutions((await vault.executions()).filter((entry) => entry.localId !== localId));
      await vault.remove(creationKeys.state(localId));
    });
    this.world.changed(identity);
  }
}

const sendable = (entry: OfflineCreatedExecution): OfflineCreatedExecution => ({
  ...entry,
  syncState: entry.serverExecutionId ? 'SERVER_CREATED' : 'CREATED_LOCAL',
  errorCode: null,
  errorMessage: null,
});
