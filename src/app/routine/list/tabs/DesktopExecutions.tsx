/*
 * Renders either an empty state or the status sections, depending on `rows`, and then the local
 * queue if the account has an identity. Each card gets its colour from the status group it is in,
 * not from its own row. Discarding local data ends in a message through `tell`, and the text for a
 * failure is handed to the queue in advance.
 */
import { phrase } from '../../../../text/words/agreement';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { LocalQueue } from '../../sendQueue/LocalQueue';
import { groupExecutions } from '../routineGroups';
import { ExecutionCard } from '../sections/ExecutionCard';
import { StatusSections } from '../sections/StatusSections';
import { EmptyTab } from './EmptyTab';
import type { ExecutionsTabProps } from './ExecutionsTab';

interface DesktopExecutionsProps extends ExecutionsTabProps {
  rows: RoutineListRow[];
}

export function DesktopExecutions({ visit, work, opening, tell, rows }: DesktopExecutionsProps) {
  const { account, words } = visit;
  // `identity` may be null, which hides the queue and the readiness chips. With an identity but
  // without `mayRespond`, only the chips are hidden.
  const { identity, mayRespond } = account;
  // The queue is a sibling of the list and not part of either branch, so local data stays
  // reachable when no execution matches the filter.
  return (
    <>
      {rows.length === 0 ? (
        <EmptyTab
          testId="routine-empty-state"
          title={`${phrase('Nenhuma', words.execution)} disponível neste momento.`}
          text={`Não há ${words.executions} pendentes, em andamento ou com correção solicitada para o filtro atual.`}
        />
      ) : (
        <StatusSections
          kind="routine"
          visit={visit}
          rows={rows}
          group={groupExecutions}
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
        <LocalQueue
          identity={identity}
          rows={work.queueRows}
          words={words}
          failureText="Não foi possível descartar os dados locais agora. Os dados permanecem preservados."
          onOpen={(id) => opening.openRunner(id, { offlineLocal: true, inspectLocalData: true })}
          onDiscarded={() => tell('Dados locais descartados. Nenhum registro no servidor foi alterado.')}
        />
      )}
    </>
  );
}
