import { Stack } from '@mui/material';
import { useMemo } from 'react';
import { latestOperationByQuestion } from '../../../../form/filling/questionOperations';
import type { FormQuestion, FormSection } from '../../../../form/records/formRecords';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { BELOW_BARS } from '../../question/questionAnchor';
import type { VisibleForm } from '../../state/visibleForm';
import { useRunnerState } from '../runnerContext';
import { waitingCaptures } from '../waitingCaptures';
import { RunnerSectionCard } from './RunnerSectionCard';
import { guidanceByQuestion } from './reviewGuidance';
import { PAGE_TOP_ID } from './showQuestion';
import { useCardHandlers } from './useCardHandlers';
import { useGrowingCount } from './useGrowingCount';
import { useSavedMedia } from './useSavedMedia';

export interface ShownSection {
  section: FormSection;
  /** The visible questions, in order. */
  questions: readonly FormQuestion[];
}

interface PageSectionsProps {
  title: string;
  sections: readonly ShownSection[];
  rules: VisibleForm['rules'];
  review: ReviewRecord | null;
  disabled: boolean;
}

/** The sections of one page, rendered step by step from the top. */
export function PageSections({ title, sections, rules, review, disabled }: PageSectionsProps) {
  const saved = useSavedMedia();
  const issues = useRunnerState((state) => state.issues);
  const operations = useRunnerState((state) => state.operations);
  const media = useRunnerState((state) => state.media);
  const handlers = useCardHandlers();
  const guidance = useMemo(() => guidanceByQuestion(review), [review]);
  const news = useMemo(
    () => ({
      issues: new Map(issues.map((issue) => [issue.questionId, issue])),
      operations: latestOperationByQuestion(operations),
      captures: waitingCaptures(media),
    }),
    [issues, operations, media],
  );

  const drawn = useGrowingCount(sections.reduce((count, { questions }) => count + questions.length, 0));
  let end = 0;
  const begun = sections.flatMap(({ section, questions }) => {
    const start = end;
    end += questions.length;
    if (start >= drawn) return [];
    return { section, questions, drawnCount: Math.min(drawn - start, questions.length) };
  });
  return (
    <Stack
      id={PAGE_TOP_ID}
      role="group"
      aria-label={title}
      tabIndex={-1}
      spacing={3}
      useFlexGap
      sx={{ ...BELOW_BARS, outline: 0 }}
    >
      {begun.map((shown) => (
        <RunnerSectionCard
          key={shown.section.id}
          {...shown}
          rules={rules}
          saved={saved}
          news={news}
          disabled={disabled}
          guidance={guidance}
          currentRodada={review?.rodada}
          handlers={handlers}
        />
      ))}
    </Stack>
  );
}
