/*
 * Builds the part of a question card in which the worker answers. The question's type code picks
 * one input component from a table, and that component gets the same props as the card. Below it
 * come the feedback on the answer, then an extra photo input and an observation field if the
 * question asks for them. Nothing is stored here: draft, outbox state and refusal all arrive as
 * props, and changes leave through the callbacks in them.
 */
import { Alert, Chip } from '@mui/material';
import type { ComponentType } from 'react';
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import { draftScore } from '../../../form/filling/draftContent';
import { answerKindOf } from '../../../form/questionTypes';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import { formatPoints } from '../../../text/numbers';
import { ChoiceAnswerInput, DropdownAnswerInput } from './answers/choices/ChoiceAnswerInput';
import { YesNoAnswerInput } from './answers/choices/YesNoAnswerInput';
import { DateAnswerInput } from './answers/DateAnswerInput';
import { LongTextField } from './answers/LongTextField';
import { NotaAnswerField } from './answers/numbers/NotaAnswerField';
import { NumberAnswerInput } from './answers/numbers/NumberAnswerInput';
import { SignatureAnswerInput } from './answers/SignatureAnswerInput';
import { LongTextAnswerInput, TextAnswerInput } from './answers/TextAnswerInput';
import { TimeAnswerInput } from './answers/TimeAnswerInput';
import { UnsupportedQuestionAlert } from './answers/UnsupportedQuestionAlert';
import { useSaveOnBlurProps } from './answers/useSaveOnBlurProps';
import type { RunnerQuestionCardProps } from './cardProps';
import { questionFieldName } from './fieldNames';
import { AttachmentAnswerInput } from './media/AttachmentAnswerInput';
import { PhotoAnswerInput } from './media/photos/PhotoAnswerInput';

/**
 * Typed as a full record, so a new type code doesn't compile until it has an input here. The table
 * stands outside the component to keep each component's identity stable between renders; otherwise
 * React would remount the input and lose its focus.
 */
const INPUTS: Readonly<Record<QuestionTypeCode, ComponentType<RunnerQuestionCardProps>>> = {
  TEXTO_CURTO: TextAnswerInput,
  TEXTO_LONGO: LongTextAnswerInput,
  NUMERO: NumberAnswerInput,
  NOTA: NotaAnswerField,
  SIM_NAO: YesNoAnswerInput,
  LISTA_SUSPENSA: DropdownAnswerInput,
  ESCOLHA_UNICA: ChoiceAnswerInput,
  MULTIPLA_ESCOLHA: ChoiceAnswerInput,
  DATA: DateAnswerInput,
  HORA: TimeAnswerInput,
  ASSINATURA: SignatureAnswerInput,
  ARQUIVO: AttachmentAnswerInput,
  FOTO: PhotoAnswerInput,
  DESCONHECIDO: UnsupportedQuestionAlert,
};

/** All inputs of a question, with the points or the refusal of its answer. */
export function QuestionInputs(props: RunnerQuestionCardProps) {
  const { question } = props;
  // Also decides on the extra photo input: a FOTO question already has one from the table, so
  // `exige_foto` must not add a second.
  const type = question.tipo_pergunta_codigo;
  const Input = INPUTS[type];
  return (
    <>
      <Input {...props} />
      <AnswerFeedback {...props} />
      {question.exige_foto && type !== 'FOTO' && <PhotoAnswerInput {...props} />}
      {question.permite_observacao && <ObservationField {...props} />}
    </>
  );
}

/** Shows the points of an answer, or why the server doesn't accept it. */
function AnswerFeedback({ question, isTrial, draft, outboxOperation, refusal }: RunnerQuestionCardProps) {
  // Without an outbox operation both values are undefined, and the first alert is skipped.
  const { state, last_error_message: sentence } = outboxOperation ?? {};
  // A conflict is reported even without a message, using the fallback sentence. In other states a
  // message is needed, and one left on a CONFIRMED operation is ignored, as the server has
  // accepted the answer by then.
  if (state === 'CONFLICT' || (state !== 'CONFIRMED' && sentence)) {
    return (
      <Alert severity="warning">
        {sentence || 'Conflito de revisão com o servidor: resposta salva no dispositivo mantida.'}
      </Alert>
    );
  }
  // Comes after the outbox message, so at most one warning shows, and before the points, which a
  // refused answer doesn't get.
  if (refusal) return <Alert severity="warning">{refusal}</Alert>;
  // workers don't see the points of a rating, which matter only to the form's author
  const kind = answerKindOf(question);
  const showsPoints = kind === 'choice' || (isTrial && kind === 'rating');
  if (!question.pontua || !showsPoints) return null;
  // Null means that there is no score to show yet. The chip is then rendered but hidden, whereas a
  // question that never shows points has left above without one.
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

/**
 * Starts as a single row and grows with its text, as `LongTextField` sizes itself by CSS.
 */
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
