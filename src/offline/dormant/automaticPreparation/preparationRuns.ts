/**
 * Prepares all executions of the worker's list that can be filled without a connection. Only one run is active for each
 * worker. If user or permissions change, the run ends without a status. If the connection is lost, the status says so.
 */
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { PreparationWorker } from './currentPreparationStatus';
import { preparationFailureReason } from './failureReason';
import {
  type AutomaticPreparationEntry,
  type AutomaticPreparationStatus,
  type PreparationCoverage,
  summarizeAutomaticPreparationStatus,
} from './preparationStatus';

export interface PreparationDeps {
  /** Null without a connection, or if the user doesn't fill executions. */
  worker(): PreparationWorker | null;
  contextKey(): string | null;
  isOffline(): boolean;
  fetchRoutine(identity: OfflineIdentity, isCurrent: () => boolean): Promise<readonly RoutineRow[]>;
  /** Returns the ids of executions that are prepared, and unchanged since. */
  listPreparedExecutionIds(identity: OfflineIdentity, rows: readonly RoutineRow[]): Promise<string[]>;
  /** Also updates executions that are already prepared. */
  prepare(
    identity: OfflineIdentity,
    row: RoutineRow,
    isCurrent: () => boolean,
  ): Promise<AutomaticPreparationEntry>;
  /** The last status that was published for the current worker. */
  status(): AutomaticPreparationStatus | null;
  publish(status: AutomaticPreparationStatus): void;
  store(status: AutomaticPreparationStatus): Promise<void>;
}

export interface PreparationOptions {
  /** Starts a run even if the last one was complete and recent. */
  force?: boolean;
  /** The worker's list, if the caller has it. */
  items?: readonly RoutineRow[];
}

const MAX_EXECUTIONS = 250;
const BATCH_SIZE = 10;
const PARALLEL_PREPARATIONS = 2;
const STATUS_LIFETIME = 120_000;

export const isAutomaticPreparationEligible = ({ status, acao_disponivel }: RoutineRow) =>
  (status === 'PENDENTE' && acao_disponivel === 'INICIAR') ||
  (status === 'EM_ANDAMENTO' && acao_disponivel === 'CONTINUAR');

export class PreparationScheduler {
  /** Preparation runs in progress, by the key of their worker. */
  private readonly running = new Map<string, Promise<AutomaticPreparationStatus | null>>();

  constructor(private readonly deps: PreparationDeps) {}

  async prepareRoutineIfDue({
    force = false,
    items,
  }: PreparationOptions = {}): Promise<AutomaticPreparationStatus | null> {
    const worker = this.deps.worker();
    if (!worker) return null;
    const running = this.running.get(worker.key);
    if (running) return running;
    const last = this.deps.status();
    if (!force && last && isPreparationStatusRecent(last, items)) return last;
    const run = new PreparationRun(this.deps, worker)
      .prepareRoutineExecutions(items)
      .finally(() => this.running.delete(worker.key));
    this.running.set(worker.key, run);
    return run;
  }
}

const isPreparationStatusRecent = (
  { phase, entries, updatedAt }: AutomaticPreparationStatus,
  items: readonly RoutineRow[] = [],
) =>
  phase === 'complete' &&
  Date.now() - Date.parse(updatedAt) < STATUS_LIFETIME &&
  items.every(({ id }) => entries[id] !== undefined);

class PreparationRun {
  private status: AutomaticPreparationStatus;

  constructor(
    private readonly deps: PreparationDeps,
    private readonly worker: PreparationWorker,
  ) {
    this.status = summarizeAutomaticPreparationStatus({
      contextKey: worker.key,
      phase: 'running',
      consulted: 0,
      entries: {},
    });
  }

  async prepareRoutineExecutions(items?: readonly RoutineRow[]): Promise<AutomaticPreparationStatus | null> {
    const { deps, worker } = this;
    this.updateAndPublishPreparationStatus({});
    try {
      const received = items ?? (await deps.fetchRoutine(worker.identity, this.canContinuePreparation));
      if (!this.canContinuePreparation()) return this.endInterruptedPreparation();
      const rows = removeDuplicateRows(received);
      const ready = new Set(await deps.listPreparedExecutionIds(worker.identity, rows));
      if (!this.canContinuePreparation()) return this.endInterruptedPreparation();
      this.updateAndPublishPreparationStatus({
        consulted: received.length,
        entries: Object.fromEntries(
          rows.map(({ id }) => [id, { state: ready.has(id) ? 'ready' : 'pending' }]),
        ),
        ...(received.length > MAX_EXECUTIONS && {
          reason: `A rotina tem mais de ${MAX_EXECUTIONS} execuções; a cobertura automática exige consulta paginada.`,
        }),
      });
      await this.prepareAllExecutions(rows.filter(({ id }) => !ready.has(id)));
    } catch (failure) {
      return this.endPreparationRun(preparationFailureReason(failure));
    }
    return this.canContinuePreparation() ? this.endPreparationRun() : this.endInterruptedPreparation();
  }

  private readonly isWorkerUnchanged = () => this.deps.contextKey() === this.worker.key;
  private readonly canContinuePreparation = () => this.isWorkerUnchanged() && !this.deps.isOffline();

  private async prepareAllExecutions(rows: readonly RoutineRow[]): Promise<void> {
    for (let begin = 0; begin < rows.length && this.canContinuePreparation(); begin += BATCH_SIZE) {
      // parallel loops share this iterator, so that each execution is prepared only once
      const batch = rows.slice(begin, begin + BATCH_SIZE).values();
      await Promise.all(
        Array.from({ length: PARALLEL_PREPARATIONS }, () => this.prepareNextExecutions(batch)),
      );
      // lets the worker's list show what is prepared so far
      if (begin + BATCH_SIZE < rows.length) await this.deps.store(this.status).catch(() => {});
      // lets the browser update the page between two batches
      await new Promise((resolve) => setTimeout(resolve));
    }
  }

  private async prepareNextExecutions(batch: Iterable<RoutineRow>): Promise<void> {
    for (const row of batch) {
      if (!this.canContinuePreparation()) return;
      const entry = await this.deps
        .prepare(this.worker.identity, row, this.canContinuePreparation)
        .catch((failure: unknown) => ({
          state: 'error' as const,
          reason: preparationFailureReason(failure),
        }));
      if (!this.canContinuePreparation()) return;
      this.updateAndPublishPreparationStatus({ entries: { ...this.status.entries, [row.id]: entry } });
    }
  }

  private readonly endInterruptedPreparation = () =>
    this.endPreparationRun('Conexão interrompida; preparação será retomada.');

  private async endPreparationRun(reason?: string): Promise<AutomaticPreparationStatus | null> {
    if (!this.isWorkerUnchanged()) return null;
    this.updateAndPublishPreparationStatus({ phase: 'complete', ...(reason && { reason }) });
    try {
      await this.deps.store(this.status);
    } catch (failure) {
      if (!this.isWorkerUnchanged()) return null;
      // the failure of the run itself explains more than this one
      if (!reason) this.updateAndPublishPreparationStatus({ reason: preparationFailureReason(failure) });
    }
    return this.status;
  }

  private updateAndPublishPreparationStatus(changes: Partial<PreparationCoverage>): void {
    this.status = summarizeAutomaticPreparationStatus({ ...this.status, ...changes });
    this.deps.publish(this.status);
  }
}

/** If an execution is listed twice, its last row counts. */
const removeDuplicateRows = (rows: readonly RoutineRow[]) =>
  [...new Map(rows.map((row) => [row.id, row])).values()].slice(0, MAX_EXECUTIONS);
