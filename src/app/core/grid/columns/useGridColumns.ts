import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';
import {
  type GridColumn,
  moveColumnKey,
  parseStoredColumns,
  parseStoredWidths,
  toggleColumnKey,
} from './gridColumns';

interface GridColumnsOptions<Row> {
  /** Name under which the column preferences are stored. */
  screen: string;
  /** Names of the two preferences, if they aren't `columns` and `widths`. */
  preferences?: { columns: string; widths: string };
  columns: GridColumn<Row>[];
  defaultKeys: string[];
  /** Columns that are always shown first. */
  pinnedKeys?: string[];
  /** New keys of renamed columns, by old key. */
  renamedKeys?: Record<string, string>;
  /** Keeps the order of `columns`: users can only show and hide them. */
  inFixedOrder?: boolean;
  /** What happens when the user hides the last visible column. By default, the table is then empty. */
  lastColumn?: 'stays' | 'brings-default';
  /**
   * What the button "Restaurar padrão" does. `forgets` deletes the stored columns, so that later changes of the default
   * apply. The others store the current default, with or without its widths.
   */
  restoring?: 'forgets' | 'chooses-default' | 'chooses-default-and-widths';
  /** `localStorage` keys under which earlier versions stored columns and widths. */
  legacyKeys?: { columns?: string[]; widths?: string[] };
}

/** Columns of a table. Only `visible` is set if users can't resize or move them. */
export interface TableColumns<Row> {
  visible: GridColumn<Row>[];
  /** Widths in pixels that the user has chosen, by column key. */
  widths?: Record<string, number>;
  resize?: (widths: Record<string, number>) => void;
  /** Moves a column to the position of another one. */
  move?: (key: string, place: string) => void;
}

/** Columns of a list as the user has arranged them. */
export interface GridColumns<Row> extends TableColumns<Row> {
  all: GridColumn<Row>[];
  pinnedKeys: string[];
  toggle: (key: string) => void;
  restoreDefault: () => void;
}

export function useGridColumns<Row>(options: GridColumnsOptions<Row>): GridColumns<Row> {
  const { screen, columns, defaultKeys, pinnedKeys = [], inFixedOrder = false, legacyKeys } = options;
  const { preferences = { columns: 'columns', widths: 'widths' } } = options;
  const user = useAuth().session?.user;
  const context = { userId: user?.id, empresaId: user?.empresa_id };
  const rules = {
    known: columns.map((column) => column.key),
    pinned: pinnedKeys,
    renamed: options.renamedKeys,
  };
  const [chosen, setChosen, forgetChosen] = useUiPreference({
    context,
    screen,
    preference: preferences.columns,
    fallback: defaultKeys,
    validate: (stored) => parseStoredColumns(stored, rules),
    legacyKeys: legacyKeys?.columns,
  });
  const [widths, setWidths] = useUiPreference<Record<string, number>>({
    context,
    screen,
    preference: preferences.widths,
    fallback: {},
    validate: (stored) => parseStoredWidths(stored, rules),
    legacyKeys: legacyKeys?.widths,
  });

  function updateChosenKeys(next: (shown: string[]) => string[]) {
    setChosen((shown) => {
      const keys = [...new Set([...pinnedKeys, ...next(shown)])];
      if (keys.length > 0 || !options.lastColumn) return keys;
      return options.lastColumn === 'stays' ? shown : defaultKeys;
    });
  }

  function restoreDefault() {
    if (options.restoring === 'forgets') forgetChosen();
    else setChosen(defaultKeys);
    if (options.restoring === 'chooses-default-and-widths') setWidths({});
  }

  const inChosenOrder = chosen.flatMap((key) => columns.find((column) => column.key === key) ?? []);
  return {
    all: columns,
    visible: inFixedOrder ? columns.filter((column) => chosen.includes(column.key)) : inChosenOrder,
    pinnedKeys,
    widths,
    toggle: (key) => updateChosenKeys((shown) => toggleColumnKey(shown, key)),
    move: inFixedOrder
      ? undefined
      : (key, place) => updateChosenKeys((shown) => moveColumnKey(shown, key, place)),
    resize: (sized) => setWidths((current) => ({ ...current, ...sized })),
    restoreDefault,
  };
}
