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

/** What the reviewer says of one answer. It is saved while people go on. */
export function ReviewNoteField({ notes, note, questionId, questionTitle, label }: ReviewNoteFieldProps) {
  const { text, state, failure } = note;
  useEffect(() => () => notes.sendWaiting(questionId), [notes, questionId]);
  const hasText = text.trim() !== '';
  const isFailed = state === 'failed';
  return (
    <Box sx={{ p: 1, borderRadius: 1, bgcolor: hasText ? '#fff4e5' : undefined }}>
      <Stack direction="row" sx={{ minHeight: 32, alignItems: 'center', justifyContent: 'space-between' }}>
        <Typography variant="caption" sx={{ fontWeight: 600 }}>
          {label}
        </Typography>
        {hasText && (
          <ActionButton size="small" label="Remover observação" onClick={() => notes.remove(questionId)}>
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
        onChange={({ target }) => notes.write(questionId, target.value)}
        slotProps={{
          htmlInput: { 'aria-label': `${label}: ${questionTitle}` },
          input: { sx: { bgcolor: 'background.paper' } },
          formHelperText: { role: 'status', sx: { mx: 0 } },
        }}
      />
      {isFailed && (
        <Button size="small" color="error" onClick={() => notes.discard(questionId)}>
          Descartar alteração
        </Button>
      )}
    </Box>
  );
}

/** The blank keeps the room, so that nothing below moves while somebody types. */
const STATE_TEXTS = { idle: ' ', saving: 'Salvando...', saved: 'Salvo' };
