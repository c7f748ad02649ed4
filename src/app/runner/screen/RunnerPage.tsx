/*
 * Puts the current page of the form on the screen, between the notices above it and the footer
 * below. `useShownPage` provides the sections, the rules take out hidden questions, and each
 * section's card gets the issues, operations, saved media and guidance of the review along with
 * them. These derived values are memoized, so cards keep receiving the same objects until their
 * source changes. Whether anything can be entered is decided once, in `useIsDisabled`, and holds
 * for the cards and the final observation alike.
 */
import { Alert, Stack } from '@mui/material';
import { useMemo } from 'react';
import { compareByOrderThenId } from '../../../form/filling/pages';
import { latestOperations } from '../../../form/filling/questionOperations';
import type { RuleVisibilityState } from '../../../form/filling/runnerRules';
import { questionsOf } from '../../../form/formItems';
import type { FormQuestion, FormSection } from '../../../form/formRecords';
import type { ReviewRecord } from '../../../form/reviewRecords';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import type { useExecutionEvidence } from '../media/useExecutionEvidence';
import { isEditable, isStartSuspended } from '../session/runnerFacts';
import { FinalObservationField } from './FinalObservationField';
import { RunnerNotices, SaveFailure } from './notices/RunnerNotices';
import { ProgressPanel } from './progress/ProgressPanel';
import { RunnerFooter } from './RunnerFooter';
import { RunnerSectionCard } from './RunnerSectionCard';
import { guidanceByQuestion } from './reviewGuidance';
import { useRunner, useRunnerState } from './runnerContext';
import { ScoreSummaryAlert } from './ScoreSummaryAlert';
import { PAGE_TOP_ID } from './showQuestion';
import { useCardHandlers } from './useCardHandlers';
import { useShownPage } from './useFilling';
import { useSavedMedia } from './useSavedMedia';

interface RunnerPageProps {
  /**
   * Null if there is no review; the cards then get an undefined `currentRodada`.
   */
  review: ReviewRecord | null;
  reviewFailure: unknown;
  evidence: ReturnType<typeof useExecutionEvidence>;
}

/** One page of the form, with what must be known around it. */
export function RunnerPage({ review, reviewFailure, evidence }: RunnerPageProps) {
  const { words } = useRunner();
  const { filling, index, sections, isLast } = useShownPage();
  const saved = useSavedMedia();
  const issues = useRunnerState((state) => state.issues);
  const operations = useRunnerState((state) => state.operations);
  const disabled = useIsDisabled();
  const handlers = useCardHandlers();
  const guidance = useMemo(() => guidanceByQuestion(review), [review]);
  // The map holds one issue per question: if a question has several, the last in the list replaces
  // the earlier ones.
  const news = useMemo(
    () => ({
      issues: new Map(issues.map((issue) => [issue.questionId, issue])),
      operations: latestOperations(operations),
    }),
    [issues, operations],
  );

  // Joining no sections gives an empty text, which `||` replaces but `??` would not. The index
  // counts from 0, so index 2 becomes `Seção 3`.
  const pageTitle = sections.map(({ nome }) => nome).join(' · ') || `Seção ${index + 1}`;
  const cards = useMemo(
    () => sections.map((section) => ({ section, questions: shownQuestions(section, filling.rules) })),
    [sections, filling.rules],
  );
  // Counts only what is shown: sections with 4 and 2 questions, one of them hidden, make 5.
  const questionCount = cards.reduce((count, { questions }) => count + questions.length, 0);
  // The page index is the key of the stack below, so turning the page builds its cards anew, and
  // nothing they hold themselves carries over to the next page.
  return (
    <>
      <RunnerNotices review={review} failure={reviewFailure} />
      <ProgressPanel
        pageTitle={pageTitle}
        questionCount={questionCount}
        page={{ index, count: filling.pages.length }}
        evidence={evidence}
      />
      <SaveFailure />
      {filling.sections.length === 0 && (
        <Alert severity="info">
          Este {words.form} não possui seções ou perguntas disponíveis para preenchimento.
        </Alert>
      )}
      <Stack
        key={index}
        id={PAGE_TOP_ID}
        spacing={3}
        useFlexGap
        sx={{ scrollMarginTop: { xs: '40px', sm: '100px' } }}
      >
        {cards.map(({ section, questions }) => (
          <RunnerSectionCard
            key={section.id}
            section={section}
            questions={questions}
            rules={filling.rules}
            saved={saved}
            news={news}
            disabled={disabled}
            guidance={guidance}
            currentRodada={review?.rodada}
            handlers={handlers}
          />
        ))}
      </Stack>
      <ScoreSummaryAlert />
      {isLast && <FinalObservationField disabled={disabled} />}
      <RunnerFooter hasPrevious={index > 0} isLast={isLast} />
    </>
  );
}

/**
 * `filter` returns a new array, so sorting in place leaves the order in the form's own data
 * untouched.
 */
function shownQuestions(section: FormSection, { hiddenQuestions }: RuleVisibilityState): FormQuestion[] {
  return questionsOf(section)
    .filter(({ id }) => !hiddenQuestions.has(id))
    .sort(compareByOrderThenId);
}

/** Nothing can be entered while the start position is missing, or while it isn't known what waits on this phone. */
function useIsDisabled(): boolean {
  const { rights, identity, prefersPhone } = useRunner().runner.world;
  return useRunnerState((state) => {
    // Unknown operations alone don't block the form. With a network and no preference for the
    // phone, the worker can begin before they are loaded; without a network, or if the phone is
    // preferred, entry waits for them. An execution created offline, or a missing identity, skips
    // this condition.
    const isUnknown = identity !== null && !state.execution._offline_created && !state.operationsLoaded;
    return (
      !isEditable(state, rights) ||
      isStartSuspended(state, rights) ||
      (isUnknown && (prefersPhone || offlineNetworkUnavailable()))
    );
  });
}
