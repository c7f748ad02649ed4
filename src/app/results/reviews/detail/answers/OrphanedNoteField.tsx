import { Box, Button, TextField, Typography } from '@mui/material';
import { reviewCycleLabel } from '../../../../../text/words/reviewCycles';
import type { OrphanedNote, ReviewNotes } from '../notes/ReviewNotes';

interface OrphanedNoteFieldProps {
  notes: ReviewNotes;
  orphan: OrphanedNote;
  /** Set if the note isn't shown beside its question. */
  questionTitle?: string;
}

/** Shows a note that the reviewer couldn't save before its round ended, to be copied or discarded. */
export function OrphanedNoteField({ notes, orphan, questionTitle }: OrphanedNoteFieldProps) {
  const { round, note } = orphan;
  const label = [`Observação não salva (${reviewCycleLabel(round)})`, questionTitle]
    .filter(Boolean)
    .join(': ');
  return (
    <Box sx={{ p: 1, borderRadius: 1, bgcolor: 'grey.100' }}>
      <Typography variant="caption" component="p" sx={{ mb: 0.5, fontWeight: 600 }}>
        {label}
      </Typography>
      <TextField
        fullWidth
        multiline
        error
        size="small"
        value={note.text}
        helperText="O ciclo terminou antes de ela ser salva. Copie o texto se ainda precisar dele."
        // selects the text, ready to be copied
        onFocus={({ target }) => target.select()}
        slotProps={{
          htmlInput: { readOnly: true, 'aria-label': label },
          formHelperText: { sx: { mx: 0 } },
        }}
      />
      <Button size="small" color="error" onClick={() => notes.discardOrphanedNote(note)}>
        Descartar
      </Button>
    </Box>
  );
}
