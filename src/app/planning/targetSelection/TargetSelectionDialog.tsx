/*
 * Lets the user search, filter and select targets in a dialog, then hands the selection to the
 * caller. `useTargetSelection` holds the filters, the list and the selection, and the dialog
 * passes that one object to the list and the bar below it. Nothing reaches the caller until the
 * user confirms, and leaving with a changed multiple selection first goes through the exit
 * protection.
 */
import { FormControlLabel, Switch, Typography } from '@mui/material';
import { useState } from 'react';
import type { TargetChoice } from '../../../client/records/targetChoice';
import { inflect, phrase } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { ListDialog } from '../../core/grid/ListDialog';
import { RecordTableOrCards } from '../../core/grid/RecordTableOrCards';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { isFormDirty } from '../../core/saving/edits/edits';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { OptionsLoadFailure } from '../OptionsLoadFailure';
import { buildTargetCardContent } from './buildTargetCardContent';
import { useTargetSelectionColumns } from './selectionColumns';
import type { FilteredTargetSelection } from './selectionState';
import { TargetSelectionBar } from './TargetSelectionBar';
import { type TargetSelection, type TargetSelectionStart, useTargetSelection } from './useTargetSelection';

interface TargetSelectionDialogProps extends TargetSelectionStart {
  title: string;
  /** Says above the list what the targets are selected for. */
  context?: string;
  /** `targets` is empty if all results of a filter were selected: then `capture` contains that filter. */
  onConfirm: (targets: TargetChoice[], capture: FilteredTargetSelection | null) => void;
  /**
   * Called through the exit protection, so it may come only after the user agrees to lose the
   * selection, or not at all.
   */
  onCancel: () => void;
}

/** Selects one target or many. Mount it only while it is open, as it reads the initial selection once. */
export function TargetSelectionDialog(props: TargetSelectionDialogProps) {
  const { title, context, isSingle, onConfirm, onCancel } = props;
  const words = usePortalWords(lowerFirst);
  // Gets all the props because they extend `TargetSelectionStart`, which holds what the hook
  // starts from.
  const choice = useTargetSelection(props, words);
  const { count, chosen, selection, list } = choice;
  // State without a setter keeps the selection of the first render. It is the basis for deciding
  // whether anything has changed.
  const [start] = useState(selection);
  // Only the ids and the captured filter count as content, so other fields of the selection can
  // change without causing a question on exit.
  const contentOf = ({ ids, capture }: typeof selection) => [ids, capture];
  // asks before the selection is lost, as users who clear the search with Escape may press it once too often
  const exit = useProtectedExit({
    enabled: !isSingle && isFormDirty(contentOf(start), contentOf(selection)),
  });

  // Confirming is blocked while targets are being read, since the selection would be incomplete. A
  // single selection needs exactly one target, a multiple one at least one. The bar with bulk
  // actions is left out for a single selection.
  return (
    <>
      <ListDialog
        title={title}
        confirmation={{
          label: isSingle ? 'Confirmar seleção' : `Confirmar (${count.toLocaleString('pt-BR')})`,
          disabled: choice.isReading || (isSingle ? count !== 1 : count === 0),
          // Both values are passed because either can hold the selection: the chosen targets, or a
          // filter that stands for all its results.
          onClick: () => onConfirm(chosen, selection.capture),
          testId: 'target-selection-confirm-icon',
        }}
        list={list}
        footer={!isSingle && <TargetSelectionBar choice={choice} words={words} />}
        onClose={() => exit.requestExit(onCancel)}
      >
        <SelectableTargets {...{ choice, words, context }} />
      </ListDialog>
      {exit.dialog}
    </>
  );
}

interface SelectableTargetsProps {
  choice: TargetSelection;
  words: PortalWords;
  context?: string;
}

/**
 * Shows the search, the filters and the list, which has three states. Without rows it shows a
 * failure if the query has an error, or else a loader. Once rows exist they stay in view, even if
 * a later query fails.
 */
function SelectableTargets({ choice, words, context }: SelectableTargetsProps) {
  const isNarrow = useIsNarrowScreen();
  // `rows` is renamed because it holds the selection controls for the table's rows, while
  // `list.rows` holds the targets. `choice.selection` below is the state with the ids and the
  // captured filter.
  const { source, filters, list, rows: selection, showsUnavailable, showsSelected } = choice;
  const columns = useTargetSelectionColumns(source.type, words);
  // While a captured filter is the selection, search and filters are locked. Otherwise the list
  // could show other results than those selected.
  const isHeld = choice.selection.capture !== null;
  // The default only satisfies the table, which is rendered when rows exist. The checks below use
  // `list.rows`, as an empty list must show the empty text and not the loader.
  const { rows = [] } = list;
  return (
    <>
      <GridToolbar
        filters={filters}
        placeholder="Código ou nome"
        // on a phone the keyboard would cover the list
        field={{ autoFocus: !isNarrow, disabled: isHeld }}
      >
        <ColumnsButton
          label="Seleção de colunas"
          heading="Colunas da tabela"
          restoresAbove
          columns={columns}
        />
        <FilterDrawer
          title="Filtros"
          description={filters.activeCount > 0 ? `${filters.activeCount} filtro(s) ativo(s)` : undefined}
          resetLabel="Limpar filtros"
          filters={filters}
          disabled={isHeld}
          after={
            <TargetFilterSwitch
              label="Somente selecionados"
              isOn={showsSelected}
              onChange={choice.showSelected}
            />
          }
        >
          {source.type === 'BATCH_EXECUTION' && (
            <TargetFilterSwitch
              label="Mostrar indisponíveis"
              isOn={showsUnavailable}
              onChange={choice.showUnavailable}
            />
          )}
        </FilterDrawer>
      </GridToolbar>
      {context && (
        <Typography variant="body2" color="textSecondary" sx={{ mb: 1 }}>
          {context}
        </Typography>
      )}
      {list.rows === undefined && list.query.isError && (
        <OptionsLoadFailure
          query={list.query}
          text={`Não foi possível carregar ${words.targets}. Tente novamente.`}
        />
      )}
      {list.rows === undefined && !list.query.isError && <CenteredLoader message="Carregando..." />}
      {list.rows !== undefined && (
        <RecordTableOrCards
          label={words.Targets}
          list={{ ...list, rows }}
          columns={columns}
          card={(target) => buildTargetCardContent(target, words, columns.visible)}
          rowKey={({ id }) => id}
          selection={selection}
          selectsOnPress
          minWidth={640}
          emptyText={`${phrase('Nenhuma', words.Target)} ${showsUnavailable ? '' : 'elegível '}${inflect('encontrada', words.Target)} com os filtros atuais.`}
        />
      )}
    </>
  );
}

/**
 * The parent owns the value, so the switch moves only when `isOn` changes.
 */
interface TargetFilterSwitchProps {
  label: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

function TargetFilterSwitch({ label, isOn, onChange }: TargetFilterSwitchProps) {
  // Drops the event and passes on only the new value, so setters such as `choice.showSelected` fit
  // directly.
  return (
    <FormControlLabel
      label={label}
      control={<Switch checked={isOn} onChange={(_event, isChosen) => onChange(isChosen)} />}
    />
  );
}
