/**
 * Goes through the worker's list and makes each execution ready that can be filled without a connection. One run at a
 * time for each context: a run whose worker has gone ends without a word, one that loses the connection says so.
 */
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { PreparedWorker } from './coverage';
import { preparationFailureReason } from './failureReason';
import {
  type AutomaticPreparationEntry,
  type AutomaticPreparationStatus,
  type Coverage,
  summarizeAutomaticPreparationStatus,
} from './preparationStatus';

export interface PreparationDeps {
  /** Null without a connection, and while nobody is at work whose executions could be prepared. */
  worker(): PreparedWorker | null;
  contextKey(): string | null;
  isOffline(): boolean;
  fetchRoutine(identity: OfflineIdentity, isCurrent: () => boolean): Promise<readonly RoutineRow[]>;
  /** Which of these need no preparation any more. */
  listReady(
    identity: OfflineIdentity,
    ids: readonly string[],
    statusById: Readonly<Record<string, string>>,
  ): Promise<readonly string[]>;
  prepare(
    identity: OfflineIdentity,
    row: RoutineRow,
    isCurrent: () => boolean,
  ): Promise<AutomaticPreparationEntry>;
  /** The last that was published in this context. */
  status(): AutomaticPreparationStatus | null;
  publish(status: AutomaticPreparationStatus): void;
  store(status: AutomaticPreparationStatus): Promise<void>;
}

export interface PreparationWish {
  /** Also when the last run has left nothing to do. */
  force?: boolean;
  /** The worker's list, where it is at hand. */
  items?: readonly RoutineRow[];
}

const MAX_EXECUTIONS = 250;
const BATCH_SIZE = 10;
const AT_ONCE = 2;
const FRESH_FOR = 120_000;

export const isAutomaticPreparationEligible = ({ status, acao_disponivel }: RoutineRow) =>
  (status === 'PENDENTE' && acao_disponivel === 'INICIAR') ||
  (status === 'EM_ANDAMENTO' && acao_disponivel === 'CONTINUAR');

export class PreparationRuns {
  /** By context. */
  private readonly running = new Map<string, Promise<AutomaticPreparationStatus | null>>();

  constructor(private readonly deps: PreparationDeps) {}

  async trigger({ force = false, items }: PreparationWish = {}): Promise<AutomaticPreparationStatus | null> {
    const worker = this.deps.worker();
    if (!worker) return null;
    const running = this.running.get(worker.key);
    if (running) return running;
    const last = this.deps.status();
    if (!force && last && isStillGood(last, items)) return last;
    const run = new PreparationRun(this.deps, worker)
      .carryOut(items)
      .finally(() => this.running.delete(worker.key));
    this.running.set(worker.key, run);
    return run;
  }
}

const isStillGood = (
  { phase, entries, updatedAt }: AutomaticPreparationStatus,
  items: readonly RoutineRow[] = [],
) =>
  phase === 'complete' &&
  Date.now() - Date.parse(updatedAt) < FRESH_FOR &&
  items.every(({ id }) => entries[id] !== undefined);

class PreparationRun {
  private status: AutomaticPreparationStatus;

  constructor(
    private readonly deps: PreparationDeps,
    private readonly worker: PreparedWorker,
  ) {
    this.status = summarizeAutomaticPreparationStatus({
      contextKey: worker.key,
      phase: 'running',
      consulted: 0,
      entries: {},
    });
  }

  async carryOut(items?: readonly RoutineRow[]): Promise<AutomaticPreparationStatus | null> {
    const { deps, worker } = this;
    this.publish({});
    try {
      const received = items ?? (await deps.fetchRoutine(worker.identity, this.isLive));
      if (!this.isLive()) return this.interrupted();
      const rows = firstOfEach(received);
      const eligible = rows.filter(isAutomaticPreparationEligible);
      const ready = await this.listReady(eligible);
      if (!this.isLive()) return this.interrupted();
      this.publish({
        consulted: received.length,
        entries: Object.fromEntries(rows.map((row) => [row.id, entryBefore(row, ready)])),
        ...(received.length > MAX_EXECUTIONS && {
          reason: `A rotina tem mais de ${MAX_EXECUTIONS} execuções; a cobertura automática exige consulta paginada.`,
        }),
      });
      await this.prepareAll(eligible.filter(({ id }) => !ready.has(id)));
    } catch (failure) {
      return this.end(preparationFailureReason(failure));
    }
    return this.isLive() ? this.end() : this.interrupted();
  }

  private readonly isCurrent = () => this.deps.contextKey() === this.worker.key;
  private readonly isLive = () => this.isCurrent() && !this.deps.isOffline();

  private async listReady(rows: readonly RoutineRow[]): Promise<ReadonlySet<string>> {
    const statusById = Object.fromEntries(rows.map(({ id, status }) => [id, status]));
    return new Set(await this.deps.listReady(this.worker.identity, Object.keys(statusById), statusById));
  }

  private async prepareAll(rows: readonly RoutineRow[]): Promise<void> {
    for (let begin = 0; begin < rows.length && this.isLive(); begin += BATCH_SIZE) {
      // whoever is free takes the next
      const batch = rows.slice(begin, begin + BATCH_SIZE).values();
      await Promise.all(Array.from({ length: AT_ONCE }, () => this.prepareFrom(batch)));
      // lets the screens go on
      await new Promise((resolve) => setTimeout(resolve));
    }
  }

  private async prepareFrom(batch: Iterable<RoutineRow>): Promise<void> {
    for (const row of batch) {
      if (!this.isLive()) return;
      const entry = await this.deps
        .prepare(this.worker.identity, row, this.isLive)
        .catch((failure: unknown) => ({
          state: 'error' as const,
          reason: preparationFailureReason(failure),
        }));
      if (!this.isLive()) return;
      this.publish({ entries: { ...this.status.entries, [row.id]: entry } });
    }
  }

  private readonly interrupted = () => this.end('Conexão interrompida; preparação será retomada.');

  private async end(reason?: string): Promise<AutomaticPreparationStatus | null> {
    if (!this.isCurrent()) return null;
    this.publish({ phase: 'complete', ...(reason && { reason }) });
    try {
      await this.deps.store(this.status);
    } catch (failure) {
      if (!this.isCurrent()) return null;
      // an earlier failure says more
      if (!reason) this.publish({ reason: preparationFailureReason(failure) });
    }
    return this.status;
  }

  private publish(news: Partial<Coverage>): void {
    this.status = summarizeAutomaticPreparationStatus({ ...this.status, ...news });
    this.deps.publish(this.status);
  }
}

/** What is said last of an execution counts. */
const firstOfEach = (rows: readonly RoutineRow[]) =>
  [...new Map(rows.map((row) => [row.id, row])).values()].slice(0, MAX_EXECUTIONS);

function entryBefore(row: RoutineRow, ready: ReadonlySet<string>): AutomaticPreparationEntry {
  if (!isAutomaticPreparationEligible(row)) {
    return { state: 'incompatible', reason: 'Estado ou ação sem contrato offline.' };
  }
  return { state: ready.has(row.id) ? 'ready' : 'pending' };
}
