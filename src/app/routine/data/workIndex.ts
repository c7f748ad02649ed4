/** Loads the worker's own executions from the work package on this phone. */
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { AnswerOutbox } from '../../../offline/outbox/answerOutbox';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { MobileWorkPackageCoordinator } from '../../../offline/workPackage/coordinator';
import type { WorkItem } from '../../../offline/workPackage/workPackageRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import type { RoutineListRow } from './rows/routineRows';

/** Loaded rows, and the conditions under which they can be reused. */
export interface WorkIndexResult {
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
  /** Opens the vault if it is closed, then calls `read`. */
  withOpenVault<Result>(identity: OfflineIdentity, read: () => Promise<Result>): Promise<Result>;
  /** Loads the server's list, with all rows marked as not downloaded yet. */
  readServerList(): Promise<RoutineListRow[]>;
  /** Called if the first download fails or is incomplete. */
  onDownloadFailure(failure: unknown): void;
}

interface WorkIndexRequest {
  identity: OfflineIdentity;
  authSignature: string;
  offline: boolean;
  /** The rows on the screen, which came from the result `lastRead`. */
  shown?: RoutineListRow[];
  lastRead?: WorkIndexResult;
}

type Index = Awaited<ReturnType<MobileWorkPackageCoordinator['readRoutine']>>;

/**
 * Reads the work package. Executions that were started online count as ready if the phone can continue them offline.
 */
export async function readWorkPackageItems(
  { workPackage, answers }: ItemsDeps,
  identity: OfflineIdentity,
  offline: boolean,
): Promise<Index> {
  const index = await workPackage.readRoutine(identity);
  const unprepared = index.items.filter(
    (item) =>
      isRowActionUnavailable(item, offline) &&
      item.conflict === null &&
      // the phone still has the answers and the status from before the review
      item.status !== 'CORRECAO_SOLICITADA',
  );
  if (unprepared.length === 0) return index;
  const ids = unprepared.map(({ id }) => id);
  const statuses = Object.fromEntries(ids.map((id) => [id, 'EM_ANDAMENTO']));
  const begun = await answers.listReadyExecutionIds(identity, ids, statuses);
  return {
    ...index,
    items: index.items.map((item) => (begun.includes(item.id) ? markWorkItemAsStarted(item) : item)),
  };
}

const markWorkItemAsStarted = (item: WorkItem): WorkItem => ({
  ...item,
  status: 'EM_ANDAMENTO',
  operational: 'READY',
  routine: { ...item.routine, acao_disponivel: 'CONTINUAR' },
});

const hasWorkPackageItems = ({ complete, items }: Index) => complete || items.length > 0;

/** Returns the executions on the phone at once, and downloads changes in the background. */
export async function loadOwnExecutions(
  deps: WorkIndexDeps,
  request: WorkIndexRequest,
): Promise<WorkIndexResult> {
  const { workPackage } = deps;
  const { identity, authSignature, offline, shown = [] } = request;
  // not awaited: an event announces new executions, and the next read retries a failed download
  const downloadInBackground = (onFailure: (failure: unknown) => void = () => {}) => {
    if (!offline) workPackage.sync(identity).catch(onFailure);
  };

  let index: Index;
  try {
    const reused = await findReusableExecutionList(deps, request);
    if (reused) {
      downloadInBackground();
      return reused;
    }
    index = await deps.withOpenVault(identity, () => readWorkPackageItems(deps, identity, offline));
  } catch (failure) {
    throw mapRoutineOfflineError(failure);
  }
  const { indexRevision, items } = index;
  const read = { indexRevision, authSignature, offline };
  if (hasWorkPackageItems(index)) {
    downloadInBackground();
    const held = new Set(items.map(({ id }) => id));
    const awaited = index.complete ? [] : shown.filter((row) => row._awaits_download && !held.has(row.id));
    return { ...read, rows: [...items.map((item) => buildRowFromWorkItem(item, offline)), ...awaited] };
  }
  if (offline) {
    throw new RoutineOfflineError(
      'OFFLINE_DATA_NOT_SYNCED',
      'Conjunto de trabalho ainda não recebido neste aparelho.',
    );
  }
  // the first download may take minutes, so the server's list is shown meanwhile
  const listed = await deps.readServerList();
  downloadInBackground(deps.onDownloadFailure);
  return { ...read, rows: listed };
}

/** Removes the rows' actions, as the phone can't open executions before their download. */
export const markRowsAsAwaitingDownload = async (rows: RoutineRow[]): Promise<RoutineListRow[]> =>
  rows.map((row) => ({ ...row, acao_disponivel: null, _awaits_download: true }));

/** Returns the last result if the work package's revision hasn't changed, to avoid reading the whole package. */
async function findReusableExecutionList(
  deps: WorkIndexDeps,
  request: WorkIndexRequest,
): Promise<WorkIndexResult | null> {
  const { identity, shown, lastRead } = request;
  const mayReuse =
    shown && lastRead?.authSignature === request.authSignature && lastRead.offline === request.offline;
  if (!mayReuse) return null;
  const revision = await deps.withOpenVault(identity, () =>
    deps.workPackage.readRoutineIndexRevision(identity),
  );
  // compares the rows, too, as the runner may have marked some as started in the cached list
  const isSame =
    lastRead.indexRevision === revision && (lastRead.rows === shown || sameJsonContent(lastRead.rows, shown));
  return isSame ? { ...lastRead, rows: shown } : null;
}

type PackageMarks = Pick<WorkItem, 'operational' | 'conflict' | 'eligibility_code'>;

const getWorkPackageStatusFields = ({ operational, conflict, eligibility_code }: PackageMarks) => ({
  _work_package_operational: operational,
  _work_package_conflict: conflict,
  _work_package_eligibility_code: eligibility_code,
});

/** Code for an execution that a former version of the app has started on this phone. */
export const KEPT_BY_FORMER_VERSION = 'LOCALFIRST_LEGACY_START2_PRESENT';

/** Whether the row's action can't be used on this phone for now. */
const isRowActionUnavailable = (
  { operational, conflict, eligibility_code }: PackageMarks,
  offline: boolean,
) => conflict !== null || (offline && operational !== 'READY' && eligibility_code !== KEPT_BY_FORMER_VERSION);

function buildRowFromWorkItem(item: WorkItem, offline: boolean): RoutineRow {
  const { id, status, routine } = item;
  const acao_disponivel = isRowActionUnavailable(item, offline) ? null : routine.acao_disponivel;
  return { ...routine, id, status, acao_disponivel, ...getWorkPackageStatusFields(item) };
}

/** Marks which of the worker's own executions in the team's list the phone can open. */
export function addWorkPackageStatusToRows(
  rows: RoutineRow[],
  items: readonly WorkItem[],
  userId: string,
  offline: boolean,
): RoutineRow[] {
  const held = new Map(items.map((item) => [item.id, item]));
  return rows.map((row) => {
    const item = row.usuario_id === userId ? held.get(row.id) : undefined;
    if (!item) return row;
    const acao_disponivel = isRowActionUnavailable(item, offline) ? null : row.acao_disponivel;
    return { ...row, status: item.status, acao_disponivel, ...getWorkPackageStatusFields(item) };
  });
}
