/**
 * Stores what the worker enters in an execution that was created on this phone, until it is finished. If the execution
 * was already sent, it is uploaded again.
 */
import { assertObservationAllowed, normalizeFinalObservation } from '../../../form/answerChecks';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { AnswerPayload, GeolocationCapture } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { CreationDeps } from '../creationDeps';
import {
  type CachedFormStructure,
  type CreatedAnswer,
  type CreatedExecutionState,
  type CreatedLocalStatus,
  creationKeys,
  type OfflineCreatedExecution,
} from '../creationRecords';
import { type CreationVault, withCreationVault } from '../creationVault';
import { buildCreatedExecutionStructure, type CreatedExecutionStructure } from './createdExecutionStructure';

/**
 * Edits run through `updateOpenExecution`, which loads the state, lets a callback modify it and
 * stores it with the new status. `finishExecution` has its own path, as it needs another
 * permission and must accept executions that are already finished. `readExecution` should come
 * before the first edit, because it remembers the form that this edit may have to store.
 */
export class CreatedExecutionFilling {
  /** The form on the screen. Stored only with the first answer, as the form may be changed on the server until then. */
  private shownForm: { localId: string; structure: CachedFormStructure } | null = null;

  constructor(private readonly deps: CreationDeps) {}

  /** Accepts the local or the server's id. The result always has the local id. */
  readExecution(identity: OfflineIdentity, executionId: string): Promise<CreatedExecutionStructure> {
    return withCreationVault(this.deps, identity, 'unlock', async (vault) => {
      const entry = await vault.getExecution(executionId);
      const structure = await vault.readExecutionForm(entry);
      if (!structure) throwCoded('OFFLINE_FORM_STRUCTURE_UNAVAILABLE');
      // Uses the entry's local id, not `executionId`, which may be the server's: `storeShownForm`
      // compares with the local id.
      this.shownForm = { localId: entry.localId, structure };
      return buildCreatedExecutionStructure(entry, structure, await vault.readExecutionState(entry.localId));
    });
  }

  /** Called when evidence is added, which starts the execution, but isn't stored in the vault. */
  startExecution(identity: OfflineIdentity, localId: string): Promise<void> {
    // The empty change still has effects: the permission is checked, the shown form may be stored,
    // and the execution becomes 'EM_ANDAMENTO' with a start time.
    return this.updateOpenExecution(identity, localId, async () => {});
  }

  /**
   * Replaces the question's earlier answer as a whole. Nothing is merged, so a field missing from
   * `payload` is gone from the stored answer.
   */
  saveAnswer(
    identity: OfflineIdentity,
    localId: string,
    questionId: string,
    payload: Partial<AnswerPayload>,
  ): Promise<CreatedAnswer> {
    return this.updateOpenExecution(identity, localId, async (vault, entry, state) => {
      // Null is checked too; only a payload without the field skips the check. A rejected
      // observation throws before `state` is modified, so nothing of the answer is stored.
      if (payload.observacao !== undefined) {
        await assertQuestionAllowsObservation(vault, entry, questionId, payload.observacao);
      }
      // The payload is spread first, so the three fields below win over its own. The id depends
      // only on the question, so it stays the same however often the answer is saved: question
      // 'q7' gives 'local-created-q7'.
      const answer: CreatedAnswer = {
        ...payload,
        id: `local-created-${questionId}`,
        pergunta_id: questionId,
        updated_at: vault.now,
      };
      // Keeps at most one answer per question and moves the saved one to the end: saving b in [a,
      // b, c] gives [a, c, b].
      state.answers = [...state.answers.filter(({ pergunta_id }) => pergunta_id !== questionId), answer];
      return answer;
    });
  }

  async saveFinalObservation(identity: OfflineIdentity, localId: string, text: string | null): Promise<void> {
    // Runs before the vault is opened, so an error here leaves the stored state untouched.
    const observation = normalizeFinalObservation(text);
    await this.updateOpenExecution(identity, localId, async (_vault, _entry, state) => {
      state.observacao_final = observation;
    });
  }

