import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';
import { type GridColumn, moveColumn, readColumnChoice, readColumnWidths, toggleColumn } from './gridColumns';

interface GridColumnsOptions<Row> {
  /** The name under which the arrangement is kept. */
  screen: string;
  /** Under it, where these aren't called `columns` and `widths`. */
  preferences?: { columns: string; widths: string };
  columns: GridColumn<Row>[];
  defaultKeys: string[];
  /** Always shown, and always first. */
  pinnedKeys?: string[];
  /** Columns that have another key by now. */
  renamedKeys?: Record<string, string>;
  /** They keep the order of `columns`, whatever is chosen. */
  inFixedOrder?: boolean;
  /** What happens when the last column is taken away; otherwise none is left. */
  lastColumn?: 'stays' | 'brings-default';
  /**
   * What "Restaurar padrão" does: forget the user's columns, so that a later default reaches them as well, or
   * make the default of today their choice, for some screens together with the widths.
   */
  restoring?: 'forgets' | 'chooses-default' | 'chooses-default-and-widths';
  /** Where earlier versions kept the choice and the widths in this browser. */
  legacyKeys?: { columns?: string[]; widths?: string[] };
}

/** What a table draws. Lists whose columns nobody arranges give it `visible` alone. */
export interface TableColumns<Row> {
  visible: GridColumn<Row>[];
  /** In pixels. */
  widths?: Record<string, number>;
  resize?: (widths: Record<string, number>) => void;
  /** Puts a column where another one stands. */
  move?: (key: string, place: string) => void;
}

/** The columns of a list as one user has arranged them. */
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
    validate: (stored) => readColumnChoice(stored, rules),
    legacyKeys: legacyKeys?.columns,
  });
  const [widths, setWidths] = useUiPreference<Record<string, number>>({
    context,
    screen,
    preference: preferences.widths,
    fallback: {},
    validate: (stored) => readColumnWidths(stored, rules),
    legacyKeys: legacyKeys?.widths,
  });

  function choose(next: (shown: string[]) => string[]) {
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
    toggle: (key) => choose((shown) => toggleColumn(shown, key)),
    move: inFixedOrder ? undefined : (key, place) => choose((shown) => moveColumn(shown, key, place)),
    resize: (sized) => setWidths((current) => ({ ...current, ...sized })),
    restoreDefault,
  };
}
