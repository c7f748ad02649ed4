import { Chip, Stack, Typography } from '@mui/material';
import type { ReviewDecision } from '../../../../form/records/reviewRecords';

interface DecisionReasonProps {
  decision: ReviewDecision;
  reasonCaption: string;
}

/** Why somebody decided as they did; nothing where they didn't say. */
export function DecisionReason({ decision, reasonCaption }: DecisionReasonProps) {
  const { motivo_codigo_snapshot: code, motivo_nome_snapshot: name, comentario } = decision;
  if (!name && !comentario) return null;
  return (
    <Stack spacing={1} useFlexGap sx={{ alignItems: 'flex-start', mt: 1 }}>
      {name && (
        <Chip
          size="small"
          variant="outlined"
          label={`${reasonCaption}: ${code ? `[${code}] ` : ''}${name}`}
          sx={{ height: 'auto', maxWidth: '100%', '& .MuiChip-label': { whiteSpace: 'normal', py: 0.25 } }}
        />
      )}
      {comentario && (
        <Typography variant="body2" sx={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
          “{comentario}”
        </Typography>
      )}
    </Stack>
  );
}
