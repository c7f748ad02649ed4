/*
 * Shows one question on which the phone and the server disagree: both answers side by side and, if
 * the user may decide, a radio group to pick one. The card keeps no state of its own. The current
 * choice comes in as a prop, drives both the selected radio and the highlighted box, and changes
 * only when the parent handles `onChoose` and renders the card again.
 */
import { Box, Card, FormControlLabel, Radio, RadioGroup, Stack, Typography } from '@mui/material';
import { useId } from 'react';
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import type { ReconciliationDecision } from '../../../../offline/dormant/reconciliation/records/decisions';

type Decision = ReconciliationDecision['decision'];

interface AnswerConflictCardProps {
  question: ConflictResolutionView['divergentQuestions'][number];
  /**
   * Undefined until the question is decided. The radio group then gets a string that isn't
   * undefined, which keeps it a controlled input, and neither answer is highlighted.
   */
  choice: Decision | undefined;
  /** Missing if the user may not decide conflicts. */
  onChoose?: (decision: Decision) => void;
  /**
   * Turns off the radios only; both answers and the highlight stay visible. It has no effect
   * without `onChoose`, as there are no radios then.
   */
  disabled: boolean;
}

/** Shows the phone's and the server's answer to a question, and lets the user choose one. */
export function AnswerConflictCard({ question, choice, onChoose, disabled }: AnswerConflictCardProps) {
  const { questionId, order, title, localDisplayValue, serverDisplayValue } = question;
  // The id is unique to each mounted card, so with several cards in a list each radio group is
  // still labelled by its own heading.
  const titleId = useId();
  return (
    <Card variant="outlined" sx={{ p: 2 }} data-testid={`reconciliation-question-${questionId}`}>
      <Typography id={titleId} variant="subtitle2" component="h4" sx={{ mb: 1 }}>
        {order}. {title}
      </Typography>
      <Stack direction={{ xs: 'column', sm: 'row' }} spacing={1}>
        <AnswerVersion
          label="Resposta neste aparelho"
          value={localDisplayValue}
          testId={`reconciliation-local-value-${questionId}`}
          isChosen={choice === 'USE_LOCAL'}
        />
        <AnswerVersion
          label="Resposta no servidor"
          value={serverDisplayValue}
          testId={`reconciliation-server-value-${questionId}`}
          isChosen={choice === 'KEEP_SERVER'}
        />
      </Stack>
      {onChoose && (
        <RadioGroup
          aria-labelledby={titleId}
          data-testid={`reconciliation-decision-group-${questionId}`}
          value={choice ?? ''}
          onChange={(_, value) => onChoose(value as Decision)}
          sx={{ mt: 1 }}
        >
          <FormControlLabel
            value="USE_LOCAL"
            control={<Radio />}
            label="Usar resposta deste aparelho"
            disabled={disabled}
          />
          <FormControlLabel
            value="KEEP_SERVER"
            control={<Radio />}
            label="Manter resposta do servidor"
            disabled={disabled}
          />
        </RadioGroup>
      )}
    </Card>
  );
}

interface AnswerVersionProps {
  label: string;
  value: string;
  testId: string;
  isChosen: boolean;
}

/**
 * The border is equally wide whether or not the answer is chosen, so choosing changes the colour
 * without moving the layout. The zero minimum width and the wrapping rule let a long unbroken
 * answer shrink into its half of the row, and line breaks in an answer are kept.
 */
function AnswerVersion({ label, value, testId, isChosen }: AnswerVersionProps) {
  return (
    <Box
      sx={{
        flex: 1,
        minWidth: 0,
        p: 1.5,
        border: 2,
        borderRadius: 1,
        borderColor: isChosen ? 'primary.main' : 'divider',
      }}
    >
      <Typography variant="caption" color="textSecondary">
        {label}
      </Typography>
      <Typography
        variant="body2"
        data-testid={testId}
        sx={{ overflowWrap: 'anywhere', whiteSpace: 'pre-line' }}
      >
        {value}
      </Typography>
    </Box>
  );
}
