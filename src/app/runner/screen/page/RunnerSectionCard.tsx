/*
 * Draws one section as a panel with an optional header and description and a grid of question
 * cards. It looks up each question's media, issue, operation, refusal and remarks and passes them
 * on as single props, so that a memoized question renders again only if its own values change.
 * Only the first renderedCount questions are drawn, while counts and estimated height cover the
 * whole section. Sections and cards use content visibility with placeholder sizes, so the browser
 * can skip what is off the screen.
 */
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { memo, useState } from 'react';
import type { RunnerValidationIssue } from '../../../../form/filling/answerIssues';
import type { FormSection } from '../../../../form/records/formRecords';
import type { OfflineAnswerOperation } from '../../../../offline/outbox/outboxRecords';
import { ignorePressesOnMovedRows } from '../../../core/presses/unseenContent';
import { serverExecutionIdOf } from '../../opened/openedExecution';
import { QuestionNumberContext } from '../../question/QuestionHeader';
import { type MediaByQuestion, mediaOfQuestion } from '../../state/questionMedia';
import type { VisibleForm } from '../../state/visibleForm';
import type { WaitingCaptures } from '../groupUnstoredPhotosByQuestion';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { explainEarlierAnswerRefusal } from './explainEarlierAnswerRefusal';
import { RunnerQuestion } from './RunnerQuestion';
import { findRemarksOfQuestion, type GuidanceByQuestion } from './reviewGuidance';
import type { CardHandlers } from './useQuestionCardHandlers';

/** Mistakes, unsent answers and unsaved camera photos, by question id. */
export interface QuestionStates {
  /**
   * A question without a mistake has no entry, and its card gets undefined.
   */
  issues: ReadonlyMap<string, RunnerValidationIssue>;
  /**
   * Holds one operation per question, the latest, even if the outbox has several.
   */
  operations: ReadonlyMap<string, OfflineAnswerOperation>;
  captures: ReadonlyMap<string, WaitingCaptures>;
}

interface RunnerSectionCardProps {
  section: FormSection;
  /**
   * How many questions to draw from the start of the section; it grows while the page is being
   * rendered and may be below questions.length.
   */
  renderedCount: number;
  rules: VisibleForm['rules'];
  saved: MediaByQuestion;
  questionStates: QuestionStates;
  disabled: boolean;
  guidance: GuidanceByQuestion;
  currentRodada?: number;
  handlers: CardHandlers;
}

/** Estimated height of a question in pixels. */
const CARD_HEIGHT = 240;

/**
 * On the smallest screens the section has no background or padding, so the cards use the full
 * width; from sm on it looks like a panel.
 */
const SECTION = {
  bgcolor: { xs: 'transparent', sm: 'background.paper' },
  p: { xs: 0, sm: 3 },
  borderRadius: 2,
  // skips sections outside the viewport: otherwise the browser would check each of their cards at every key press
  contentVisibility: 'auto',
  // leaves room for the focus ring of a card
  overflowClipMargin: '8px',
};

/**
 * The zero minimum lets the column become narrower than its content, which would otherwise widen
 * the page. Each card is also skipped on its own, so a long section that is partly visible doesn't
 * lay out all its cards.
 */
const CARDS = {
  display: 'grid',
  gap: 2,
  gridTemplateColumns: 'minmax(0, 1fr)',
  '& > *': { contentVisibility: 'auto', containIntrinsicSize: `auto ${CARD_HEIGHT}px` },
};

/**
 * The rest props in content (disabled, currentRodada and handlers) reach every question unchanged.
 * Memoization works only as long as the parent keeps the identity of saved, questionStates,
 * guidance and handlers.
 */
export const RunnerSectionCard = memo(function RunnerSectionCard({
  section,
  renderedCount,
  rules,
  saved,
  questionStates,
  guidance,
  ...content
}: RunnerSectionCardProps) {
  const { isInAndroidApp } = useRunnerContext().runner.deps;
  // Passed down as executionId, which the question uses only for its illustration.
  const pictureOwner = useRunnerState(({ execution }) => serverExecutionIdOf(execution));
  // Any new answer renders this card again, but each question receives only values derived from
  // its own answer.
  const answers = useRunnerState((state) => state.answers);
  const refused = useRunnerState(({ execution }) => execution._refused_answers);
  const { questions } = section;
  // Counts all questions of the section, not just those drawn so far, so the header doesn't change
  // while cards are being added.
  const requiredCount = questions.filter(({ id }) => rules.required.has(id)).length;
  // stays the same when a question appears: a new style would keep the browser from holding the answered one in place
  const [estimatedHeight] = useState(questions.length * CARD_HEIGHT);

  // A section with 5 questions at mount reserves 5 × 240 = 1200 px; with auto, the browser prefers
  // the size it last rendered. Question numbers start at 1 in each section and stay the same as
  // more cards are drawn, because the slice always begins at the first question. The label names
  // the section even where the header is omitted.
  return (
    <Paper
      component="section"
      aria-label={section.nome}
      elevation={0}
      sx={SECTION}
      style={{ containIntrinsicSize: `auto ${estimatedHeight}px` }}
    >
      {!isInAndroidApp && (
        <SectionHeader name={section.nome} count={questions.length} requiredCount={requiredCount} />
      )}
      {section.descricao && (
        <Typography color="textSecondary" sx={{ mb: 2, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
          {section.descricao}
        </Typography>
      )}
      <Box ref={ignorePressesOnMovedRows} sx={CARDS}>
        {questions.slice(0, renderedCount).map((question, place) => (
          <QuestionNumberContext key={question.id} value={place + 1}>
            <RunnerQuestion
              {...content}
              question={question}
              executionId={pictureOwner}
              media={mediaOfQuestion(saved, question.id)}
              issue={questionStates.issues.get(question.id)}
              operation={questionStates.operations.get(question.id)}
              refusal={explainEarlierAnswerRefusal(question, refused, answers[question.id])}
              captures={questionStates.captures.get(question.id)}
              answerStored={Boolean(answers[question.id]?.valor_data)}
              required={rules.required.has(question.id)}
              reviewObservations={findRemarksOfQuestion(guidance, question)}
            />
          </QuestionNumberContext>
        ))}
      </Box>
    </Paper>
  );
});

/**
 * Plain values only, so the memoized header renders again only when the name or a count changes.
 */
interface SectionHeaderProps {
  name: string;
  count: number;
  requiredCount: number;
}

const SectionHeader = memo(function SectionHeader({ name, count, requiredCount }: SectionHeaderProps) {
  // Hidden on the smallest screens. The chip for required questions is left out when there are
  // none.
  return (
    <Stack
      direction="row"
      spacing={1}
      useFlexGap
      sx={{ display: { xs: 'none', sm: 'flex' }, alignItems: 'center', flexWrap: 'wrap', mb: 2 }}
    >
      <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
        {name}
      </Typography>
      <Chip size="small" label={`${count} pergunta(s)`} />
      {requiredCount > 0 && (
        <Chip size="small" variant="outlined" color="error" label={`${requiredCount} obrigatória(s)`} />
      )}
    </Stack>
  );
});
