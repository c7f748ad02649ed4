/** Creates, lists and removes executions on this phone, until the server has them completely. */
import type { GeolocationMode } from '../../../form/records/formRecords';
import { randomUuid } from '../../../text/data/identifiers';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isExecutionPartlySent, isExecutionRefused } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import { hasExecutionId, type OfflineCreatedExecution } from '../creationRecords';
import { withCreationVault } from '../creationVault';
import { isExecutionFullySent } from '../upload/sentWork';

export interface OfflineCreationInput {
  /** Idempotency key of an earlier attempt with a connection. The same key never creates a second execution. */
  clientRequestId?: string;
  /** An earlier attempt with a connection got no response. */
  isCreationUnanswered?: boolean;
  formulario_id: string;
  formulario_nome: string;
  geolocalizacao_modo?: GeolocationMode | null;
  alvo_id: string;
  alvo_nome: string;
  alvo_codigo_externo?: string | null;
  alvo_latitude?: number | null;
  alvo_longitude?: number | null;
  executor_id: string;
  designado_nome: string;
  data_programada_data: string;
  data_programada_hora?: string | null;
}

const DAY = 24 * 60 * 60 * 1000;

export class CreatedExecutions {
  constructor(private readonly deps: CreationDeps) {}

  async createExecution(
    identity: OfflineIdentity,
    input: OfflineCreationInput,
  ): Promise<OfflineCreatedExecution> {
    const created = await withCreationVault(this.deps, identity, 'unlock', async (vault) => {
      vault.assertPermission('EXECUCOES_CRIAR_INDIVIDUAL');
      const others = await vault.listExecutions();
      const known = others.find(({ clientRequestId }) => clientRequestId === input.clientRequestId);
      if (known) return known;
      const structure = await vault.readFormStructure(input.formulario_id);
      const entry: OfflineCreatedExecution = {
        ...buildNewExecutionFields(input),
        schemaVersion: 1,
        ...vault.owner,
        localId: randomUuid(),
        geolocalizacao_modo_efetivo:
          input.geolocalizacao_modo ?? structure?.geolocalizacao_modo ?? 'NAO_EXIGE',
        createdAt: vault.now,
        hasFormStructure: structure !== null,
      };
      await vault.writeExecutions([entry, ...others]);
      await vault.writeExecutionState({
        localId: entry.localId,
        localStatus: 'PENDENTE',
        startedAt: null,
        finalizedAt: null,
        answers: [],
        finishGeo: null,
      });
      return entry;
    });
    this.deps.changed(identity);
    return created;
  }

  /** Newest first. Empty while the vault is closed. */
  listExecutions(identity: OfflineIdentity): Promise<OfflineCreatedExecution[]> {
    return withCreationVault(this.deps, identity, 'confirmed', (vault) => vault.listExecutions()).catch(
      () => [],
    );
  }

  async findByEitherId(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<OfflineCreatedExecution | null> {
    const entries = await withCreationVault(this.deps, identity, 'confirmed', (vault) =>
      vault.listExecutions(),
    );
    return entries.find((entry) => hasExecutionId(entry, executionId)) ?? null;
  }

  /**
   * Whether to open the phone's copy instead of the server's execution. Always true until everything is sent, as the
   * photos exist only on the phone. Afterwards true only for the local id, in two cases:
   * - the execution isn't started, as its form may have been opened before sending
   * - the server has refused answers, which exist only on the phone
   */
  async shouldOpenExecutionFromPhone(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const entry = await this.findByEitherId(identity, executionId);
    if (!entry) return false;
    if (entry.syncState !== 'SYNCED') return true;
    return (
      entry.localId === executionId && (entry.localStatus === 'PENDENTE' || isExecutionPartlySent(entry))
    );
  }

  /** Number of executions with unsent changes. Never asks for the screen lock. */
  countUnsentExecutions(identity: OfflineIdentity): Promise<number> {
    return withCreationVault(this.deps, identity, 'local', async (vault) => {
      let count = 0;
      for (const entry of await vault.listExecutions()) {
        if (entry.syncState === 'SYNCED') continue;
        const isSent =
          entry.syncState === 'SERVER_CREATED' &&
          (await isExecutionFullySent(await vault.readExecutionState(entry.localId)));
        if (!isSent) count += 1;
      }
      return count;
    });
  }

  countRefusedExecutions(identity: OfflineIdentity): Promise<number> {
    return withCreationVault(
      this.deps,
      identity,
      'local',
      async (vault) => (await vault.listExecutions()).filter(isExecutionRefused).length,
    );
  }

  /**
   * Removes executions a day after they were sent, as a form that was opened before may still save under the local id.
   * Unstarted executions stay until the worker was notified of them, or they would be announced as new.
   */
  async removeSentExecutions(identity: OfflineIdentity, notifiedIds: Iterable<string>): Promise<void> {
    const notified = new Set(notifiedIds);
    const isOver = (entry: OfflineCreatedExecution) =>
      entry.syncState === 'SYNCED' &&
      !isExecutionPartlySent(entry) &&
      (entry.localStatus === 'FINALIZADA_LOCALMENTE' || notified.has(entry.serverExecutionId ?? '')) &&
      Date.now() - Date.parse(entry.sentAt ?? '') >= DAY;
    await withCreationVault(this.deps, identity, 'local', async (vault) => {
      const entries = await vault.listExecutions();
      const over = entries.filter(isOver);
      if (over.length === 0) return;
      for (const { localId } of over) await vault.removeExecution(localId);
    });
  }
}

function buildNewExecutionFields(input: OfflineCreationInput) {
  const { data_programada_data: day, data_programada_hora: time = null } = input;
  const clock = time && /^\d{2}:\d{2}/.test(time) ? time.slice(0, 5) : '00:00';
  return {
    clientRequestId: input.clientRequestId ?? randomUuid(),
    serverExecutionId: null,
    isCreationUnanswered: input.isCreationUnanswered,
    numeroExecucao: null,
    formulario_id: input.formulario_id,
    formulario_nome: input.formulario_nome,
    alvo_id: input.alvo_id,
    alvo_nome: input.alvo_nome,
    alvo_codigo_externo: input.alvo_codigo_externo ?? null,
    alvo_latitude: input.alvo_latitude ?? null,
    alvo_longitude: input.alvo_longitude ?? null,
    executor_id: input.executor_id,
    designado_nome: input.designado_nome,
    // time zone of the Portal, not of the phone
    data_programada: `${day}T${clock}:00-03:00`,
    data_programada_data: day,
    data_programada_hora: time,
    localStatus: 'PENDENTE',
    syncState: 'CREATED_LOCAL',
    errorCode: null,
    errorMessage: null,
  } as const;
}
