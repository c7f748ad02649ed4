/*
 * Draws the sections of one page, each as a card with its questions. A single count of questions
 * to draw is shared out over the sections in order, so the cards fill from the top while later
 * ones may show just their heading. Each question gets its own draft, signature and issue from the
 * preview state, looked up by id, and the same handlers as the others.
 */
import { Chip, Paper, Stack, Typography } from '@mui/material';
import type { PropsWithChildren } from 'react';
import type { FormSection } from '../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../text/numbers';
import { QuestionNumberContext } from '../../runner/question/QuestionHeader';
import { PAGE_TOP_ID } from '../../runner/screen/page/scrollToQuestion';
import { useIncrementalRendering } from '../../runner/screen/page/useIncrementalRendering';
import { questionsIn } from '../../runner/state/runnerState';
import { PreviewQuestion } from './PreviewQuestion';
import type { useFormPreview } from './useFormPreview';

interface PreviewQuestionsProps {
  formId: string;
  sections: readonly FormSection[];
  preview: ReturnType<typeof useFormPreview>;
}

/** Renders the questions of one page in small steps from the top, so that long pages appear at once. */
export function PreviewQuestions({ formId, sections, preview }: PreviewQuestionsProps) {
  const { state, filling, handlers } = preview;
  // Whether an answer is required is taken from the evaluated rules and not from the question
  // itself, since rules depend on the answers.
  const { required } = filling.rules;
  const drawn = useIncrementalRendering(questionsIn(sections).length);
  // Questions in the sections before the current one. It starts at zero on each render and relies
  // on the sections being mapped in order.
  let precedingCount = 0;
  return (
    <Stack
      id={PAGE_TOP_ID}
      role="group"
      aria-label={sections.map(({ nome }) => nome).join(' · ')}
      tabIndex={-1}
      spacing={3}
      useFlexGap
      sx={{ outline: 0 }}
    >
      {sections.map((section) => {
        const { questions } = section;
        // With 6 questions to draw and sections of 4 and 5, the first section shows 4 and the
        // second, starting at 4, shows 2. With 2 to draw, the second would get `slice(0, -2)` and
        // wrongly show 3, hence the lower bound of zero at the slice. Numbers restart at 1 in each
        // section.
        const start = precedingCount;
        precedingCount += questions.length;
        return (
          <PreviewSectionCard key={section.id} section={section}>
            {questions.slice(0, Math.max(0, drawn - start)).map((question, place) => (
              <QuestionNumberContext key={question.id} value={place + 1}>
                <PreviewQuestion
                  formId={formId}
                  question={question}
                  draft={state.drafts[question.id]}
                  signature={state.signatures[question.id]}
                  required={required.has(question.id)}
                  issue={state.issues.find(({ questionId }) => questionId === question.id)}
                  handlers={handlers}
                />
              </QuestionNumberContext>
            ))}
          </PreviewSectionCard>
        );
      })}
    </Stack>
  );
}

/**
 * The weight is shown only if above zero. Line breaks in the description are kept.
 */
function PreviewSectionCard({ section, children }: PropsWithChildren<{ section: FormSection }>) {
  const { nome, descricao, peso } = section;
  return (
    <Paper
      component="section"
      aria-label={nome}
      elevation={0}
      sx={{ bgcolor: { xs: 'transparent', sm: 'background.paper' }, p: { xs: 0, sm: 3 }, borderRadius: 2 }}
    >
      <Stack direction="row" spacing={1} useFlexGap sx={{ alignItems: 'center', flexWrap: 'wrap', mb: 2 }}>
        <Typography component="h2" variant="h6" sx={{ flex: 1, overflowWrap: 'anywhere' }}>
          {nome}
        </Typography>
        {peso > 0 && <Chip size="small" label={`Peso da seção: ${formatNumberPtBr(peso)}`} />}
      </Stack>
      {descricao && (
        <Typography color="textSecondary" sx={{ mb: 2, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
          {descricao}
        </Typography>
      )}
      <Stack spacing={2}>{children}</Stack>
    </Paper>
  );
}
