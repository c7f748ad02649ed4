/*
 * Shows the open executions on a desktop, as cards grouped by status or as an empty state, and
 * below them the queue of local data. The queue doesn't depend on `rows`, so it is there even when
 * the list is empty. Opening an execution from the queue goes straight to `openRunner` by id,
 * while the cards go through the rest of `opening`.
 */
import { phrase } from '../../../../text/words/agreement';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { SendQueueList } from '../../sendQueue/SendQueueList';
import { groupExecutionsByStatus } from '../routineGroups';
import { ExecutionCard } from '../sections/ExecutionCard';
import { StatusSections } from '../sections/StatusSections';
import { EmptyTabCard } from './EmptyTabCard';
import type { ExecutionsTabProps } from './ExecutionsTab';

interface DesktopExecutionListProps extends ExecutionsTabProps {
  /**
   * The rows to show, already filtered by the caller; the queue takes its own from
   * `work.queueRows`.
   */
  rows: RoutineListRow[];
}

export function DesktopExecutionList({
  pageState,
  work,
  opening,
  showMessage,
  rows,
}: DesktopExecutionListProps) {
  const { account, words } = pageState;
  // Without an identity there is neither a readiness chip nor a queue. The chip also needs
  // `mayRespond`, whereas the queue appears without it.
  const { identity, mayRespond } = account;
  return (
    <>
      {rows.length === 0 ? (
        <EmptyTabCard
          testId="routine-empty-state"
          title={`${phrase('Nenhuma', words.execution)} disponível neste momento.`}
          text={`Não há ${words.executions} pendentes, em andamento ou com correção solicitada para o filtro atual.`}
        />
      ) : (
        <StatusSections
          kind="routine"
          pageState={pageState}
          rows={rows}
          group={groupExecutionsByStatus}
          renderCard={(row, { color }) => (
            <ExecutionCard
              row={row}
              color={color}
              words={words}
              showsReadiness={identity !== null && mayRespond}
              opening={opening}
            />
          )}
        />
      )}
      {identity && (
        <SendQueueList
          identity={identity}
          rows={work.queueRows}
          words={words}
          failureText="Não foi possível descartar os dados locais agora. Os dados permanecem preservados."
          onOpen={(id) => opening.openRunner(id, { offlineLocal: true, inspectLocalData: true })}
          onDiscarded={() =>
            showMessage('Dados locais descartados. Nenhum registro no servidor foi alterado.')
          }
        />
      )}
    </>
  );
}
