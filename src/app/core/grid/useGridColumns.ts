/*
 * Lets a user choose which columns of a grid are visible. The choice is a list of column keys that
 * `useUiPreference` holds for the user, `empresa_id` and screen, and `visible` is derived from it
 * on each render.
 */
import { useUiPreference } from '../preferences/useUiPreference';
import { useAuth } from '../session/authContext';
import { type GridColumnDefinition, toggleColumn, validateColumnChoice } from './gridColumns';

interface GridColumnsOptions<Row> {
  /** The name under which the choice is kept. */
  screen: string;
  columns: GridColumnDefinition<Row>[];
  defaultKeys: string[];
  legacyKeys?: string[];
}

/** Which of a grid's columns the user wants to see. */
export interface GridColumns<Row> {
  all: GridColumnDefinition<Row>[];
  visible: GridColumnDefinition<Row>[];
  toggle: (key: string) => void;
  restoreDefault: () => void;
}

export function useGridColumns<Row>(options: GridColumnsOptions<Row>): GridColumns<Row> {
  const { screen, columns, defaultKeys, legacyKeys } = options;
  const user = useAuth().session?.user;
  const [chosen, setChosen] = useUiPreference({
    context: { userId: user?.id, empresaId: user?.empresa_id },
    screen,
    preference: 'columns',
    fallback: defaultKeys,
    // Stored keys are checked against the present columns, as these may have changed since the
    // choice was made.
    validate: (stored) => {
      const known = columns.map((column) => column.key);
      return validateColumnChoice(stored, known);
    },
    legacyKeys,
  });
  // Filtering `columns` keeps their defined order, whatever the order of the keys: with columns a,
  // b, c, the choice [c, a] shows a, c.
  return {
    all: columns,
    visible: columns.filter((column) => chosen.includes(column.key)),
    toggle: (key) => setChosen((shown) => toggleColumn(shown, key)),
    restoreDefault: () => setChosen(defaultKeys),
  };
}
