/** Executions that were created on this phone, from their creation until the server has them for good. */
import type { GeolocationMode } from '../../../form/records/formRecords';
import { randomUuid } from '../../../text/data/identifiers';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isRefused, isSentInPart } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import { isCalled, type OfflineCreatedExecution } from '../creationRecords';
import { inVault } from '../creationVault';
import { isAllSent } from '../upload/sentWork';

export interface OfflineCreationInput {
  /** The key under which it was tried with a connection, if it was. The same key never creates a second one. */
  clientRequestId?: string;
  /** It was tried, and no response came. */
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

  async create(identity: OfflineIdentity, input: OfflineCreationInput): Promise<OfflineCreatedExecution> {
    const created = await inVault(this.deps, identity, 'unlock', async (vault) => {
      vault.assertAllowed('EXECUCOES_CRIAR_INDIVIDUAL');
      const others = await vault.executions();
      const known = others.find(({ clientRequestId }) => clientRequestId === input.clientRequestId);
      if (known) return known;
      const structure = await vault.formStructure(input.formulario_id);
      const entry: OfflineCreatedExecution = {
        ...plannedExecution(input),
        schemaVersion: 1,
        ...vault.owner,
        localId: randomUuid(),
        geolocalizacao_modo_efetivo:
          input.geolocalizacao_modo ?? structure?.geolocalizacao_modo ?? 'NAO_EXIGE',
        createdAt: vault.now,
        hasFormStructure: structure !== null,
      };
      await vault.writeExecutions([entry, ...others]);
      await vault.writeState({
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

  /** The newest first. None while the vault is closed. */
  list(identity: OfflineIdentity): Promise<OfflineCreatedExecution[]> {
    return inVault(this.deps, identity, 'confirmed', (vault) => vault.executions()).catch(() => []);
  }

  /** By the id that it has here or on the server. */
  async resolve(identity: OfflineIdentity, executionId: string): Promise<OfflineCreatedExecution | null> {
    const entries = await inVault(this.deps, identity, 'confirmed', (vault) => vault.executions());
    return entries.find((entry) => isCalled(entry, executionId)) ?? null;
  }

  /**
   * Until the server has everything, the execution is filled here, also when it is opened from the server's list: its
   * photos are nowhere else. One that nobody has begun is still filled here under the phone's own id: its form was
   * opened before the server had it, and whatever is entered there next brings it back among those to be sent. Answers
   * that the server has refused can only be read here.
   */
  async owns(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const entry = await this.resolve(identity, executionId);
    if (!entry) return false;
    if (entry.syncState !== 'SYNCED') return true;
    return entry.localId === executionId && (entry.localStatus === 'PENDENTE' || isSentInPart(entry));
  }

  /** How many of them hold something that the server doesn't have. Asks nobody for the vault. */
  countUnsent(identity: OfflineIdentity): Promise<number> {
    return inVault(this.deps, identity, 'local', async (vault) => {
      let count = 0;
      for (const entry of await vault.executions()) {
        if (entry.syncState === 'SYNCED') continue;
        const isSent =
          entry.syncState === 'SERVER_CREATED' && (await isAllSent(await vault.state(entry.localId)));
        if (!isSent) count += 1;
      }
      return count;
    });
  }

  /** Of those, the ones that the server refuses for now. */
  countRefused(identity: OfflineIdentity): Promise<number> {
    return inVault(
      this.deps,
      identity,
      'local',
      async (vault) => (await vault.executions()).filter(isRefused).length,
    );
  }

  /**
   * Drops what the server has, once no list can take it for new work any more; an answer that it has refused stays. So
   * does everything for a day: a screen that was opened with the local id may still want to save something under it.
   */
  async forgetSent(identity: OfflineIdentity, notifiedIds: Iterable<string>): Promise<void> {
    const notified = new Set(notifiedIds);
    const isOver = (entry: OfflineCreatedExecution) =>
      entry.syncState === 'SYNCED' &&
      !isSentInPart(entry) &&
      (entry.localStatus === 'FINALIZADA_LOCALMENTE' || notified.has(entry.serverExecutionId ?? '')) &&
      Date.now() - Date.parse(entry.sentAt ?? '') >= DAY;
    await inVault(this.deps, identity, 'local', async (vault) => {
      const entries = await vault.executions();
      const over = entries.filter(isOver);
      if (over.length === 0) return;
      for (const { localId } of over) await vault.removeExecution(localId);
    });
  }
}

function plannedExecution(input: OfflineCreationInput) {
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
    // the Portal's own time, wherever the phone is
    data_programada: `${day}T${clock}:00-03:00`,
    data_programada_data: day,
    data_programada_hora: time,
    localStatus: 'PENDENTE',
    syncState: 'CREATED_LOCAL',
    errorCode: null,
    errorMessage: null,
  } as const;
}
