import {
  Alert,
  Checkbox,
  FormControlLabel,
  Radio,
  Stack,
  TextField,
  type TextFieldProps,
  Typography,
} from '@mui/material';
import type { ComponentType, ReactNode } from 'react';
import { activeQuestionOptions } from '../../../../form/formItems';
import type { FormQuestion, QuestionTypeCode } from '../../../../form/records/formRecords';
import { notaInputRules } from '../../../../form/scores/ratings';
import { countText } from '../../../../text/numbers';
import { currentSaoPauloTime, dateOnlyKey } from '../../../../text/time/dates';
import { ratingRangeHint, ratingScaleCaption } from '../../../runner/question/answers/numbers/ratingTexts';
import { StarRating } from '../../../runner/question/answers/numbers/StarRating';
import { getFileLimits } from '../../../runner/question/questionTexts';

interface AnswerPlaceholderProps {
  question: FormQuestion;
  /** Id of the element with the question's title. */
  titleId: string;
}

/** Disabled copy of the field in which the worker will answer. Clicks pass through to the card. */
export function AnswerPlaceholder(props: AnswerPlaceholderProps) {
  const Placeholder = PLACEHOLDERS[props.question.tipo_pergunta_codigo];
  return (
    <Stack sx={{ pointerEvents: 'none' }}>
      <Placeholder {...props} />
    </Stack>
  );
}

/** A new question type doesn't compile until it has an entry in this table. */
const PLACEHOLDERS: Readonly<Record<QuestionTypeCode, ComponentType<AnswerPlaceholderProps>>> = {
  TEXTO_CURTO: TextAnswerPlaceholder,
  TEXTO_LONGO: (props) => <TextAnswerPlaceholder {...props} sx={{ '& input': { pb: 6 } }} />,
  NUMERO: TextAnswerPlaceholder,
  NOTA: RatingAnswerPlaceholder,
  SIM_NAO: () => (
    <Stack direction="row">
      {['Sim', 'Não'].map((label) => (
        <FormControlLabel key={label} disabled label={label} control={<Checkbox size="small" />} />
      ))}
    </Stack>
  ),
  LISTA_SUSPENSA: SelectAnswerPlaceholder,
  MULTIPLA_ESCOLHA: SelectAnswerPlaceholder,
  ESCOLHA_UNICA: ({ question }) =>
    activeQuestionOptions(question).map(({ id, descricao }) => (
      <FormControlLabel key={id} disabled label={descricao} control={<Radio size="small" />} />
    )),
  DATA: ({ question, titleId }) => (
    <DisabledTextField titleId={titleId} type="date" value={dateOnlyKey(question.valor_padrao)} />
  ),
  HORA: ({ titleId }) => <DisabledTextField titleId={titleId} type="time" value={currentSaoPauloTime()} />,
  FOTO: TextAnswerPlaceholder,
  DESCONHECIDO: TextAnswerPlaceholder,
  ASSINATURA: () => <InfoAlert>Assinatura desenhada na execução web e no app mobile.</InfoAlert>,
  ARQUIVO: ({ question }) => {
    const { count, megabytes } = getFileLimits(question);
    return (
      <InfoAlert>
        Anexo de arquivo (máx. {countText(count, 'arquivo', 'arquivos')} de até {megabytes} MB).
      </InfoAlert>
    );
  },
};

function DisabledTextField({
  titleId,
  slotProps,
  ...rest
}: TextFieldProps & Pick<AnswerPlaceholderProps, 'titleId'>) {
  return (
    <TextField
      fullWidth
      size="small"
      disabled
      slotProps={{ htmlInput: { 'aria-labelledby': titleId }, ...slotProps }}
      {...rest}
    />
  );
}

function TextAnswerPlaceholder({
  titleId,
  sx,
}: Pick<AnswerPlaceholderProps, 'titleId'> & Pick<TextFieldProps, 'sx'>) {
  return <DisabledTextField titleId={titleId} placeholder="Resposta do operador" sx={sx} />;
}

function SelectAnswerPlaceholder({ question, titleId }: AnswerPlaceholderProps) {
  return (
    <DisabledTextField
      titleId={titleId}
      label="Selecione"
      select
      slotProps={{ select: { native: true }, inputLabel: { shrink: true } }}
    >
      <option value="">Selecione</option>
      {activeQuestionOptions(question).map(({ id, descricao }) => (
        <option key={id}>{descricao}</option>
      ))}
    </DisabledTextField>
  );
}

function RatingAnswerPlaceholder({ question, titleId }: AnswerPlaceholderProps) {
  const rules = notaInputRules(question);
  return (
    <>
      {rules.mode === 'ESTRELAS' ? (
        <StarRating
          name={`picture-${question.id}`}
          labelledBy={titleId}
          value={0}
          max={rules.max}
          disabled
          onChange={() => {}}
        />
      ) : (
        <DisabledTextField
          titleId={titleId}
          label="Nota numérica"
          placeholder={ratingRangeHint(rules)}
          slotProps={{ inputLabel: { shrink: true } }}
        />
      )}
      <Typography variant="caption" color="textSecondary">
        {ratingScaleCaption(question)}
      </Typography>
    </>
  );
}

function InfoAlert({ children }: { children: ReactNode }) {
  return (
    <Alert severity="info" icon={false}>
      {children}
    </Alert>
  );
}
