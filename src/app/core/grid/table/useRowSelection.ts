import { useState } from 'react';

interface RowSelectionOptions<Row> {
  /** Names the tick box of a row. */
  labelOf: (row: Row) => string;
  /** Names the tick box that takes the whole page. */
  pageLabel: string;
  /** Why a row can't be chosen. */
  refusalOf?: (row: Row) => string | null;
  /** One row at most. */
  isSingle?: boolean;
  /** Given where a choice counts for one view of the list only; another view starts with none. */
  view?: string;
}

/** The rows that people have ticked, also those on other pages. */
export interface RowSelection<Row> extends Omit<RowSelectionOptions<Row>, 'view'> {
  ids: string[];
  has: (row: Row) => boolean;
  toggle: (row: Row) => void;
  /** Takes all that can be chosen on a page or, when they are, none of them. */
  togglePage: (rows: Row[]) => void;
  clear: () => void;
}

export function useRowSelection<Row extends { id: string }>({
  view,
  ...options
}: RowSelectionOptions<Row>): RowSelection<Row> {
  const [selected, setSelected] = useState({ view, ids: [] as string[] });
  const ids = selected.view === view ? selected.ids : [];
  const select = (next: string[]) => setSelected({ view, ids: next });
  // what colleagues have made impossible since it was chosen can still be let go
  const refusalOf = (row: Row) => (ids.includes(row.id) ? null : (options.refusalOf?.(row) ?? null));
  return {
    ...options,
    refusalOf,
    ids,
    has: ({ id }) => ids.includes(id),
    toggle: ({ id }) => select(withOrWithout(ids, [id])),
    togglePage(rows) {
      const selectable = rows.filter((row) => !refusalOf(row));
      select(
        withOrWithout(
          ids,
          selectable.map(({ id }) => id),
        ),
      );
    },
    clear: () => select([]),
  };
}

/** Adds what is missing; when nothing is, takes it all away. */
export function withOrWithout(ids: string[], some: string[]): string[] {
  const missing = some.filter((id) => !ids.includes(id));
  return missing.length > 0 ? [...ids, ...missing] : ids.filter((id) => !some.includes(id));
}
