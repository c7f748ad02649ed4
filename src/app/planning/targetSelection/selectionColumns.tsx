/*
 * Defines the columns of the target selection table for each mode and keeps the user's layout of
 * them. The builder makes the full set of columns for a mode; the hook then puts them in the
 * stored order and passes them to `useGridColumns`, which looks after visibility and widths. The
 * order has its own preference, so moving a column and restoring the default are handled here and
 * laid over what `useGridColumns` returns.
 */
import { Chip, Tooltip } from '@mui/material';
import type { TargetChoiceSortKey } from '../../../client/records/target';
import type { TargetChoice } from '../../../client/records/targetChoice';
import { textOrDash } from '../../../text/cells';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { moveColumnKey, parseStoredColumns } from '../../core/grid/columns/gridColumns';
import { type GridColumns, useGridColumns } from '../../core/grid/columns/useGridColumns';
import { useUiPreference } from '../../core/preferences/useUiPreference';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../../targets/TargetResponsiblesSummary';
import { cityStateText, classificationNamesText } from '../../targets/targetRecord';
import type { TargetSelectionSource } from './offered/selectionSource';
import { formatExecutorOfTarget, getUnavailabilityReason, isTargetSelectable } from './targetChoice';

type Mode = TargetSelectionSource['type'];
type Column = GridColumn<TargetChoice, TargetChoiceSortKey>;

/**
 * Part of the key under which preferences are stored, so each mode keeps its own layout. Changing
 * one of these texts would detach users from the layout they have saved.
 */
const SCREENS: Record<Mode, string> = {
  MANUAL_EXECUTION: 'target-selection-individual',
  BATCH_EXECUTION: 'target-selection-batch',
  FORM_APPLICATION: 'target-selection-form-application',
};

/**
 * Keys of columns that have since been merged, with the key that replaces them. City and state now
 * share one column, so both lead to the same key.
 */
const FORMER_COLUMNS = { cidade: 'cidade_estado', uf: 'cidade_estado' };
/**
 * Only for the two execution modes, where one column shows all responsibles. Form application
 * still has `principal` and `apoio` as columns of their own, so renaming them there would lose
 * them.
 */
const FORMER_EXECUTION_COLUMNS = { ...FORMER_COLUMNS, principal: 'responsaveis', apoio: 'responsaveis' };
/**
 * The mode isn't part of these keys, so all three modes name the same older entries.
 */
const getLegacyStorageKeys = (part: string) => [`tovalin.execucoes.target-selection.columns.${part}.v1`];

function buildTargetSelectionColumns(mode: Mode, words: PortalWords): Column[] {
  const responsibles: Column = {
    key: 'responsaveis',
    label: words.Responsibles,
    minWidth: 210,
    sortKey: 'responsaveis',
    // Plain text beside the richer `cell`: all names, joined by commas.
    text: ({ responsaveis }) => responsaveis.map(({ nome }) => nome).join(', '),
    cell: (target) => <TargetResponsiblesSummary target={target} words={words} detailed />,
  };
  // Looks the name up among the target's responsibles by user id. If the id is null or not in that
  // list, `textOrDash` receives undefined.
  const responsibleName = (target: TargetChoice, id: string | null) =>
    textOrDash(target.responsaveis.find(({ usuario_id }) => usuario_id === id)?.nome);
  // These two have no `sortKey`, unlike the single column of responsibles that they replace in
  // form application.
  const mainAndSupport: Column[] = [
    {
      key: 'principal',
      label: words.MainResponsible,
      minWidth: 160,
      text: (target) => responsibleName(target, target.responsavel_usuario_id),
    },
    {
      key: 'apoio',
      label: words.SupportResponsible,
      minWidth: 160,
      text: (target) => responsibleName(target, target.responsavel_apoio_usuario_id),
    },
  ];
  const batchColumns: Column[] = [
    {
      key: 'executor',
      label: 'Executor',
      minWidth: 160,
      text: (target) => formatExecutorOfTarget(target) || '-',
    },
    {
      key: 'disponibilidade',
      label: 'Disponibilidade',
      minWidth: 140,
      // Text and chip must agree. Both depend on `isTargetSelectable`, as a reason for
      // unavailability is null exactly when the target can be selected.
      text: (target) => (isTargetSelectable(target) ? 'Disponível' : 'Indisponível'),
      cell: renderAvailabilityChip,
    },
  ];
  return [
    {
      key: 'codigo',
      label: 'Código',
      minWidth: 110,
      sortKey: 'codigo_externo',
      text: ({ codigo_externo }) => textOrDash(codigo_externo),
    },
    {
      key: 'nome',
      label: 'Nome',
      minWidth: 180,
      sortKey: 'nome',
      text: ({ nome }) => textOrDash(nome),
      cell: ({ nome }) => <strong>{textOrDash(nome)}</strong>,
    },
    {
      key: 'classificacoes',
      label: words.Classifications,
      minWidth: 160,
      text: classificationNamesText,
      cell: ({ classificacoes }) => <ClassificationChips classifications={classificacoes} compact adaptive />,
    },
    ...(mode === 'FORM_APPLICATION' ? mainAndSupport : [responsibles]),
    ...(mode === 'BATCH_EXECUTION' ? batchColumns : []),
    {
      key: 'cidade_estado',
      label: 'Cidade/UF',
      minWidth: 140,
      sortKey: 'cidade_estado',
      text: cityStateText,
    },
  ];
}

