import { Alert, Chip, Paper, Stack, Typography } from '@mui/material';
import { type ComponentType, memo } from 'react';
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import { draftScore } from '../../../form/filling/draftContent';
import { questionTypeOf } from '../../../form/formItems';
import type { QuestionTypeCode } from '../../../form/formRecords';
import { answerKindOf } from '../../../form/questionTypes';
import { formatPoints } from '../../../text/numbers';
import { ChoiceAnswer, SelectAnswer } from './answers/ChoiceAnswer';
import { DateAnswer } from './answers/DateAnswer';
import { LongTextField } from './answers/LongTextField';
import { NotaAnswerField } from './answers/NotaAnswerField';
import { NumberAnswer } from './answers/NumberAnswer';
import { SignatureAnswer } from './answers/SignatureAnswer';
import { TextAnswer } from './answers/TextAnswer';
import { TimeAnswerInput } from './answers/TimeAnswerInput';
import { useTypedField } from './answers/useTypedField';
import { YesNoAnswer } from './answers/YesNoAnswer';
import type { RunnerQuestionCardProps } from './cardProps';
import { fieldName, titleId } from './fieldNames';
import { AttachmentAnswer } from './media/AttachmentAnswer';
import { PhotoAnswer } from './media/photos/PhotoAnswer';
import { QuestionHeader } from './QuestionHeader';
import { questionAnchorId } from './questionAnchor';
import { ReviewerGuidanceBox } from './ReviewerGuidanceBox';
import { RunnerQuestionIllustration } from './RunnerQuestionIllustration';

const INPUTS: Readonly<Record<QuestionTypeCode, ComponentType<RunnerQuestionCardProps>>> = {
  TEXTO_CURTO: TextAnswer,
  TEXTO_LONGO: TextAnswer,
  NUMERO: NumberAnswer,
  NOTA: NotaAnswerField,
  SIM_NAO: YesNoAnswer,
  LISTA_SUSPENSA: SelectAnswer,
  ESCOLHA_UNICA: ChoiceAnswer,
  MULTIPLA_ESCOLHA: ChoiceAnswer,
  DATA: DateAnswer,
  HORA: TimeAnswerInput,
  ASSINATURA: SignatureAnswer,
  ARQUIVO: AttachmentAnswer,
  FOTO: PhotoAnswer,
};

/** One question of an execution that is being filled, from its title to the worker's remark. */
export const RunnerQuestionCard = memo(function RunnerQuestionCard(props: RunnerQuestionCardProps) {
  const { executionId, question, pending } = props;
  const type = questionTypeOf(question);
  const Input = INPUTS[type];
  return (
    <Paper
      id={questionAnchorId(question.id)}
      role="group"
      aria-labelledby={titleId(question)}
      tabIndex={-1}
      variant="outlined"
      sx={{
        p: 2,
        // with the page's own padding, enough for the bars that stay above
        scrollMarginTop: { xs: '50px', sm: '100px' },
        // the keyboard leads upwards, too
        '& :is(input, textarea, select, button)': { scrollMarginTop: { xs: '50px', sm: '130px' } },
        ...(pending && { borderColor: 'error.main', outline: 1, outlineColor: 'error.main' }),
      }}
    >
      <Stack spacing={1.5}>
        <QuestionHeader {...props} />
        <Guidance {...props} />
        {pending && <Alert severity="error">{pending.label}</Alert>}
        {question.descricao && (
          <Typography color="textSecondary" sx={{ whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
            {question.descricao}
          </Typography>
        )}
        {question.imagem_ilustrativa_caminho && (
          <RunnerQuestionIllustration executionId={executionId} question={question} />
        )}
        <Input {...props} />
        <Consequences {...props} />
        {question.exige_foto && type !== 'FOTO' && <PhotoAnswer {...props} />}
        {question.permite_observacao && <Observation {...props} />}
      </Stack>
    </Paper>
  );
});

function Guidance({ reviewObservations, reviewObservation, currentRodada }: RunnerQuestionCardProps) {
  const single = reviewObservation ? [{ id: 'single', observacao: reviewObservation }] : [];
  return <ReviewerGuidanceBox observations={reviewObservations ?? single} currentRodada={currentRodada} />;
}

/** What has become of the answer: points, or a dispute with the server. */
function Consequences({ question, draft, outboxOperation }: RunnerQuestionCardProps) {
  const type = questionTypeOf(question);
  if (type === 'TEXTO_CURTO' && outboxOperation?.state === 'CONFLICT') {
    return (
      <Alert severity="warning">
        {outboxOperation.last_error_message ||
          'Conflito de revisão com o servidor: resposta salva no dispositivo mantida.'}
      </Alert>
    );
  }
  if (!question.pontua || answerKindOf(question) !== 'choice') return null;
  const points = draftScore(question, draft);
  return (
    <Chip
      label={`Pontos desta resposta: ${formatPoints(points)}`}
      // has its place before the answer: the next question shouldn't move away from the finger
      sx={{ alignSelf: 'flex-start', visibility: points === null ? 'hidden' : undefined }}
    />
  );
}

function Observation(props: RunnerQuestionCardProps) {
  return (
    <LongTextField
      {...useTypedField(props, 'observation')}
      label="Observação"
      name={fieldName(props.question, 'observacao')}
      rows={1}
      maxLength={MAX_OBSERVATION_LENGTH}
    />
  );
}
