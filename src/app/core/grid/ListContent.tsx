/*
 * Hands `list.query` to `QueryContent`, and passes the rows and their pager as a function, so that
 * they are built only when `QueryContent` calls it.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { QueryContent } from '../widgets/loading/QueryContent';
import { GridPager } from './lists/GridPager';
import type { GridList } from './lists/gridList';
import { RecordTableOrCards, type RecordTableOrCardsProps } from './RecordTableOrCards';

interface ListContentProps<Row> extends RecordTableOrCardsProps<Row> {
  list: GridList<Row> & { query: UseQueryResult<unknown> };
  loadingText: string;
}

/** Loading state, error, or rows and pager of a list screen. */
export function ListContent<Row>({ loadingText, ...rows }: ListContentProps<Row>) {
  // `list` is read without being taken out of `rows`, since the table or cards need it too.
  const { list } = rows;
  return (
    <QueryContent query={list.query} loadingText={loadingText}>
      {() => (
        <>
          <RecordTableOrCards {...rows} />
          <GridPager list={list} />
        </>
      )}
    </QueryContent>
  );
}
