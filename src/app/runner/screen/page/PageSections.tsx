/*
 * Renders the sections of the current page in growing portions and gives each section card the
 * lookups it needs. Issues, outbox operations, unstored photos, saved media and review remarks are
 * grouped by question here once, and the cards pick out their own entries. The surrounding element
 * also guards against presses on content that has just appeared or moved, and handles the Tab key.
 */
import { Stack } from '@mui/material';
import { type KeyboardEvent, useEffect, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { findLatestOperationOfEachQuestion } from '../../../../form/filling/questionOperations';
import type { FormSection } from '../../../../form/records/formRecords';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { ignorePressesOnMovedRows, ignorePressesUntilSeen } from '../../../core/presses/unseenContent';
import { questionsIn } from '../../state/runnerState';
import type { VisibleForm } from '../../state/visibleForm';
import { groupUnstoredPhotosByQuestion } from '../groupUnstoredPhotosByQuestion';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { RunnerSectionCard } from './RunnerSectionCard';
import { groupRemarksByQuestion } from './reviewGuidance';
import { PAGE_TOP_ID } from './scrollToQuestion';
import { useIncrementalRendering } from './useIncrementalRendering';
import { useQuestionCardHandlers } from './useQuestionCardHandlers';
import { useSavedMediaByQuestion } from './useSavedMediaByQuestion';

interface PageSectionsProps {
  title: string;
  sections: readonly FormSection[];
  rules: VisibleForm['rules'];
  review: ReviewRecord | null;
  disabled: boolean;
}

/** The sections of one page, rendered step by step from the top. */
export function PageSections({ title, sections, rules, review, disabled }: PageSectionsProps) {
  const { shown } = useRunnerContext().runner;
  // a second tap on the button that has opened the page would answer a question
  useEffect(() => ignorePressesUntilSeen(document.getElementById(PAGE_TOP_ID)), []);
  const saved = useSavedMediaByQuestion();
  const issues = useRunnerState((state) => state.issues);
  const operations = useRunnerState((state) => state.operations);
  const media = useRunnerState((state) => state.media);
  const handlers = useQuestionCardHandlers();
  const guidance = useMemo(() => groupRemarksByQuestion(review), [review]);
  // The maps are rebuilt only when one of the three lists changes. Otherwise the memoized section
  // cards get the same object and can skip rendering. If a question has several issues, the last
  // one in the list wins.
  const questionStates = useMemo(
    () => ({
      issues: new Map(issues.map((issue) => [issue.questionId, issue])),
      operations: findLatestOperationOfEachQuestion(operations),
      captures: groupUnstoredPhotosByQuestion(media),
    }),
    [issues, operations, media],
  );

  // The limit counts questions across the whole page, not per section.
  const renderLimit = useIncrementalRendering(questionsIn(sections).length);
  let end = 0;
  // Shares the limit out from the top. With sections of 5, 4 and 3 questions and a limit of 7, the
  // first starts at 0 and gets 5, the second starts at 5 and gets min(7 - 5, 4) = 2, and the third
  // starts at 9 and is left out.
  const renderedSections = sections.flatMap((section) => {
    const start = end;
    end += section.questions.length;
    if (start >= renderLimit) return [];
    return { section, renderedCount: Math.min(renderLimit - start, section.questions.length) };
  });

  /** Shows the question that a typed number reveals before the browser moves the focus, which would skip it. */
  function showRevealedQuestion({ key }: KeyboardEvent) {
    // The key handler runs before the browser's own Tab action, and flushSync has the DOM updated
    // by the time it returns.
    if (key === 'Tab') flushSync(shown.showLatestState);
  }

  // Inside the map below, shown is a section with its count and not the runner's shown that the
  // key handler uses.
  return (
    <Stack
      ref={ignorePressesOnMovedRows}
      id={PAGE_TOP_ID}
      role="group"
      aria-label={title}
      tabIndex={-1}
      onKeyDown={showRevealedQuestion}
      spacing={3}
      useFlexGap
      sx={{ outline: 0 }}
    >
      {renderedSections.map((shown) => (
        <RunnerSectionCard
          key={shown.section.id}
          {...shown}
          rules={rules}
          saved={saved}
          questionStates={questionStates}
          disabled={disabled}
          guidance={guidance}
          currentRodada={review?.rodada}
          handlers={handlers}
        />
      ))}
    </Stack>
  );
}
