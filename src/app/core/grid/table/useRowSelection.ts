import { useState } from 'react';

interface RowSelectionOptions<Row> {
  /** Returns the accessible name of a row's checkbox. */
  labelOf: (row: Row) => string;
  /** Accessible name of the checkbox that selects the whole page. */
  pageLabel: string;
  /** Tooltip of the page's checkbox. `isWhole` is true if a click deselects the page. */
  pageHint?: (isWhole: boolean) => string;
  /** Tooltip of the page's checkbox, if no row can be selected. */
  emptyPageText?: string;
  /** Returns why a row can't be selected, or null. */
  refusalOf?: (row: Row) => string | null;
  /** Allows only one selected row. */
  isSingle?: boolean;
  /** If given, the selection is cleared whenever this value changes. */
  view?: string;
}

/** The selected rows, including those on other pages. */
export interface RowSelection<Row> extends Omit<RowSelectionOptions<Row>, 'view'> {
  ids: string[];
  has: (row: Row) => boolean;
  toggle: (row: Row) => void;
  /** Selects all selectable rows of a page or, if they all are selected, deselects them. */
  togglePage: (rows: Row[]) => void;
  clear: () => void;
}

export function useRowSelection<Row extends { id: string }>({
  view,
  ...options
}: RowSelectionOptions<Row>): RowSelection<Row> & { rows: Row[]; deselect: (ids: string[]) => void } {
  const [selected, setSelected] = useState({ view, rows: [] as Row[] });
  const rows = selected.view === view ? selected.rows : [];
  const ids = rows.map(({ id }) => id);
  // a selected row can always be deselected, even if a colleague has changed it so that it couldn't be selected now
  const refusalOf = (row: Row) => (ids.includes(row.id) ? null : (options.refusalOf?.(row) ?? null));

  function toggle(some: Row[]) {
    const known = new Map([...some, ...rows].map((row) => [row.id, row]));
    const next = toggleSelectedIds(
      ids,
      some.map(({ id }) => id),
    );
    setSelected({ view, rows: next.flatMap((id) => known.get(id) ?? []) });
  }

  return {
    ...options,
    refusalOf,
    ids,
    /** The selected rows, as they were at that time: colleagues may have deleted some since. */
    rows,
    has: ({ id }) => ids.includes(id),
    toggle: (row) => toggle([row]),
    togglePage: (page) => toggle(page.filter((row) => !refusalOf(row))),
    clear: () => setSelected({ view, rows: [] }),
    deselect: (gone) =>
      setSelected((now) => ({ ...now, rows: now.rows.filter(({ id }) => !gone.includes(id)) })),
  };
}

/** Adds the missing ids or, if none is missing, removes them all. */
export function toggleSelectedIds(ids: string[], some: string[]): string[] {
  const missing = some.filter((id) => !ids.includes(id));
  return missing.length > 0 ? [...ids, ...missing] : ids.filter((id) => !some.includes(id));
}
