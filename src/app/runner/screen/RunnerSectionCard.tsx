/*
 * Draws one section of the form: a heading with counts, the description, and the cards of its
 * questions. The section receives maps for many questions and looks up each one's issue,
 * operation, media and guidance by id, so that a card gets only what concerns it. What is the same
 * for all of them, such as the handlers and the disabled flag, is passed on unchanged. Drafts
 * don't come through here, as each question reads its own from the runner's state.
 */
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { memo } from 'react';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import type { FormQuestion, FormSection } from '../../../form/formRecords';
import type { Filling } from '../session/filling';
import { type MediaByQuestion, mediaOf } from '../session/questionMedia';
import type { RunnerOperation } from '../session/runnerState';
import { RunnerQuestion } from './RunnerQuestion';
import { type GuidanceByQuestion, guidanceFor } from './reviewGuidance';
import { useRunner } from './runnerContext';
import type { CardHandlers } from './useCardHandlers';
import { useGrowingCount } from './useGrowingCount';

/** What has come up for single questions, by their ids. */
export interface QuestionNews {
  /**
   * A question without an entry has nothing to report: the lookup gives undefined, which leaves
   * the card's optional prop unset.
   */
  issues: ReadonlyMap<string, RunnerValidationIssue>;
  operations: ReadonlyMap<string, RunnerOperation>;
}

export interface SectionContent {
  rules: Filling['rules'];
  saved: MediaByQuestion;
  news: QuestionNews;
  disabled: boolean;
  guidance: GuidanceByQuestion;
  currentRodada?: number;
  handlers: CardHandlers;
}

interface RunnerSectionCardProps extends SectionContent {
  section: FormSection;
  /** Those that are shown, in their order. */
  questions: readonly FormQuestion[];
}

/**
 * memo compares the props by identity, so the maps, rules and handlers must stay the same objects
 * while nothing in them changes. A map that is rebuilt on each render would redraw the whole
 * section each time.
 */
export const RunnerSectionCard = memo(function RunnerSectionCard({
  section,
  questions,
  rules,
  saved,
  news,
  guidance,
  ...content
}: RunnerSectionCardProps) {
  const { executionId, isInAndroidApp } = useRunner().runner.world;
  // Limits only how many cards are drawn. With 40 questions and a count of 10, the first ten cards
  // appear while the chip already says 40. Cards are added at the end, so the numbers of those
  // already drawn don't change.
  const drawnCount = useGrowingCount(questions.length);
  // Counts only the questions that are shown, so a required one that is hidden doesn't add to the
  // chip.
  const requiredCount = questions.filter(({ id }) => rules.required.has(id)).length;

  return (
    <Paper
      component="section"
      aria-label={section.nome}
      elevation={0}
      sx={{ bgcolor: { xs: 'transparent', sm: 'background.paper' }, p: { xs: 0, sm: 3 }, borderRadius: 2 }}
    >
      {!isInAndroidApp && (
        <Stack
          direction="row"
          spacing={1}
          useFlexGap
          sx={{ display: { xs: 'none', sm: 'flex' }, alignItems: 'center', flexWrap: 'wrap', mb: 2 }}
        >
          <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
            {section.nome}
          </Typography>
          <Chip size="small" label={`${questions.length} pergunta(s)`} />
          {requiredCount > 0 && (
            <Chip size="small" variant="outlined" color="error" label={`${requiredCount} obrigatória(s)`} />
          )}
        </Stack>
      )}
      {section.descricao && (
        <Typography color="textSecondary" sx={{ mb: 2, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
          {section.descricao}
        </Typography>
      )}
      <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: 'minmax(0, 1fr)' }}>
        {questions.slice(0, drawnCount).map((question, place) => (
          <RunnerQuestion
            key={question.id}
            {...content}
            number={place + 1}
            question={question}
            executionId={executionId}
            media={mediaOf(saved, question.id)}
            issue={news.issues.get(question.id)}
            operation={news.operations.get(question.id)}
            required={rules.required.has(question.id)}
            reviewObservations={guidanceFor(guidance, question)}
          />
        ))}
      </Box>
    </Paper>
  );
});
