import AddIcon from '@mui/icons-material/Add';
import { useNavigate } from 'react-router';
import { ColumnsButton } from '../../../core/grid/columns/ColumnsButton';
import { ExportButton } from '../../../core/grid/exports/ExportButton';
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { BatchCancelling } from '../../changes/cancel/useBatchCancelling';
import { ExecutionImportButton } from '../../import/ExecutionImportButton';
import type { PlanningRights } from '../../planningRights';
import { CREATION } from '../creationPaths';
import { ExecutionFilterDrawer } from '../filters/ExecutionFilterDrawer';
import type { ExecutionList } from '../useExecutionList';
import { BatchMenu } from './BatchMenu';
import { SelectionBar } from './SelectionBar';

interface ExecutionsToolbarProps {
  planned: ExecutionList;
  rights: PlanningRights;
  cancelling: BatchCancelling;
  isNarrow: boolean;
}

export function ExecutionsToolbar({ planned, rights, cancelling, isNarrow }: ExecutionsToolbarProps) {
  const { words, filters, columns, exported } = planned;
  const navigate = useNavigate();
  const selectionBar = cancelling.selection && (
    <SelectionBar cancelling={cancelling} words={words} isNarrow={isNarrow} />
  );
  return (
    <>
      <GridToolbar
        filters={filters}
        title={isNarrow ? undefined : words.Executions}
        placeholder={`Buscar por ${words.form}, ${words.target}, designado, executor ou ID`}
        searchError={filters.words.generalError}
      >
        {rights.createsOne && (
          <ActionButton label="Novo Registro" onClick={() => navigate(CREATION.one)}>
            <AddIcon />
          </ActionButton>
        )}
        {selectionBar ? (
          !isNarrow && selectionBar
        ) : (
          <BatchMenu rights={rights} onCancel={cancelling.choose} />
        )}
        {rights.imports && <ExecutionImportButton />}
        {rights.exports && <ExportButton source={exported} />}
        <ColumnsButton columns={columns} />
        <ExecutionFilterDrawer planned={planned} rights={rights} />
      </GridToolbar>
      {isNarrow && selectionBar}
    </>
  );
}
