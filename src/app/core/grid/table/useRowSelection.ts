import { useState } from 'react';

interface RowSelectionOptions<Row> {
  /** Names the tick box of a row. */
  labelOf: (row: Row) => string;
  /** Names the tick box that takes the whole page. */
  pageLabel: string;
  /** What a mouse reads over it; `isWhole` when a press takes the page away. */
  pageHint?: (isWhole: boolean) => string;
  /** Why that tick box is grey where no row of the page can be chosen. */
  emptyPageText?: string;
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
}: RowSelectionOptions<Row>): RowSelection<Row> & { rows: Row[]; drop: (ids: string[]) => void } {
  const [selected, setSelected] = useState({ view, rows: [] as Row[] });
  const rows = selected.view === view ? selected.rows : [];
  const ids = rows.map(({ id }) => id);
  // what colleagues have made impossible since it was chosen can still be let go
  const refusalOf = (row: Row) => (ids.includes(row.id) ? null : (options.refusalOf?.(row) ?? null));

  function toggle(some: Row[]) {
    const known = new Map([...some, ...rows].map((row) => [row.id, row]));
    const next = withOrWithout(
      ids,
      some.map(({ id }) => id),
    );
    setSelected({ view, rows: next.flatMap((id) => known.get(id) ?? []) });
  }

  return {
    ...options,
    refusalOf,
    ids,
    /** As they were when they were ticked: colleagues may have deleted some since. */
    rows,
    has: ({ id }) => ids.includes(id),
    toggle: (row) => toggle([row]),
    togglePage: (page) => toggle(page.filter((row) => !refusalOf(row))),
    clear: () => setSelected({ view, rows: [] }),
    drop: (gone) => setSelected((now) => ({ ...now, rows: now.rows.filter(({ id }) => !gone.includes(id)) })),
  };
}

/** Adds what is missing; when nothing is, takes it all away. */
export function withOrWithout(ids: string[], some: string[]): string[] {
  const missing = some.filter((id) => !ids.includes(id));
  return missing.length > 0 ? [...ids, ...missing] : ids.filter((id) => !some.includes(id));
}
