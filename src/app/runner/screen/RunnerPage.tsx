import { Alert, Box, Stack } from '@mui/material';
import { useDeferredValue, useMemo } from 'react';
import { validateRunnerAnswers } from '../../../form/filling/answerIssues';
import { compareByOrderThenId } from '../../../form/filling/pages';
import type { RuleVisibilityState } from '../../../form/filling/runnerRules';
import { questionsOf } from '../../../form/formItems';
import type { FormQuestion, FormSection } from '../../../form/formRecords';
import type { ReviewRecord } from '../../../form/reviewRecords';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import type { useExecutionEvidence } from '../media/useExecutionEvidence';
import { mediaOf } from '../session/questionMedia';
import { isEditable, isStartSuspended } from '../session/runnerFacts';
import { FinalObservationField } from './FinalObservationField';
import { RunnerNotices, SaveFailure } from './notices/RunnerNotices';
import { CompactProgress } from './progress/CompactProgress';
import { FullProgress } from './progress/FullProgress';
import { RunnerFooter } from './RunnerFooter';
import { RunnerSectionCard } from './RunnerSectionCard';
import { guidanceByQuestion } from './reviewGuidance';
import { useRunner, useRunnerState } from './runnerContext';
import { ScoreSummaryAlert } from './ScoreSummaryAlert';
import { PAGE_TOP_ID } from './showQuestion';
import { useCardHandlers } from './useCardHandlers';
import { useShownPage } from './useFilling';
import { useRunnerProgress } from './useRunnerProgress';
import { useSavedMedia } from './useSavedMedia';

interface RunnerPageProps {
  review: ReviewRecord | null;
  reviewFailure: unknown;
  evidence: ReturnType<typeof useExecutionEvidence>;
}

/** One page of the form, with what must be known around it. */
export function RunnerPage({ review, reviewFailure, evidence }: RunnerPageProps) {
  const { runner, words } = useRunner();
  const { isInAndroidApp } = runner.world;
  const { filling, index, sections, isLast } = useShownPage();
  const saved = useSavedMedia();
  const progress = useRunnerProgress();
  const disabled = useIsDisabled();
  const handlers = useCardHandlers();
  const guidance = useMemo(() => guidanceByQuestion(review), [review]);
  const issueCount = useIssueCount();

  const pageTitle = sections.map(({ nome }) => nome).join(' · ') || `Seção ${index + 1}`;
  const cards = useMemo(
    () => sections.map((section) => ({ section, questions: shownQuestions(section, filling.rules) })),
    [sections, filling.rules],
  );
  const questionCount = cards.reduce((count, { questions }) => count + questions.length, 0);
  const panel = { pageTitle, progress, evidence };
  return (
    <>
      <RunnerNotices review={review} failure={reviewFailure} />
      {isInAndroidApp ? (
        <CompactProgress {...panel} />
      ) : (
        <>
          <Box sx={{ display: { sm: 'none' } }}>
            <CompactProgress {...panel} />
          </Box>
          <FullProgress
            {...panel}
            questionCount={questionCount}
            issueCount={issueCount}
            page={{ index, count: filling.pages.length }}
          />
        </>
      )}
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
            progress={progress}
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

function shownQuestions(section: FormSection, { hiddenQuestions }: RuleVisibilityState): FormQuestion[] {
  return questionsOf(section)
    .filter(({ id }) => !hiddenQuestions.has(id))
    .sort(compareByOrderThenId);
}

/** Nothing can be entered while the start position is missing, or while it isn't known what waits on this phone. */
function useIsDisabled(): boolean {
  const { rights, identity, prefersPhone } = useRunner().runner.world;
  return useRunnerState((state) => {
    const isUnknown = identity !== null && !state.execution._offline_created && !state.operationsLoaded;
    return (
      !isEditable(state, rights) ||
      isStartSuspended(state, rights) ||
      (isUnknown && (prefersPhone || offlineNetworkUnavailable()))
    );
  });
}

/** How many questions would still keep the execution from being finished. */
function useIssueCount(): number {
  const { filling } = useShownPage();
  const saved = useSavedMedia();
  const drafts = useDeferredValue(useRunnerState((state) => state.drafts));
  return useMemo(
    () =>
      validateRunnerAnswers(filling.sections, {
        rules: filling.rules,
        drafts,
        mediaOf: (questionId) => mediaOf(saved, questionId),
      }).length,
    [filling, drafts, saved],
  );
}
