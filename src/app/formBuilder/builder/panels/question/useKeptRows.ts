import { useState } from 'react';
import type { PanelTools } from '../panelTools';

/**
 * Returns the rows of a list in which each record is saved separately. A record that a colleague deletes stays in the
 * list while the user has unsaved edits in it.
 */
export function useKeptRows<Row extends { id: string }>(rows: readonly Row[], tools: PanelTools) {
  const [edited, setEdited] = useState<readonly { row: Row; place: number }[]>([]);
  const isIn = (list: readonly Row[], { id }: Row) => list.some((row) => row.id === id);
  const shown = edited
    .toSorted((a, b) => a.place - b.place)
    .reduce((list, { row, place }) => (isIn(list, row) ? list : list.toSpliced(place, 0, row)), rows);

  return shown.map((row, place) => ({
    row,
    isGone: !isIn(rows, row),
    tools: {
      ...tools,
      onDirtyChange(key: string, dirty: boolean, isSent: boolean) {
        const others = (all: typeof edited) => all.filter((other) => other.row.id !== row.id);
        setEdited((all) => (dirty ? [...others(all), { row, place }] : others(all)));
        tools.onDirtyChange(key, dirty, isSent);
      },
    },
  }));
}