  /**
   * Finishing again before everything is sent overwrites the finish time and `finishGeo`, also
   * with null if no capture is passed.
   */
  async finishExecution(
    identity: OfflineIdentity,
    localId: string,
    capture: GeolocationCapture | null = null,
  ): Promise<void> {
    await withCreationVault(this.deps, identity, 'resume', async (vault) => {
      vault.assertPermission('EXECUCOES_FINALIZAR');
      const { syncState } = await vault.getExecution(localId);
      const state = await vault.readExecutionState(localId);
      // Without this return, `storeFillingProgress` would turn 'SYNCED' back to 'SERVER_CREATED',
      // and a finished, fully sent execution would count as unsent again.
      if (state.localStatus === 'FINALIZADA_LOCALMENTE' && syncState === 'SYNCED') return;
      await storeFillingProgress(vault, 'FINALIZADA_LOCALMENTE', {
        ...state,
        finalizedAt: vault.now,
        finishGeo: capture,
      });
    });
    this.deps.changed(identity);
  }

  /** Lets `change` modify the execution's state, and then stores it. */
  private async updateOpenExecution<Result>(
    identity: OfflineIdentity,
    localId: string,
    change: (
      vault: CreationVault,
      entry: OfflineCreatedExecution,
      state: CreatedExecutionState,
    ) => Promise<Result>,
  ): Promise<Result> {
    // `change` modifies `state` in place, and its result is returned only after the state is
    // stored. If it throws, the state isn't written and `changed` isn't called.
    const result = await withCreationVault(this.deps, identity, 'resume', async (vault) => {
      vault.assertPermission('EXECUCOES_RESPONDER');
      const entry = await vault.getExecution(localId);
      const state = await vault.readExecutionState(localId);
      if (state.localStatus === 'FINALIZADA_LOCALMENTE') throwCoded('OFFLINE_CREATED_NOT_EDITABLE');
      // Only the first edit gets here with 'PENDENTE', as the status is 'EM_ANDAMENTO' afterwards.
      // Must precede `change`, which may read the execution's form to check an observation.
      if (state.localStatus === 'PENDENTE') await this.storeShownForm(vault, entry);
      const changed = await change(vault, entry, state);
      await storeFillingProgress(vault, 'EM_ANDAMENTO', state);
      return changed;
    });
    this.deps.changed(identity);
    return result;
  }

  /**
   * Does nothing if the form last read belongs to another execution, or if none was read.
   */
  private async storeShownForm(vault: CreationVault, { localId, formulario_id }: OfflineCreatedExecution) {
    if (this.shownForm?.localId !== localId) return;
    const { structure } = this.shownForm;
    const present = await vault.readFormStructure(formulario_id);
    // Compares by content, as the two are separate objects. A copy for this execution is written
    // only if the form's sections differ now or the form is no longer there: `present` null gives
    // undefined, which never equals a string.
    if (JSON.stringify(present?.sections) === JSON.stringify(structure.sections)) return;
    await vault.writeRecord(creationKeys.executionStructure(localId), structure);
  }
}

/**
 * Writes the state, then updates the entry in the list if needed. The first answer to a new
 * execution turns 'PENDENTE' into 'EM_ANDAMENTO' and leaves 'CREATED_LOCAL'; the second returns
 * early. An answer after 'SYNCED' sets 'SERVER_CREATED', so that the execution counts as unsent
 * again.
 */
async function storeFillingProgress(
  vault: CreationVault,
  localStatus: CreatedLocalStatus,
  state: CreatedExecutionState,
): Promise<void> {
  // The first start time is kept. An execution finished without any earlier edit gets the same
  // time as start and finish.
  await vault.writeExecutionState({ ...state, localStatus, startedAt: state.startedAt ?? vault.now });
  const { syncState, localStatus: known, refused } = await vault.getExecution(state.localId);
  // most answers change nothing in the list of executions, so it isn't written again
  if (known === localStatus && syncState !== 'SYNCED' && !refused) return;
  await vault.updateExecution(state.localId, () => ({
    localStatus,
    // ends the backoff, as the server doesn't know the new entries yet
    refused: undefined,
    syncState: syncState === 'SYNCED' ? 'SERVER_CREATED' : syncState,
  }));
}

/**
 * Throws as well if the form can't be read or the question isn't in an active section, since the
 * lookup then finds nothing.
 */
async function assertQuestionAllowsObservation(
  vault: CreationVault,
  entry: OfflineCreatedExecution,
  questionId: string,
  observation: string | null,
): Promise<void> {
  const structure = await vault.readExecutionForm(entry);
  const question = activeSectionsAndQuestions(structure?.sections ?? [])
    .flatMap(({ questions }) => questions)
    .find(({ id }) => id === questionId);
  if (!question) throwCoded('OFFLINE_QUESTION_UNSUPPORTED');
  assertObservationAllowed(question, observation);
}
