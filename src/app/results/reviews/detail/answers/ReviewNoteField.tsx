import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import { Box, Button, FormHelperText, Stack, TextField } from '@mui/material';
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
      <TextField
        fullWidth
        multiline
        size="small"
        // there is no room for more: whose note it is, and of which cycle, is heard only
        label="Observação"
        value={text}
        error={isFailed}
        onChange={({ target }) => notes.write(questionId, target.value)}
        slotProps={{
          htmlInput: { 'aria-label': `${label}: ${questionTitle}` },
          input: { sx: { bgcolor: 'background.paper' } },
        }}
      />
      <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
        <FormHelperText role="status" error={isFailed} sx={{ m: 0 }}>
          {isFailed ? `Erro ao salvar: ${errorText(failure)}` : STATE_TEXTS[state]}
        </FormHelperText>
        {hasText && (
          <ActionButton size="small" label="Remover observação" onClick={() => notes.remove(questionId)}>
            <DeleteOutlinedIcon fontSize="small" />
          </ActionButton>
        )}
      </Stack>
      {isFailed && (
        <Button size="small" color="error" onClick={() => notes.discard(questionId)}>
          Descartar alteração
        </Button>
      )}
    </Box>
  );
}

const STATE_TEXTS = { idle: '', saving: 'Salvando...', saved: 'Salvo' };
