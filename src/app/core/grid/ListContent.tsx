import type { UseQueryResult } from '@tanstack/react-query';
import { QueryContent } from '../widgets/loading/QueryContent';
import { GridPager } from './lists/GridPager';
import type { GridList } from './lists/gridList';
import { RecordRows, type RecordRowsProps } from './RecordRows';

interface ListContentProps<Row> extends RecordRowsProps<Row> {
  list: GridList<Row> & { query: UseQueryResult<unknown> };
  loadingText: string;
}

/** What a list screen shows below its toolbar: that the list loads, why it can't be read, or its rows and pages. */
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
