/*
 * Puts together the tools above the executions list: search, creation, batch actions, import,
 * export, columns and the filter drawer. The planning rights decide which of the actions appear,
 * while `executionList` supplies the state that the search, columns, export and drawer work on.
 * Starting a batch cancellation from the menu sets `cancelling.selection`, and the selection bar
 * then takes the menu's place until the selection ends.
 */
import AddIcon from '@mui/icons-material/Add';
import { useNavigate } from 'react-router';
import { ColumnsButton } from '../../../core/grid/columns/ColumnsButton';
import { ExportButton } from '../../../core/grid/exports/ExportButton';
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { BatchCancelling } from '../../changes/cancel/useBatchCancelling';
import { ExecutionImportButton } from '../../import/ExecutionImportButton';
import type { PlanningRights } from '../../planningRights';
import { CREATION_PATHS } from '../creationPaths';
import { ExecutionFilterDrawer } from '../filters/ExecutionFilterDrawer';
import type { ExecutionList } from '../useExecutionList';
import { BatchActionsMenu } from './BatchActionsMenu';
import { BatchCancelBar } from './BatchCancelBar';

interface ExecutionsToolbarProps {
  executionList: ExecutionList;
  rights: PlanningRights;
  cancelling: BatchCancelling;
  isNarrow: boolean;
}

export function ExecutionsToolbar({ executionList, rights, cancelling, isNarrow }: ExecutionsToolbarProps) {
  const { words, filters, columns, exported } = executionList;
  const navigate = useNavigate();
  // Falsy without a selection, which brings the batch menu back.
  const selectionBar = cancelling.selection && (
    <BatchCancelBar cancelling={cancelling} words={words} isNarrow={isNarrow} />
  );
  // During a selection the menu is hidden in both layouts. A wide window has the bar inside the
  // toolbar; a narrow one has it after the toolbar, as a sibling, where it can stick while the
  // list scrolls.
  return (
    <>
      <GridToolbar
        filters={filters}
        title={isNarrow ? undefined : words.Executions}
        placeholder={`Buscar por ${words.form}, ${words.target}, designado, executor ou ID`}
        searchError={filters.words.generalError}
      >
        {rights.createsOne && (
          <ActionButton label="Novo Registro" onClick={() => navigate(CREATION_PATHS.one)}>
            <AddIcon />
          </ActionButton>
        )}
        {selectionBar ? (
          !isNarrow && selectionBar
        ) : (
          <BatchActionsMenu rights={rights} onCancel={cancelling.startSelection} />
        )}
        {rights.imports && <ExecutionImportButton />}
        {rights.exports && <ExportButton source={exported} />}
        <ColumnsButton columns={columns} />
        <ExecutionFilterDrawer executionList={executionList} rights={rights} />
      </GridToolbar>
      {isNarrow && selectionBar}
    </>
  );
}
