import { Alert, Chip } from '@mui/material';
import type { ComponentType } from 'react';
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import { draftScore } from '../../../form/filling/draftContent';
import { answerKindOf } from '../../../form/questionTypes';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import { formatPoints } from '../../../text/numbers';
import { ChoiceAnswer, SelectAnswer } from './answers/choices/ChoiceAnswer';
import { YesNoAnswer } from './answers/choices/YesNoAnswer';
import { DateAnswer } from './answers/DateAnswer';
import { LongTextField } from './answers/LongTextField';
import { NotaAnswerField } from './answers/numbers/NotaAnswerField';
import { NumberAnswer } from './answers/numbers/NumberAnswer';
import { SignatureAnswer } from './answers/SignatureAnswer';
import { LongTextAnswer, TextAnswer } from './answers/TextAnswer';
import { TimeAnswerInput } from './answers/TimeAnswerInput';
import { UnsupportedQuestionAlert } from './answers/UnsupportedQuestionAlert';
import { useSaveOnBlurProps } from './answers/useSaveOnBlurProps';
import type { RunnerQuestionCardProps } from './cardProps';
import { questionFieldName } from './fieldNames';
import { AttachmentAnswer } from './media/AttachmentAnswer';
import { PhotoAnswer } from './media/photos/PhotoAnswer';

const INPUTS: Readonly<Record<QuestionTypeCode, ComponentType<RunnerQuestionCardProps>>> = {
  TEXTO_CURTO: TextAnswer,
  TEXTO_LONGO: LongTextAnswer,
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
  DESCONHECIDO: UnsupportedQuestionAlert,
};

/** All inputs of a question, with the points or the refusal of its answer. */
export function QuestionInputs(props: RunnerQuestionCardProps) {
  const { question } = props;
  const type = question.tipo_pergunta_codigo;
  const Input = INPUTS[type];
  return (
    <>
      <Input {...props} />
      <AnswerFeedback {...props} />
      {question.exige_foto && type !== 'FOTO' && <PhotoAnswer {...props} />}
      {question.permite_observacao && <ObservationField {...props} />}
    </>
  );
}

/** Shows the points of an answer, or why the server doesn't accept it. */
function AnswerFeedback({ question, isTrial, draft, outboxOperation, refusal }: RunnerQuestionCardProps) {
  const { state, last_error_message: sentence } = outboxOperation ?? {};
  if (state === 'CONFLICT' || (state !== 'CONFIRMED' && sentence)) {
    return (
      <Alert severity="warning">
        {sentence || 'Conflito de revisão com o servidor: resposta salva no dispositivo mantida.'}
      </Alert>
    );
  }
  if (refusal) return <Alert severity="warning">{refusal}</Alert>;
  // workers don't see the points of a rating, which matter only to the form's author
  const kind = answerKindOf(question);
  const showsPoints = kind === 'choice' || (isTrial && kind === 'rating');
  if (!question.pontua || !showsPoints) return null;
  const points = draftScore(question, draft);
  return (
    <Chip
      label={`Pontos desta resposta: ${formatPoints(points)}`}
      // reserves its space before there is an answer, so that the next question doesn't shift under the finger
      sx={{ alignSelf: 'flex-start' }}
      style={{ visibility: points === null ? 'hidden' : undefined }}
    />
  );
}

function ObservationField(props: RunnerQuestionCardProps) {
  return (
    <LongTextField
      {...useSaveOnBlurProps(props, 'observation')}
      label="Observação"
      name={questionFieldName(props.question, 'observacao')}
      rows={1}
      maxLength={MAX_OBSERVATION_LENGTH}
    />
  );
}
