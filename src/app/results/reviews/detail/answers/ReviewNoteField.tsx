import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import { Box, Button, Stack, TextField, Typography } from '@mui/material';
import { useEffect } from 'react';
import { errorText } from '../../../../../client/errors';
import { ActionButton } from '../../../../core/widgets/ActionButton';
import type { ReviewNote, ReviewNotes } from '../notes/ReviewNotes';

interface ReviewNoteFieldProps {
  notes: ReviewNotes;
  note: ReviewNote;
  questionId: string;
  questionTitle: string;
  label: string;
}

/** Field for the reviewer's note on one answer, which is saved automatically. */
export function ReviewNoteField({ notes, note, questionId, questionTitle, label }: ReviewNoteFieldProps) {
  const { text, state, failure } = note;
  useEffect(() => () => notes.saveDebouncedNoteNow(questionId), [notes, questionId]);
  const hasText = text.trim() !== '';
  const isFailed = state === 'failed';
  return (
    <Box sx={{ ...NOTE_BOX, bgcolor: hasText ? '#fff4e5' : undefined }}>
      <Stack direction="row" sx={CAPTION}>
        <Typography variant="caption" sx={{ fontWeight: 600 }}>
          {label}
        </Typography>
        {hasText && (
          <ActionButton
            size="small"
            label="Remover observação"
            // not between two notes for the Tab key: the first space of the next note would remove it
            tabIndex={-1}
            onClick={() => notes.removeNote(questionId)}
            sx={{ my: -0.5 }}
          >
            <DeleteOutlinedIcon fontSize="small" />
          </ActionButton>
        )}
      </Stack>
      <TextField
        fullWidth
        multiline
        minRows={2}
        size="small"
        placeholder="Digite a observação do revisor..."
        value={text}
        error={isFailed}
        helperText={isFailed ? `Erro ao salvar: ${errorText(failure)}` : STATE_TEXTS[state]}
        onChange={({ target }) => notes.editNote(questionId, target.value)}
        slotProps={{
          htmlInput: { 'aria-label': `${label}: ${questionTitle}` },
          input: { sx: { ...NOTE_TEXT, bgcolor: 'background.paper' } },
          formHelperText: { role: 'status', sx: { mx: 0 } },
        }}
      />
      {isFailed && (
        <Button size="small" color="error" onClick={() => notes.revertNote(questionId)}>
          Descartar alteração
        </Button>
      )}
    </Box>
  );
}

// smaller on wide screens, where the note shares a row with the answer
export const NOTE_BOX = { p: { xs: 1, md: 0.5 }, borderRadius: 1 };
export const NOTE_TEXT = { typography: { md: 'body2' } };

/** As high as the remove button, so that the field doesn't move when the button appears. */
const CAPTION = {
  minHeight: 24,
  '@media (max-width: 599.95px), (pointer: coarse)': { minHeight: 36 },
  alignItems: 'center',
  justifyContent: 'space-between',
};

/** The blank reserves a line, so that nothing below moves while the reviewer types. */
const STATE_TEXTS = { idle: ' ', saving: 'Salvando...', saved: 'Salvo' };
