/*
 * Shows an execution's answers below a toolbar, filter chips and a count of questions.
 * `useAnswersTabState` holds the state that they share: toolbar and chips change it, and the list
 * draws the sections that remain. Chips and list are memoised, so a render in which only the
 * search text has changed skips them.
 */
import { Box, Button, Chip, Paper, Stack, Typography } from '@mui/material';
import { memo } from 'react';
import { countText } from '../../../../text/numbers';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import type { AnswerListProps } from '../../answers/AnswerSections';
import { ANSWER_FILTERS, type AnswerFilterKey, countMatchingQuestions } from '../../answers/answerFilters';
import { CompactAnswerList } from '../../answers/CompactAnswerList';
import { DetailedAnswerList } from '../../answers/DetailedAnswerList';
import type { ReportContent } from '../../answers/reportContent';
import type { PreviewIllustration } from '../../evidence/evidenceGroups';
import { AnswersToolbar } from './AnswersToolbar';
import { type AnswersView, useAnswersTabState } from './useAnswersTabState';

interface AnswersTabProps
  extends Pick<
    AnswerListProps,
    'currentRodada' | 'onPreviewMedia' | 'onCompareEvidence' | 'showScore' | 'highlightAnswerId'
  > {
  executionId: string;
  content: ReportContent;
  onPreviewIllustration: PreviewIllustration;
  /** CSS `top` at which the toolbar sticks while the answers scroll. */
  top: string;
}

/**
 * Typing rerenders this component but not its parent, so the props in `list` keep their identity
 * and the memoised list can skip the render.
 */
export function AnswersTab({ content, top, ...list }: AnswersTabProps) {
  const view = useAnswersTabState(content);
  const { execution } = usePortalWords();
  // Both follow the deferred search, not the text in the field, so list, count and empty message
  // agree with each other even while typing is ahead of them.
  const { sections, isFiltered } = view;
  // `sections` has to come after the spread `content`, whose own unfiltered `sections` would
  // otherwise replace it. An empty result of a filter offers to clear it, whereas a form without
  // sections gets `emptyMessage`.
  return (
    <Box data-testid="execution-answers" sx={SCROLL_MARGIN}>
      <AnswersToolbar view={view} top={top} />
      <FilterChips content={content} chosen={view.filter} onChoose={view.setFilter} />
      <Typography variant="caption" component="p" color="textSecondary" role="status" sx={{ my: 1 }}>
        {formatQuestionCounts(content, view)}
      </Typography>
      {isFiltered && sections.length === 0 ? (
        <NoQuestionsFound onClear={view.clear} />
      ) : (
        <AnswerList
          {...list}
          {...content}
          sections={sections}
          mode={view.mode}
          expandedSections={view.expanded}
          onToggleSection={view.toggleSection}
          emptyMessage={`A estrutura deste registro de ${execution} não possui seções ativas.`}
        />
      )}
    </Box>
  );
}

/** Prevents the sticky bars from covering an answer that a link scrolls to. */
const SCROLL_MARGIN = {
  '& :is([id^="answer-row-"], [id^="answer-card-"])': { scrollMarginTop: { xs: '52px', md: '104px' } },
};

type AnswersProps = AnswerListProps &
  Pick<AnswersTabProps, 'executionId' | 'onPreviewIllustration'> & { mode: AnswersView['mode'] };

/** Memoised, so that typing in the search field doesn't wait for the list to rerender. */
const AnswerList = memo(function AnswerList({ mode, ...list }: AnswersProps) {
  // Changing the mode swaps one component for another, so React drops any state inside the old
  // list. Open sections survive, as they are kept in the tab's state.
  return mode === 'compact' ? <CompactAnswerList {...list} /> : <DetailedAnswerList {...list} />;
});

const countQuestions = (sections: ReportContent['sections']) =>
  sections.reduce((count, { questions }) => count + questions.length, 0);

/**
 * If a search finds 5 questions in 3 sections of 4 questions each, the text says 5 of 12.
 * Unfiltered, it gives 3 sections and 12 questions.
 */
function formatQuestionCounts(content: ReportContent, { sections, isFiltered }: AnswersView): string {
  const all = countText(countQuestions(content.sections), 'pergunta', 'perguntas');
  return isFiltered
    ? `Exibindo ${countQuestions(sections)} de ${all}`
    : `${countText(content.sections.length, 'seção', 'seções')} · ${all}`;
}

interface FilterChipsProps {
  content: ReportContent;
  chosen: AnswerFilterKey;
  /**
   * Has to keep its identity between renders, as a state setter does, or the memoised chips would
   * rerender with each letter typed.
   */
  onChoose: (filter: AnswerFilterKey) => void;
}

const FilterChips = memo(function FilterChips({ content, chosen, onChoose }: FilterChipsProps) {
  // The filter for photos is offered only to users who may view media.
  const filters = (Object.keys(ANSWER_FILTERS) as AnswerFilterKey[]).filter(
    (key) => key !== 'with_photos' || content.canViewMedia,
  );
  // Each chip counts matches in the whole `content`, regardless of the search: it may show 7 while
  // the list, searched as well, shows only 2 of them.
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      data-testid="execution-answer-filters"
      sx={{ flexWrap: 'wrap' }}
    >
      {filters.map((key) => (
        <Chip
          key={key}
          size="small"
          label={`${ANSWER_FILTERS[key].label} (${countMatchingQuestions(content, key)})`}
          color={key === chosen ? 'primary' : 'default'}
          variant={key === chosen ? 'filled' : 'outlined'}
          aria-pressed={key === chosen}
          onClick={() => onChoose(key)}
        />
      ))}
    </Stack>
  );
});

/**
 * `onClear` resets both the filter and the search, since either may have excluded the questions;
 * the layout stays as chosen.
 */
function NoQuestionsFound({ onClear }: { onClear: () => void }) {
  return (
    <Paper variant="outlined" sx={{ p: 4, textAlign: 'center' }}>
      <Typography sx={{ fontWeight: 600 }}>Nenhuma pergunta encontrada para os filtros aplicados</Typography>
      <Typography color="textSecondary">
        Ajuste o termo pesquisado ou remova os filtros para visualizar todas as perguntas aplicáveis.
      </Typography>
      <Box sx={{ mt: 2 }}>
        <Button variant="outlined" onClick={onClear}>
          Limpar filtros
        </Button>
      </Box>
    </Paper>
  );
}
