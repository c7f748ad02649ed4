/** Removes what is saved already, wherever it is kept. */
import { failureSentence } from '../saving/failureSentence';
import { mediaByQuestion, mediaOf, type SavedMedia } from '../state/questionMedia';
import { isEditable, isOnPhoneRoad, shownLocalState } from '../state/runnerFacts';
import type { MediaContext } from './MediaKeeping';
import { decideMediaRemoval } from './removalDecision';

export class MediaRemoval {
  constructor(private readonly context: MediaContext) {}

  /** False when it stays, which people were told. */
  async removeSignature(questionId: string): Promise<boolean> {
    const { store, world } = this.context;
    const queued = store
      .read()
      .queued.filter((item) => item.question === questionId && item.type === 'ASSINATURA');
    try {
      for (const item of queued) await world.evidence.removeEvidence(item);
      const saved = mediaByQuestion({ ...store.read(), queued: [] }, world.cache.serverMedia());
      const { signature } = mediaOf(saved, questionId);
      return !signature || (await this.removeItem(questionId, signature));
    } catch (failure) {
      world.stage.fail(`Não foi possível remover a assinatura. ${failureSentence(failure)}`);
      return false;
    }
  }

  async removeFile(questionId: string, item: SavedMedia): Promise<void> {
    const { stage } = this.context.world;
    if (await this.removeItem(questionId, item)) {
      stage.succeed(item.tipo === 'ARQUIVO' ? 'Arquivo removido.' : 'Foto removida.');
    }
  }

  /** False when it may not be removed, which people were told. */
  private async removeItem(
    questionId: string,
    { id, client_upload_id: uploadId, _local_custody }: SavedMedia,
  ): Promise<boolean> {
    const { store, world, phoneMedia } = this.context;
    const state = store.read();
    // the server has it, and this device hasn't heard so yet: it would send it once more
    const queued = state.queued.find(({ client_upload_id }) => client_upload_id === uploadId);
    const local = state.media.items.find(({ media_id }) => media_id === id);
    const decision = decideMediaRemoval({
      mediaId: id,
      isLocalCustody: _local_custody === true,
      localFirst: isOnPhoneRoad(state),
      editable: isEditable(state, world.rights),
      canRespond: world.rights.canRespond,
      hasOfflineIdentity: world.identity !== null,
      offline: world.isOffline() && !queued,
      localFirstState: shownLocalState(state),
      localTargetExists: local !== undefined,
      localTargetStaged: local?.staged === true,
    });
    if (decision.kind === 'DENY') {
      world.stage.fail(decision.reason);
      return false;
    }
    if (decision.kind === 'LOCAL_REMOVE') await phoneMedia.remove(questionId, id);
    else if (queued) await world.evidence.removeEvidence(queued);
    else await this.removeFromServer(id);
    return true;
  }

  /** It may be gone although the answer was lost, or since long ago. */
  private async removeFromServer(id: string): Promise<void> {
    const { server, cache } = this.context.world;
    const [outcome] = await Promise.allSettled([server.removeMedia(id)]);
    await cache.refreshServerMedia();
    const isGone = !cache.serverMedia().some((media) => media.id === id);
    if (outcome.status === 'rejected' && !isGone) throw outcome.reason;
    cache.executionChanged();
  }
}
