import { Box, Button, GlobalStyles, Paper, Stack, Typography } from '@mui/material';
import { useState, useSyncExternalStore } from 'react';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { APP_BAR_HEIGHT } from '../../../../core/layout/frameSizes';
import { LOW_WINDOW } from '../../../../core/theme';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { ReviewNotes } from '../notes/ReviewNotes';
import type { ReviewRights } from '../reviewRights';
import { ReviewDecisionDialog } from './ReviewDecisionDialog';
import { ReviewerChangeDialog } from './ReviewerChangeDialog';
import { ACTIONS, REVIEW_ACTIONS, type ReviewAction } from './reviewActions';

interface DecisionPanelProps {
  review: ReviewRecord;
  rights: ReviewRights;
  notes: ReviewNotes;
  words: PortalWords;
  /** Nobody decides on what they couldn't read. */
  hasAnswers: boolean;
}

/** What can be done with an open review. Notes that are still on their way hold nobody up: a decision takes them along. */
export function DecisionPanel({ review, rights, notes, words, hasAnswers }: DecisionPanelProps) {
  const [open, setOpen] = useState<ReviewAction | 'reviewer' | null>(null);
  const isSaving = useSyncExternalStore(notes.subscribe, notes.hasUnsaved);
  const close = () => setOpen(null);
  let hint = 'Avalie as respostas e selecione a decisão final para esta revisão.';
  if (!hasAnswers) hint = 'A decisão fica disponível assim que as respostas deste ciclo forem carregadas.';
  else if (isSaving) hint = 'Salvando observações por pergunta antes de concluir...';
  return (
    <>
      {(rights.decides || rights.reassigns) && (
        <Paper component="section" variant="outlined" sx={[PANEL, rights.decides && AT_HAND]}>
          {rights.decides && (
            <Box sx={{ flex: '1 1 320px' }}>
              <GlobalStyles styles={CLEAR_OF_PANEL} />
              <Typography component="h2" variant="subtitle1" sx={{ fontWeight: 600 }}>
                Decisão da revisão
              </Typography>
              <Typography variant="body2" color="textSecondary" role="status">
                {hint}
              </Typography>
            </Box>
          )}
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
            {rights.decides &&
              ACTIONS.map((action) => (
                <Button
                  key={action}
                  variant="contained"
                  color={REVIEW_ACTIONS[action].color}
                  disabled={!hasAnswers}
                  onClick={() => setOpen(action)}
                >
                  {REVIEW_ACTIONS[action].button}
                </Button>
              ))}
            {rights.reassigns && (
              <Button variant="outlined" onClick={() => setOpen('reviewer')}>
                Alterar revisor
              </Button>
            )}
          </Stack>
        </Paper>
      )}
      {open === 'reviewer' && <ReviewerChangeDialog review={review} words={words} onClose={close} />}
      {open && open !== 'reviewer' && (
        <ReviewDecisionDialog key={open} action={open} {...{ review, notes, words }} onClose={close} />
      )}
    </>
  );
}

/** The panel's height on large screens, where it stands in one line. */
export const DECISION_HEIGHT = '86px';

/** What the keyboard leads back to stands below the panel, also where that takes two lines. */
const CLEAR_OF_PANEL = {
  '@media (min-width: 900px) and (min-height: 481px)': { html: { scrollPaddingTop: 190 } },
};

const PANEL = { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, px: 2, py: 1 };

/** The answers are many windows long: at a desk, the decision stays above them. */
const AT_HAND = {
  minHeight: { lg: DECISION_HEIGHT },
  position: { md: 'sticky' },
  top: APP_BAR_HEIGHT.sm,
  zIndex: 2,
  [LOW_WINDOW]: { position: 'static' },
};
