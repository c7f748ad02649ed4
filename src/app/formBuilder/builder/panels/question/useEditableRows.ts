import { useState } from 'react';
import type { PanelTools } from '../panelTools';

/**
 * Returns the rows of a list in which each record is saved separately. A record that a colleague deletes stays in the
 * list while the user has unsaved edits in it.
 */
export function useEditableRows<Row extends { id: string }>(rows: readonly Row[], tools: PanelTools) {
  const [edited, setEdited] = useState<readonly { row: Row; index: number }[]>([]);
  const isIn = (list: readonly Row[], { id }: Row) => list.some((row) => row.id === id);
  const shown = edited
    .toSorted((a, b) => a.index - b.index)
    .reduce((list, { row, index }) => (isIn(list, row) ? list : list.toSpliced(index, 0, row)), rows);

  return shown.map((row, index) => ({
    row,
    isDeleted: !isIn(rows, row),
    tools: {
      ...tools,
      onDirtyChange(key: string, dirty: boolean, isSent: boolean) {
        const others = (all: typeof edited) => all.filter((other) => other.row.id !== row.id);
        setEdited((all) => (dirty ? [...others(all), { row, index }] : others(all)));
        tools.onDirtyChange(key, dirty, isSent);
      },
    },
  }));
}