function renderAvailabilityChip(target: TargetChoice) {
  // Never empty for an unavailable target, because a general sentence stands in for a missing
  // message. Testing its truth is therefore enough to choose the chip.
  const refusal = getUnavailabilityReason(target);
  return refusal ? (
    <Tooltip title={refusal}>
      <Chip size="small" color="warning" label="Indisponível" />
    </Tooltip>
  ) : (
    <Chip size="small" color="success" label="Disponível" />
  );
}

/** Stores the order of all columns separately from the visible ones, so that hidden columns keep their position. */
export function useTargetSelectionColumns(mode: Mode, words: PortalWords): GridColumns<TargetChoice> {
  const user = useAuth().session?.user;
  // users can't make columns narrower than `minWidth`, as they choose targets by these texts
  const all = buildTargetSelectionColumns(mode, words).map((column) => ({
    ...column,
    leastWidth: column.minWidth,
  }));
  // The keys in the order in which they are built. They serve as the default order, as the default
  // set of visible columns and as the list that stored keys are checked against.
  const known = all.map(({ key }) => key);
  const renamed = mode === 'FORM_APPLICATION' ? FORMER_COLUMNS : FORMER_EXECUTION_COLUMNS;
  const [order, setOrder] = useUiPreference({
    context: { userId: user?.id, empresaId: user?.empresa_id },
    screen: SCREENS[mode],
    preference: 'columns-order',
    fallback: known,
    validate: (stored) => {
      const chosen = parseStoredColumns(stored, { known, renamed });
      // Appends the columns that the stored order lacks, so that a column added later still shows
      // up, at the end. The set drops repeated keys. For example, a stored `nome, codigo` becomes
      // `nome, codigo, classificacoes, responsaveis, cidade_estado` in a manual execution. If
      // parsing yields nothing usable, that result is passed on as it is.
      return chosen && [...new Set([...chosen, ...known])];
    },
    legacyKeys: getLegacyStorageKeys('order'),
  });
  // Gets the columns already in the user's order, hence `inFixedOrder`. A key without a matching
  // column is skipped rather than leaving a gap.
  const columns = useGridColumns<TargetChoice>({
    screen: SCREENS[mode],
    preferences: { columns: 'columns-visible', widths: 'columns-widths' },
    columns: order.flatMap((key) => all.find((column) => column.key === key) ?? []),
    defaultKeys: known,
    renamedKeys: renamed,
    inFixedOrder: true,
    lastColumn: 'stays',
    restoring: 'chooses-default-and-widths',
    legacyKeys: { columns: getLegacyStorageKeys('visible'), widths: getLegacyStorageKeys('widths') },
  });
  // The spread must come first, so that the two functions below take precedence over any of the
  // same name.
  return {
    ...columns,
    move: (key, place) => setOrder((keys) => moveColumnKey(keys, key, place)),
    // Order and the remaining preferences are stored apart, so both have to be reset.
    restoreDefault() {
      setOrder(known);
      columns.restoreDefault();
    },
  };
}
