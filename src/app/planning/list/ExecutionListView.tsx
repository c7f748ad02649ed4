import { Alert, Box } from '@mui/material';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import type { ExecutionStart } from '../../core/executions/useStartExecution';
import { GridPager } from '../../core/grid/lists/GridPager';
import { LoadingOverlay } from '../../core/grid/lists/LoadingOverlay';
import type { RowSelection } from '../../core/grid/table/useRowSelection';
import type { PlanningRights } from '../planningRights';
import { ExecutionCard } from './days/ExecutionCard';
import { ExecutionsByDay } from './days/ExecutionsByDay';
import { ExecutionsTable } from './ExecutionsTable';
import type { RowHandlers } from './executionActions';
import { NoExecutionsFound } from './NoExecutionsFound';
import type { ExecutionList } from './useExecutionList';

interface ExecutionListViewProps {
  executionList: ExecutionList;
  rights: PlanningRights;
  handlers: RowHandlers;
  start: ExecutionStart | null;
  selection?: RowSelection<ExecutionSummary>;
}

/** Shows the executions by day on a phone, else as a table with pages. */
export function ExecutionListView({
  executionList,
  rights,
  handlers,
  start,
  selection,
}: ExecutionListViewProps) {
  const { words, list, days, columns, savedScroll } = executionList;
  const emptyText = <NoExecutionsFound executionList={executionList} rights={rights} />;
  const shared = { words, rights, handlers, start, selection };
  if (!days) {
    return (
      <>
        <ExecutionsTable
          {...shared}
          list={list}
          columns={columns}
          emptyText={emptyText}
          savedScroll={savedScroll}
        />
        <GridPager list={list} />
      </>
    );
  }
  if (list.total === 0 && !list.isWaiting) return <Alert severity="info">{emptyText}</Alert>;
  return (
    <Box aria-busy={list.isWaiting} sx={{ position: 'relative' }}>
      <ExecutionsByDay list={days} words={words} selection={selection}>
        {(row) => <ExecutionCard row={row} {...shared} />}
      </ExecutionsByDay>
      <LoadingOverlay isWaiting={list.isWaiting} />
    </Box>
  );
}
