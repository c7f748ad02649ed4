/** The worker's own executions as the day's download has brought them to this phone. */
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { AnswerOutbox } from '../../../offline/outbox/answerOutbox';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { MobileWorkPackageCoordinator } from '../../../offline/workPackage/coordinator';
import type { WorkItem } from '../../../offline/workPackage/workPackageRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import type { RoutineListRow } from './rows/routineRows';

/** Rows that were read, and what they hold for. */
export interface WorkIndexRead {
  indexRevision: string;
  authSignature: string;
  offline: boolean;
  rows: RoutineListRow[];
}

interface ItemsDeps {
  workPackage: Pick<MobileWorkPackageCoordinator, 'readRoutine'>;
  answers: Pick<AnswerOutbox, 'listReadyExecutionIds'>;
}

interface WorkIndexDeps extends ItemsDeps {
  workPackage: Pick<MobileWorkPackageCoordinator, 'readRoutine' | 'readRoutineIndexRevision' | 'sync'>;
  /** Opens the vault for the reading when it is closed. */
  unlocked<Result>(identity: OfflineIdentity, read: () => Promise<Result>): Promise<Result>;
  /** The list as the server has it, each row awaiting its download. */
  readServerList(): Promise<RoutineListRow[]>;
  /** The first download has not brought everything. */
  onDownloadFailure(failure: unknown): void;
}

interface Wanted {
  identity: OfflineIdentity;
  authSignature: string;
  offline: boolean;
  /** What the screen shows now, and the reading that it came from. */
  shown?: RoutineListRow[];
  lastRead?: WorkIndexRead;
}

type Index = Awaited<ReturnType<MobileWorkPackageCoordinator['readRoutine']>>;

/** Without a connection, work that was begun with one goes on answer by answer, though no download has prepared it. */
export async function readWorkItems(
  { workPackage, answers }: ItemsDeps,
  identity: OfflineIdentity,
  offline: boolean,
): Promise<Index> {
  const index = await workPackage.readRoutine(identity);
  const unprepared = index.items.filter((item) => isHeldBack(item, offline) && item.conflict === null);
  if (unprepared.length === 0) return index;
  const ids = unprepared.map(({ id }) => id);
  const statuses = Object.fromEntries(ids.map((id) => [id, 'EM_ANDAMENTO']));
  const begun = await answers.listReadyExecutionIds(identity, ids, statuses);
  return { ...index, items: index.items.map((item) => (begun.includes(item.id) ? asBegun(item) : item)) };
}

const asBegun = (item: WorkItem): WorkItem => ({
  ...item,
  status: 'EM_ANDAMENTO',
  operational: 'READY',
  routine: { ...item.routine, acao_disponivel: 'CONTINUAR' },
});

const isUsable = ({ complete, items }: Index) => complete || items.length > 0;

/** Shows what the phone has, and lets the download go on beside it. */
export async function readWorkIndex(deps: WorkIndexDeps, wanted: Wanted): Promise<WorkIndexRead> {
  const { workPackage } = deps;
  const { identity, authSignature, offline, shown = [] } = wanted;
  // what it brings is announced; what it doesn't is asked for again by the next reading
  const downloadBeside = (onFailure: (failure: unknown) => void = () => {}) => {
    if (!offline) workPackage.sync(identity).catch(onFailure);
  };

  let index: Index;
  try {
    const reused = await reusable(deps, wanted);
    if (reused) {
      downloadBeside();
      return reused;
    }
    index = await deps.unlocked(identity, () => readWorkItems(deps, identity, offline));
  } catch (failure) {
    throw mapRoutineOfflineError(failure);
  }
  const { indexRevision, items } = index;
  const read = { indexRevision, authSignature, offline };
  if (isUsable(index)) {
    downloadBeside();
    const held = new Set(items.map(({ id }) => id));
    const awaited = index.complete ? [] : shown.filter((row) => row._awaits_download && !held.has(row.id));
    return { ...read, rows: [...items.map((item) => rowOfWorkItem(item, offline)), ...awaited] };
  }
  if (offline) {
    throw new RoutineOfflineError(
      'OFFLINE_DATA_NOT_SYNCED',
      'Conjunto de trabalho ainda não recebido neste aparelho.',
    );
  }
  // the first download may take minutes: people see what they have to do while it is on its way
  const listed = await deps.readServerList();
  downloadBeside(deps.onDownloadFailure);
  return { ...read, rows: listed };
}

/** Nothing can be done with them on this phone before their download. */
export const awaitingDownload = async (rows: RoutineRow[]): Promise<RoutineListRow[]> =>
  rows.map((row) => ({ ...row, acao_disponivel: null, _awaits_download: true }));

/** One look at the revision is enough while nothing has changed. */
async function reusable(deps: WorkIndexDeps, wanted: Wanted): Promise<WorkIndexRead | null> {
  const { identity, shown, lastRead } = wanted;
  const mayHold =
    shown && lastRead?.authSignature === wanted.authSignature && lastRead.offline === wanted.offline;
  if (!mayHold) return null;
  const revision = await deps.unlocked(identity, () => deps.workPackage.readRoutineIndexRevision(identity));
  // the runner marks rows as started in what is shown
  const isSame =
    lastRead.indexRevision === revision && (lastRead.rows === shown || sameJsonContent(lastRead.rows, shown));
  return isSame ? { ...lastRead, rows: shown } : null;
}

type PackageMarks = Pick<WorkItem, 'operational' | 'conflict' | 'eligibility_code'>;

const marksOf = ({ operational, conflict, eligibility_code }: PackageMarks) => ({
  _work_package_operational: operational,
  _work_package_conflict: conflict,
  _work_package_eligibility_code: eligibility_code,
});

/** A start that a former version of the app has kept: it goes on in its own way. */
export const KEPT_BY_FORMER_VERSION = 'LOCALFIRST_LEGACY_START2_PRESENT';

/** Whether there is nothing to do with it on this phone for now. */
const isHeldBack = ({ operational, conflict, eligibility_code }: PackageMarks, offline: boolean) =>
  conflict !== null || (offline && operational !== 'READY' && eligibility_code !== KEPT_BY_FORMER_VERSION);

function rowOfWorkItem(item: WorkItem, offline: boolean): RoutineRow {
  const { id, status, routine } = item;
  const acao_disponivel = isHeldBack(item, offline) ? null : routine.acao_disponivel;
  return { ...routine, id, status, acao_disponivel, ...marksOf(item) };
}

/** In the team's list, the worker's own rows say what the phone can do with them; the others stay as they are. */
export function markOwnRows(
  rows: RoutineRow[],
  items: readonly WorkItem[],
  userId: string,
  offline: boolean,
): RoutineRow[] {
  const held = new Map(items.map((item) => [item.id, item]));
  return rows.map((row) => {
    const item = row.usuario_id === userId ? held.get(row.id) : undefined;
    if (!item) return row;
    const acao_disponivel = isHeldBack(item, offline) ? null : row.acao_disponivel;
    return { ...row, status: item.status, acao_disponivel, ...marksOf(item) };
  });
}
