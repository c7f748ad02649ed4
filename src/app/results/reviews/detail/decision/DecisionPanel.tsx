import { Box, Button, GlobalStyles, Paper, Stack, Typography } from '@mui/material';
import { useState, useSyncExternalStore } from 'react';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { APP_BAR_HEIGHT } from '../../../../core/layout/frameSizes';
import { LOW_WINDOW } from '../../../../core/theme';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { ReviewNotes } from '../notes/ReviewNotes';
import { ReviewDecisionDialog } from './ReviewDecisionDialog';
import { REVIEW_ACTION_NAMES, REVIEW_ACTIONS, type ReviewAction } from './reviewActions';

interface DecisionPanelProps {
  review: ReviewRecord;
  canDecide: boolean;
  notes: ReviewNotes;
  words: PortalWords;
  /** Whether the answers are loaded: reviewers can't decide before. */
  hasAnswers: boolean;
}

/** Buttons that decide the current round. They work with unsaved notes, as a decision saves these first. */
export function DecisionPanel({ review, canDecide, notes, words, hasAnswers }: DecisionPanelProps) {
  const [chosen, setChosen] = useState<ReviewAction | null>(null);
  const isSaving = useSyncExternalStore(notes.subscribe, notes.hasUnsavedNotes);
  let hint = 'Avalie as respostas e selecione a decisão final para esta revisão.';
  if (!hasAnswers) hint = 'A decisão fica disponível assim que as respostas deste ciclo forem carregadas.';
  else if (isSaving) hint = 'Salvando observações por pergunta antes de concluir...';
  return (
    <>
      {canDecide && (
        <Paper component="section" variant="outlined" sx={PANEL}>
          <GlobalStyles styles={SCROLL_PADDING} />
          <Box sx={{ flex: '1 1 320px' }}>
            <Typography component="h2" variant="subtitle1" sx={{ fontWeight: 600 }}>
              Decisão da revisão
            </Typography>
            <Typography variant="body2" color="textSecondary" role="status">
              {hint}
            </Typography>
          </Box>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
            {REVIEW_ACTION_NAMES.map((action) => (
              <Button
                key={action}
                variant="contained"
                color={REVIEW_ACTIONS[action].color}
                disabled={!hasAnswers}
                onClick={() => setChosen(action)}
              >
                {REVIEW_ACTIONS[action].button}
              </Button>
            ))}
          </Stack>
        </Paper>
      )}
      {chosen && (
        <ReviewDecisionDialog
          key={chosen}
          action={chosen}
          {...{ review, notes, words }}
          onClose={() => setChosen(null)}
        />
      )}
    </>
  );
}

/** Height of the panel on large screens, where it takes one line. */
export const DECISION_HEIGHT = '86px';

/** Keeps focused elements clear of the sticky panel, even if it takes two lines. */
const SCROLL_PADDING = {
  '@media (min-width: 900px) and (min-height: 481px)': { html: { scrollPaddingTop: 190 } },
};

/** Sticky on wide screens, as the list of answers is long. */
const PANEL = {
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 1,
  px: 2,
  py: 1,
  minHeight: { lg: DECISION_HEIGHT },
  position: { md: 'sticky' },
  top: APP_BAR_HEIGHT.sm,
  zIndex: 2,
  [LOW_WINDOW]: { position: 'static' },
};
