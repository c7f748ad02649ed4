import type { UseQueryResult } from '@tanstack/react-query';
import { QueryContent } from '../widgets/loading/QueryContent';
import { GridPager } from './lists/GridPager';
import type { GridList } from './lists/gridList';
import { RecordRows, type RecordRowsProps } from './RecordRows';

interface ListContentProps<Row> extends RecordRowsProps<Row> {
  list: GridList<Row> & { query: UseQueryResult<unknown> };
  loadingText: string;
}

/** Loading state, error, or rows and pager of a list screen. */
export function ListContent<Row>({ loadingText, ...rows }: ListContentProps<Row>) {
  const { list } = rows;
  return (
    <QueryContent query={list.query} loadingText={loadingText}>
      {() => (
        <>
          <RecordRows {...rows} />
          <GridPager list={list} />
        </>
      )}
    </QueryContent>
  );
}
