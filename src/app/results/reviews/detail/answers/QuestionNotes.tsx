import { Box, TextField, Typography } from '@mui/material';
import { useSyncExternalStore } from 'react';
import { reviewCycleLabel } from '../../../../../text/words/reviewCycles';
import { AnswerObservations, Observation } from '../../../answers/AnswerObservations';
import type { QuestionReport } from '../../../answers/reportContent';
import { isNoteUnsaved, type ReviewNotes } from '../notes/ReviewNotes';
import { OrphanedNoteField } from './OrphanedNoteField';
import { NOTE_BOX, NOTE_TEXT, ReviewNoteField } from './ReviewNoteField';

export interface QuestionNotesProps {
  notes: ReviewNotes;
  /** The review's current round, from 1. */
  round: number;
  /** Whether the user may write notes. */
  isEditable: boolean;
  /** Whether the user submitted the execution: then the reviewer's field is shown read-only. */
  isOwnWork: boolean;
}

export function QuestionNotes(props: QuestionNotesProps & { report: QuestionReport }) {
  const { report, notes } = props;
  const orphans = useSyncExternalStore(notes.subscribe, notes.readOrphanedNotes);
  return (
    <Box sx={{ display: 'grid', gap: 1.5, alignContent: 'start' }}>
      {orphans
        .filter(({ questionId }) => questionId === report.question.id)
        .map((orphan) => (
          <OrphanedNoteField key={orphan.round} notes={notes} orphan={orphan} />
        ))}
      <NotesOfAllRounds {...props} />
    </Box>
  );
}

const FIRST_ROUND_CAPTION = 'Observação do revisor';

function NotesOfAllRounds(props: QuestionNotesProps & { report: QuestionReport }) {
  const { report, notes, round, isEditable, isOwnWork } = props;
  const { question, observations } = report;
  const note = useSyncExternalStore(notes.subscribe, () => notes.readNote(question.id));
  const earlier = observations.filter(({ rodada }) => rodada < round);
  const present = observations.find(({ rodada }) => rodada === round)?.observacao;
  const caption = round > 1 ? reviewCycleLabel(round) : FIRST_ROUND_CAPTION;
  // an unsaved note stays editable, even if a colleague has decided the review meanwhile
  const isWritten = isEditable || isNoteUnsaved(note);
  if (!isWritten && !isOwnWork && observations.length === 0) {
    // hidden on narrow screens, where a dash without a column heading means nothing
    return <Typography sx={{ display: { xs: 'none', md: 'block' }, typography: 'body2' }}>—</Typography>;
  }
  return (
    <>
      <AnswerObservations reviewerObservations={earlier} currentRodada={round} />
      {isWritten ? (
        <ReviewNoteField
          notes={notes}
          note={note}
          questionId={question.id}
          questionTitle={question.titulo}
          label={round > 1 ? `Observação (${caption} - Atual)` : FIRST_ROUND_CAPTION}
        />
      ) : isOwnWork ? (
        <ReadOnlyNoteField caption={caption} text={present} questionTitle={question.titulo} />
      ) : (
        present && (
          <Observation isCurrent caption={caption}>
            {present}
          </Observation>
        )
      )}
    </>
  );
}

interface ReadOnlyNoteFieldProps {
  caption: string;
  text: string | undefined;
  questionTitle: string;
}

/** The reviewer's note, as the worker who submitted the execution sees it. */
function ReadOnlyNoteField({ caption, text = '', questionTitle }: ReadOnlyNoteFieldProps) {
  return (
    <Box sx={{ ...NOTE_BOX, bgcolor: 'grey.100' }}>
      <Typography variant="caption" component="p" sx={{ mb: 0.5, fontWeight: 600 }}>
        {caption}
      </Typography>
      <TextField
        fullWidth
        multiline
        disabled
        size="small"
        placeholder="Nenhuma observação registrada."
        value={text}
        slotProps={{ htmlInput: { 'aria-label': `${caption}: ${questionTitle}` }, input: { sx: NOTE_TEXT } }}
        // the usual colour of disabled text is too pale to read
        sx={{ '& textarea.Mui-disabled': { WebkitTextFillColor: 'inherit', color: 'text.primary' } }}
      />
    </Box>
  );
}
