import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import {
  Accordion,
  AccordionDetails,
  AccordionSummary,
  Alert,
  Box,
  Chip,
  Stack,
  Typography,
} from '@mui/material';
import { type FocusEvent, type ReactNode, useState } from 'react';
import type { FormSection } from '../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../text/numbers';
import { MAX_UNVIRTUALISED, VirtualList } from '../../core/widgets/lists/VirtualList';
import {
  type EvidenceComparisonTarget,
  formatQuestionNumber,
  type PreviewMedia,
} from '../evidence/evidenceGroups';
import { isAnswered } from './answeredQuestions';
import type { QuestionReport, ReportContent } from './reportContent';

/** Props of `CompactAnswerList` and `DetailedAnswerList`. */
export interface AnswerListProps extends ReportContent {
  /** The review's current round. */
  currentRodada?: number;
  onPreviewMedia: PreviewMedia;
  onCompareEvidence?: (target: EvidenceComparisonTarget) => void;
  showScore?: boolean;
  /** Whether each section is open, by id (default: open). Without this prop, sections keep their own state. */
  expandedSections?: Readonly<Record<string, boolean>>;
  onToggleSection?: (sectionId: string, isOpen: boolean) => void;
  /**
   * Id of the answer that a link leads to, or of its question if unanswered. It is rendered even outside the viewport.
   */
  highlightAnswerId?: string;
  emptyMessage?: string;
}

/** The props passed on to each question: few, so that memoised questions rarely rerender. */
export type AnswerDisplayProps = Pick<
  AnswerListProps,
  'currentRodada' | 'onPreviewMedia' | 'onCompareEvidence' | 'showScore'
>;

export interface ShownQuestion {
  report: QuestionReport;
  /** "2.3": the third question of the second section. */
  label: string;
  isHighlighted: boolean;
}

interface AnswerSectionsProps extends AnswerListProps {
  testId: string;
  /** Estimated height of a question in pixels, for the virtualised list. */
  rowHeight: number;
  columnHeads?: ReactNode;
  /** What a section's header shows besides its name. */
  head: 'description' | 'count' | 'count and weight';
  children: (question: ShownQuestion) => ReactNode;
}

/**
 * Number of questions that the focus passes before the next ones are rendered: doing so at each question would slow down
 * the Tab key.
 */
const FOCUS_STEP = 12;

/** Shows the questions of an execution by section, in virtualised lists if there are many. */
export function AnswerSections(props: AnswerSectionsProps) {
  const { sections, emptyMessage = 'A estrutura não possui seções ativas.', testId } = props;
  const [focusStep, setFocusStep] = useState<number | null>(null);
  if (sections.length === 0) return <Alert severity="info">{emptyMessage}</Alert>;
  const ids = sections.flatMap(({ questions }) => questions.map(({ id }) => id));
  const isVirtualised = ids.length > MAX_UNVIRTUALISED;
  // the Tab key skips questions that aren't rendered yet, and a note would be stored at another question
  const nearFocus = new Set(
    focusStep === null ? [] : ids.slice(Math.max(0, focusStep - 1), focusStep + FOCUS_STEP + 1),
  );

  function renderNextQuestions({ target }: FocusEvent) {
    const index = ids.indexOf(target.closest<HTMLElement>('[data-row]')?.dataset.row ?? '');
    if (index >= 0) setFocusStep(index - (index % FOCUS_STEP));
  }

  return (
    <Box data-testid={testId} onFocus={isVirtualised ? renderNextQuestions : undefined}>
      {sections.map((section, index) => (
        <AnswerSection
          key={section.id}
          {...props}
          {...{ section, isVirtualised, nearFocus }}
          isFirst={index === 0}
        />
      ))}
    </Box>
  );
}

type AnswerSectionProps = AnswerSectionsProps & {
  section: FormSection;
  isFirst: boolean;
  isVirtualised: boolean;
  /** Ids of the questions around the one with the focus. */
  nearFocus: ReadonlySet<string>;
};

function AnswerSection(props: AnswerSectionProps) {
  const { section, isFirst, expandedSections, onToggleSection, columnHeads, rowHeight, children } = props;
  const isDescribedInHead = props.head === 'description';
  const description = section.descricao && (
    <Typography
      component="span"
      variant="body2"
      color="textSecondary"
      sx={{ display: 'block', mb: isDescribedInHead ? 0 : 1 }}
    >
      {section.descricao}
    </Typography>
  );
  const reports = section.questions.map((question) => props.getQuestionReport(question));
  const isHighlighted = ({ question, answer }: QuestionReport) =>
    (answer?.id ?? question.id) === props.highlightAnswerId;
  const alwaysRendered = props.isVirtualised
    ? reports.filter((report) => isHighlighted(report) || props.nearFocus.has(report.question.id))
    : reports;
  return (
    <Accordion
      variant="outlined"
      defaultExpanded
      expanded={expandedSections && expandedSections[section.id] !== false}
      onChange={(_, isOpen) => onToggleSection?.(section.id, isOpen)}
      slotProps={{ transition: { unmountOnExit: true } }}
      // scroll anchoring: what the user reads stays in place while questions above it render
      sx={{ overflowAnchor: 'auto' }}
    >
      <AccordionSummary expandIcon={<ExpandMoreIcon />}>
        {isDescribedInHead ? (
          <span>
            <Typography component="span" sx={{ fontWeight: 600 }}>
              {section.nome}
            </Typography>
            {description}
          </span>
        ) : (
          <SectionHeadWithAnswerCount
            {...{ section, reports }}
            showWeight={props.head === 'count and weight'}
          />
        )}
      </AccordionSummary>
      <AccordionDetails sx={{ px: { xs: 1, sm: 2 } }}>
        {!isDescribedInHead && description}
        {columnHeads}
        <VirtualList
          label={section.nome}
          rows={reports}
          rowKey={({ question }) => question.id}
          rowHeight={rowHeight}
          startsBelow={!isFirst}
          seen={new Set(alwaysRendered.map(({ question }) => question.id))}
        >
          {(report) =>
            children({
              report,
              label: formatQuestionNumber(section, report.question),
              isHighlighted: isHighlighted(report),
            })
          }
        </VirtualList>
      </AccordionDetails>
    </Accordion>
  );
}

interface SectionHeadWithAnswerCountProps {
  section: FormSection;
  reports: QuestionReport[];
  showWeight: boolean;
}

function SectionHeadWithAnswerCount({ section, reports, showWeight }: SectionHeadWithAnswerCountProps) {
  const answered = reports.filter(isAnswered).length;
  const total = reports.length;
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      sx={{ flexWrap: 'wrap', alignItems: 'center', flex: 1, pr: 1 }}
    >
      <Chip size="small" variant="outlined" label={`Seção ${section.ordem}`} />
      <Typography component="span" sx={{ fontWeight: 600, flex: { xs: '1 1 60%', sm: 1 }, minWidth: 0 }}>
        {section.nome}
      </Typography>
      {showWeight && <WeightChip weight={section.peso} />}
      <Typography
        component="span"
        variant="body2"
        sx={{ color: answered === total ? 'success.main' : 'text.secondary' }}
      >
        {answered} de {total} {total > 1 ? 'respondidas' : 'respondida'}
      </Typography>
    </Stack>
  );
}

/** Hidden for a weight of 0 or 1, as neither changes the score. */
export function WeightChip({ weight }: { weight: number }) {
  return weight > 0 && weight !== 1 && <Chip size="small" label={`Peso: ${formatNumberPtBr(weight)}`} />;
}
