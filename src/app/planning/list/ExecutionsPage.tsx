import { useState } from 'react';
import { canOpenFormsInProgress } from '../../../form/access/executionAccess';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import type { ScopeOffer } from '../../../form/records/planningRecords';
import { GridPage } from '../../core/grid/GridPage';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { useOpenUpToDateRecord } from '../../core/saving/useOpenUpToDateRecord';
import { useAuth } from '../../core/session/authContext';
import { ProgressDialog } from '../../core/widgets/dialogs/ProgressDialog';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { PageHeader } from '../../core/widgets/PageHeader';
import { BatchCancelDialog } from '../changes/cancel/BatchCancelDialog';
import { useBatchCancelling } from '../changes/cancel/useBatchCancelling';
import { ExecutionEditDialog } from '../changes/edit/ExecutionEditDialog';
import { loadExecutionSummary } from '../changes/edit/useTargetFormAndExecutorOptions';
import { useStartExecutionFromList } from '../changes/start/useStartExecutionFromList';
import { getPlanningRights } from '../planningRights';
import { ExecutionListView } from './ExecutionListView';
import { ExecutionsToolbar } from './toolbar/ExecutionsToolbar';
import { useExecutionList } from './useExecutionList';
import { useOpenExecution } from './useOpenExecution';

/** Page on which planners search, change, cancel and export executions. */
export function ExecutionsPage({ scopes }: { scopes: ScopeOffer }) {
  const isNarrow = useIsNarrowScreen();
  const rights = getPlanningRights(useAuth());
  const executionList = useExecutionList(scopes, isNarrow);
  const { words, filters, list } = executionList;
  const { openRunner, openResult } = useOpenExecution(executionList);
  const showStartedNotice = () => showSuccessNotice(`Registro de ${words.execution} iniciado.`);
  const starting = useStartExecutionFromList(
    // users may have the permission to start executions, but not to fill them
    canOpenFormsInProgress(rights.filling) ? openRunner : showStartedNotice,
  );
  const cancelling = useBatchCancelling(words);
  const [edited, setEdited] = useState<ExecutionSummary | null>(null);
  const opening = useOpenUpToDateRecord(loadExecutionSummary);
  // loads the current version first, as the list may be outdated and only changed fields are saved
  const edit = (row: ExecutionSummary) =>
    opening.readAndOpen(row.id, () => loadExecutionSummary(row), setEdited);
  const handlers = { edit, start: starting.start, openRunner, openResult };

  return (
    <GridPage>
      {isNarrow && (
        <PageHeader
          title={words.Executions}
          subtitle="Acompanhe pendências, continue preenchimentos e consulte resultados."
        />
      )}
      <ExecutionsToolbar {...{ executionList, rights, cancelling, isNarrow }} />
      {filters.requestParams && (
        <QueryContent
          query={list.query}
          loadingText={`Carregando ${words.executions}...`}
          failureText={`Não foi possível carregar ${words.executions}.`}
        >
          {() => (
            <ExecutionListView
              {...{ executionList, rights, handlers }}
              start={starting.running}
              selection={cancelling.selection}
            />
          )}
        </QueryContent>
      )}
      {edited && (
        <ExecutionEditDialog
          key={edited.id}
          row={edited}
          words={words}
          mayDelete={rights.cancels}
          onClose={() => setEdited(null)}
        />
      )}
      {opening.dialog}
      {cancelling.isConfirming && <BatchCancelDialog cancelling={cancelling} words={words} />}
      <ProgressDialog text={starting.running?.progress} onStopWaiting={starting.stopWaiting} />
    </GridPage>
  );
}
