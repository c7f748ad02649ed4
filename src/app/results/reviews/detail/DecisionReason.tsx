/*
 * Renders the reason of a decision as an outlined chip in the colour of its status, with the
 * quoted comment below. Each part appears only if its text is non-empty, and without both the
 * component renders nothing. The caller words the captions, so the same block serves the summary
 * and the list of rounds.
 */
import { Chip, Stack, Typography } from '@mui/material';
import type { ReviewRound } from '../../../../form/records/reviewRecords';
import { getStatusDisplay, REVIEW_STATUSES } from '../../../../form/statuses';

interface DecisionReasonProps {
  decision: ReviewRound;
  reasonCaption: string;
  /** Heading of the comment, where the context doesn't explain it. */
  commentCaption?: string;
}

/** Shows a reviewer's reason and comment for a decision, if there are any. */
export function DecisionReason({ decision, reasonCaption, commentCaption }: DecisionReasonProps) {
  const { status, motivo_codigo_snapshot: code, motivo_nome_snapshot: name, comentario } = decision;
  // A code alone isn't enough, as it is only a prefix to the name: code "A1" and name "Foto" under
  // the caption "Motivo" give "Motivo: [A1] Foto".
  if (!name && !comentario) return null;
  return (
    <Stack spacing={1} useFlexGap sx={{ alignItems: 'flex-start', mt: 1 }}>
      {name && (
        <Chip
          size="small"
          variant="outlined"
          color={getStatusDisplay(REVIEW_STATUSES, status).color}
          label={`${reasonCaption}: ${code ? `[${code}] ` : ''}${name}`}
          sx={{ height: 'auto', maxWidth: '100%', '& .MuiChip-label': { whiteSpace: 'normal', py: 0.25 } }}
        />
      )}
      {comentario && (
        <div>
          {commentCaption && (
            <Typography variant="caption" color="textSecondary">
              {commentCaption}
            </Typography>
          )}
          <Typography
            variant="body2"
            sx={{ fontStyle: 'italic', whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}
          >
            “{comentario}”
          </Typography>
        </div>
      )}
    </Stack>
  );
}
