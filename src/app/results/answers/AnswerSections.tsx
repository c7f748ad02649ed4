import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Accordion, AccordionDetails, AccordionSummary, Alert, Chip, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { FormSection } from '../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../text/numbers';
import { VirtualList } from '../../core/widgets/lists/VirtualList';
import {
  type EvidenceComparisonTarget,
  type PreviewMedia,
  questionIndexLabel,
} from '../evidence/evidenceGroups';
import { isAnswered } from './answeredQuestions';
import type { QuestionReport, ReportContent } from './reportContent';

/** What both lists of answers are told. */
export interface AnswerListProps extends ReportContent {
  /** Of the review. */
  currentRodada?: number;
  onPreviewMedia: PreviewMedia;
  onCompareEvidence?: (target: EvidenceComparisonTarget) => void;
  showScore?: boolean;
  /** By section; open unless it says false. Without it each section keeps its own state. */
  expandedSections?: Readonly<Record<string, boolean>>;
  onToggleSection?: (sectionId: string, isOpen: boolean) => void;
  /** To which somebody comes: it is drawn also while it is out of view. A question without an answer has its own id. */
  highlightAnswerId?: string;
  emptyMessage?: string;
}

/** What a single question is drawn with. It takes no more than it needs: then it is drawn again only when it changes. */
export type AnswerLook = Pick<
  AnswerListProps,
  'currentRodada' | 'onPreviewMedia' | 'onCompareEvidence' | 'showScore'
>;

export interface ShownQuestion {
  report: QuestionReport;
  /** "2.3" */
  label: string;
  isHighlighted: boolean;
}

interface AnswerSectionsProps extends AnswerListProps {
  testId: string;
  /** About how high a question is. */
  rowHeight: number;
  /** Over the questions of each section. */
  columnHeads?: ReactNode;
  /** What stands beside the name of a section. */
  head: 'description' | 'count' | 'count and weight';
  children: (question: ShownQuestion) => ReactNode;
}

/** The questions of a result, section by section. Only those near the view are drawn. */
export function AnswerSections(props: AnswerSectionsProps) {
  const { sections, emptyMessage = 'A estrutura não possui seções ativas.', testId } = props;
  if (sections.length === 0) return <Alert severity="info">{emptyMessage}</Alert>;
  return (
    <div data-testid={testId}>
      {sections.map((section, place) => (
        <AnswerSection key={section.id} {...props} section={section} isFirst={place === 0} />
      ))}
    </div>
  );
}

type AnswerSectionProps = AnswerSectionsProps & { section: FormSection; isFirst: boolean };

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
  const reports = section.questions.map((question) => props.reportOn(question));
  const isHighlighted = ({ question, answer }: QuestionReport) =>
    (answer?.id ?? question.id) === props.highlightAnswerId;
  return (
    <Accordion
      variant="outlined"
      defaultExpanded
      expanded={expandedSections && expandedSections[section.id] !== false}
      onChange={(_, isOpen) => onToggleSection?.(section.id, isOpen)}
      slotProps={{ transition: { unmountOnExit: true } }}
      // what is being read stays in place while questions above it find their height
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
          <CountedHead {...{ section, reports }} showWeight={props.head === 'count and weight'} />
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
          seen={new Set(reports.filter(isHighlighted).map(({ question }) => question.id))}
        >
          {(report) =>
            children({
              report,
              label: questionIndexLabel(section, report.question),
              isHighlighted: isHighlighted(report),
            })
          }
        </VirtualList>
      </AccordionDetails>
    </Accordion>
  );
}

interface CountedHeadProps {
  section: FormSection;
  reports: QuestionReport[];
  showWeight: boolean;
}

/** With how many of its questions have an answer. */
function CountedHead({ section, reports, showWeight }: CountedHeadProps) {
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

/** Only a weight that changes something is worth a word. */
export function WeightChip({ weight }: { weight: number }) {
  return weight > 0 && weight !== 1 && <Chip size="small" label={`Peso: ${formatNumberPtBr(weight)}`} />;
}
