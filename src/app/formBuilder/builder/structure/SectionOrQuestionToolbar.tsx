/*
 * Row of buttons to edit, move, duplicate or delete a section or question, used by both kinds of
 * card. It changes nothing itself: each button sends an action that names the `part`, and the
 * owner of `onAction` carries it out.
 */
import ArrowDownwardIcon from '@mui/icons-material/ArrowDownward';
import ArrowUpwardIcon from '@mui/icons-material/ArrowUpward';
import ContentCopyIcon from '@mui/icons-material/ContentCopy';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import { Stack } from '@mui/material';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { StructureAction } from '../actions/useFormStructureActions';
import type { SectionOrQuestion } from '../builderItems';
import { CARD_ACCENT_COLOR } from './cards';

export interface SectionOrQuestionToolbarProps {
  part: SectionOrQuestion;
  /**
   * First among its siblings, which for a question are those of its own section. Disables moving
   * up.
   */
  isFirst: boolean;
  /**
   * Disables moving down. With a single sibling, both flags are true.
   */
  isLast: boolean;
  onAction: (action: StructureAction) => void;
}

/**
 * As the row stops its clicks, the card never sees them, so the edit button has to send `choose`
 * itself. Its colour is the CSS variable that the frame of the card sets, so it follows the
 * selection without a re-render. A `step` of -1 moves the part one place up, and 1 moves it one
 * place down.
 */
export function SectionOrQuestionToolbar({ part, isFirst, isLast, onAction }: SectionOrQuestionToolbarProps) {
  return (
    // stops clicks from also selecting the card around the buttons
    <Stack direction="row" onClick={(event) => event.stopPropagation()} sx={{ flex: 'none', ml: 'auto' }}>
      <ActionButton
        size="small"
        label="Editar"
        tooltip="Editar propriedades"
        onClick={() => onAction({ type: 'choose', item: part })}
        sx={{ color: CARD_ACCENT_COLOR }}
      >
        <EditIcon fontSize="small" />
      </ActionButton>
      <ActionButton
        size="small"
        label="Mover para cima"
        disabled={isFirst}
        onClick={() => onAction({ type: 'move', part, step: -1 })}
      >
        <ArrowUpwardIcon fontSize="small" />
      </ActionButton>
      <ActionButton
        size="small"
        label="Mover para baixo"
        disabled={isLast}
        onClick={() => onAction({ type: 'move', part, step: 1 })}
      >
        <ArrowDownwardIcon fontSize="small" />
      </ActionButton>
      <ActionButton
        size="small"
        label={part.kind === 'section' ? 'Duplicar seção' : 'Duplicar pergunta'}
        onClick={() => onAction({ type: 'duplicate', part })}
      >
        <ContentCopyIcon fontSize="small" />
      </ActionButton>
      <ActionButton
        size="small"
        label="Excluir"
        color="error"
        onClick={() => onAction({ type: 'delete', part })}
      >
        <DeleteIcon fontSize="small" />
      </ActionButton>
    </Stack>
  );
}
