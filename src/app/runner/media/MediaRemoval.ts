/** Removes saved photos, files and signatures from the phone or the server. */
import { formatFailure } from '../saving/formatFailure';
import { groupMediaByQuestion, mediaOfQuestion, type SavedMedia } from '../state/questionMedia';
import { isEditable } from '../state/runnerFacts';
import type { MediaContext } from './MediaSaving';

export class MediaRemoval {
  constructor(private readonly context: MediaContext) {}

  /** Returns false if the signature could not be removed; a notice says why. */
  async removeSignature(questionId: string): Promise<boolean> {
    const { store, deps } = this.context;
    const queued = store
      .getState()
      .queued.filter((item) => item.question === questionId && item.type === 'ASSINATURA');
    try {
      for (const item of queued) await deps.evidence.removeEvidence(item);
      const saved = groupMediaByQuestion({ ...store.getState(), queued: [] }, deps.cache.serverMedia());
      const { signature } = mediaOfQuestion(saved, questionId);
      return !signature || (await this.removeSavedMedia(questionId, signature));
    } catch (failure) {
      deps.stage.fail(`Não foi possível remover a assinatura. ${formatFailure(failure)}`);
      return false;
    }
  }

  async removeFile(questionId: string, item: SavedMedia): Promise<void> {
    const { stage } = this.context.deps;
    if (await this.removeSavedMedia(questionId, item)) {
      stage.succeed(item.tipo === 'ARQUIVO' ? 'Arquivo removido.' : 'Foto removida.');
    }
  }

  /** Returns false if the item could not be removed; a notice says why. */
  private async removeSavedMedia(questionId: string, item: SavedMedia): Promise<boolean> {
    const { store, deps, strategy } = this.context;
    const refusal = isEditable(store.getState(), deps.rights)
      ? await strategy().removeMedia(this.context, questionId, item)
      : 'Esta execução não permite remover mídias no estado atual.';
    if (refusal) deps.stage.fail(refusal);
    else store.dispatch({ type: 'mediaRemoved', questionId });
    return !refusal;
  }
}
