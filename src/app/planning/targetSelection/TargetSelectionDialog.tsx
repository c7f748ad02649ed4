import CheckIcon from '@mui/icons-material/Check';
import CloseIcon from '@mui/icons-material/Close';
import {
  Box,
  Button,
  DialogTitle,
  FormControlLabel,
  Stack,
  Switch,
  Typography,
  useMediaQuery,
} from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { agree, phrase } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { CardList } from '../../core/grid/cards/CardList';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { GridPager } from '../../core/grid/lists/GridPager';
import { DataTable } from '../../core/grid/table/DataTable';
import { PageBox } from '../../core/grid/table/SelectionBoxes';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalWords } from '../../core/vocabulary/usePortalNomenclature';
import { ActionButton } from '../../core/widgets/ActionButton';
import { CenteredLoader } from '../../core/widgets/CenteredLoader';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { ChoiceFailure } from '../ChoiceFailure';
import { SelectableTargetCard } from './SelectableTargetCard';
import { SelectionBar } from './SelectionBar';
import { useSelectionColumns } from './selectionColumns';
import type { FilteredTargetSelection } from './selectionState';
import type { TargetChoice } from './targetChoice';
import { type TargetSelection, type TargetSelectionStart, useTargetSelection } from './useTargetSelection';

interface TargetSelectionDialogProps extends TargetSelectionStart {
  title: string;
  /** What the choice is for, in a few words. */
  context?: string;
  /** Without rows when all results of a filter were chosen: the capture stands for them. */
  onConfirm: (targets: TargetChoice[], capture: FilteredTargetSelection | null) => void;
  onCancel: () => void;
}

/** Chooses one target or many. Drawn only while it is open, so that each opening starts from what it is given. */
export function TargetSelectionDialog(props: TargetSelectionDialogProps) {
  const { title, context, isSingle, onConfirm, onCancel } = props;
  const words = usePortalWords(lowerFirst);
  const choice = useTargetSelection(props, words);
  const { count, chosen, selection, list } = choice;
  const isPhone = useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
  const isNarrow = useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));

  return (
    <BaseDialog
      open
      fullWidth
      maxWidth="xl"
      fullScreen={isPhone}
      onClose={onCancel}
      slotProps={{ paper: { sx: isPhone ? undefined : PAPER } }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', pr: 1.5 }}>
        <DialogTitle noWrap sx={{ flex: 1, fontWeight: 700 }}>
          {title}
        </DialogTitle>
        <ConfirmButton
          label={isSingle ? 'Confirmar seleção' : `Confirmar (${count.toLocaleString('pt-BR')})`}
          isIcon={isNarrow}
          disabled={choice.isReading || (isSingle ? count !== 1 : count === 0)}
          onClick={() => onConfirm(chosen, selection.capture)}
        />
        <ActionButton label="Fechar" onClick={onCancel}>
          <CloseIcon />
        </ActionButton>
      </Stack>
      <Stack
        sx={{
          flex: 1,
          minHeight: 0,
          px: { xs: 1.5, sm: 3 },
          pt: 1,
          overflowY: isNarrow ? 'auto' : undefined,
        }}
      >
        <Targets {...{ choice, words, context, isNarrow }} />
      </Stack>
      <Box sx={{ px: { xs: 0.5, sm: 2 } }}>
        {!isSingle && <SelectionBar choice={choice} words={words} />}
        <GridPager list={list} compact />
      </Box>
    </BaseDialog>
  );
}

const PAPER = { height: 'min(900px, calc(100dvh - 32px))', maxHeight: 'none', my: 2 };

interface ConfirmButtonProps {
  label: string;
  isIcon: boolean;
  disabled: boolean;
  onClick: () => void;
}

function ConfirmButton({ label, isIcon, ...button }: ConfirmButtonProps) {
  if (!isIcon) {
    return (
      <Button variant="contained" {...button}>
        {label}
      </Button>
    );
  }
  return (
    <ActionButton label={label} color="primary" {...button}>
      <CheckIcon data-testid="target-selection-confirm-icon" />
    </ActionButton>
  );
}

interface TargetsProps {
  choice: TargetSelection;
  words: PortalWords;
  context?: string;
  isNarrow: boolean;
}

function Targets({ choice, words, context, isNarrow }: TargetsProps) {
  const { source, filters, list, rows: selection, showsUnavailable, showsSelected } = choice;
  const columns = useSelectionColumns(source.type, words);
  const isHeld = choice.selection.capture !== null;
  const { rows = [] } = list;
  const shown = {
    label: words.Targets,
    list: { ...list, rows },
    rowKey: ({ id }: TargetChoice) => id,
    emptyText: `${phrase('Nenhuma', words.target)} ${showsUnavailable ? '' : 'elegível '}${agree('encontrada', words.target)} com os filtros atuais.`,
  };
  return (
    <>
      <GridToolbar
        filters={filters}
        placeholder="Código ou nome"
        // on a phone the keyboard would cover the list
        field={{ autoFocus: !isNarrow, disabled: isHeld }}
      >
        {isNarrow && !selection.isSingle && (
          <FormControlLabel
            label="Selecionar página"
            control={<PageBox rows={rows} selection={selection} />}
            sx={{ mr: 'auto' }}
          />
        )}
        <ColumnsButton label="Seleção de colunas" heading="Colunas da tabela" columns={columns} />
        <FilterDrawer title="Filtros" filters={filters} disabled={isHeld}>
          {source.type === 'BATCH_EXECUTION' && (
            <FormControlLabel
              label="Mostrar indisponíveis"
              control={
                <Switch
                  checked={showsUnavailable}
                  onChange={(_event, isShown) => choice.showUnavailable(isShown)}
                />
              }
            />
          )}
          <FormControlLabel
            label="Somente selecionados"
            control={
              <Switch checked={showsSelected} onChange={(_event, isShown) => choice.showSelected(isShown)} />
            }
          />
        </FilterDrawer>
      </GridToolbar>
      {context && (
        <Typography variant="body2" color="textSecondary" sx={{ mb: 1 }}>
          {context}
        </Typography>
      )}
      {list.rows === undefined && list.query.isError && (
        <ChoiceFailure
          query={list.query}
          text={`Não foi possível carregar ${words.targets}. Tente novamente.`}
        />
      )}
      {list.rows === undefined && !list.query.isError && <CenteredLoader message="Carregando..." />}
      {list.rows !== undefined && isNarrow && (
        <CardList {...shown}>
          {(target) => <SelectableTargetCard {...{ target, words, selection }} visible={columns.visible} />}
        </CardList>
      )}
      {list.rows !== undefined && !isNarrow && (
        <DataTable
          {...shown}
          columns={columns}
          selection={selection}
          minWidth={640}
          onOpen={selection.toggle}
        />
      )}
    </>
  );
}
