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
import { notaRangeHint, notaScaleCaption } from '../../../runner/question/answers/numbers/notaTexts';
import { StarRating } from '../../../runner/question/answers/numbers/StarRating';
import { fileLimits } from '../../../runner/question/questionTexts';

interface AnswerPictureProps {
  question: FormQuestion;
  /** Id of the element with the question's title. */
  titleId: string;
}

/** Disabled copy of the field in which the worker will answer. Clicks pass through to the card. */
export function AnswerPicture(props: AnswerPictureProps) {
  const Picture = PICTURES[props.question.tipo_pergunta_codigo];
  return (
    <Stack sx={{ pointerEvents: 'none' }}>
      <Picture {...props} />
    </Stack>
  );
}

/** A new question type doesn't compile until it has an entry in this table. */
const PICTURES: Readonly<Record<QuestionTypeCode, ComponentType<AnswerPictureProps>>> = {
  TEXTO_CURTO: TextPicture,
  TEXTO_LONGO: (props) => <TextPicture {...props} sx={{ '& input': { pb: 6 } }} />,
  NUMERO: TextPicture,
  NOTA: RatingPicture,
  SIM_NAO: () => (
    <Stack direction="row">
      {['Sim', 'Não'].map((label) => (
        <FormControlLabel key={label} disabled label={label} control={<Checkbox size="small" />} />
      ))}
    </Stack>
  ),
  LISTA_SUSPENSA: ListPicture,
  MULTIPLA_ESCOLHA: ListPicture,
  ESCOLHA_UNICA: ({ question }) =>
    activeQuestionOptions(question).map(({ id, descricao }) => (
      <FormControlLabel key={id} disabled label={descricao} control={<Radio size="small" />} />
    )),
  DATA: ({ question, titleId }) => (
    <Field titleId={titleId} type="date" value={dateOnlyKey(question.valor_padrao)} />
  ),
  HORA: ({ titleId }) => <Field titleId={titleId} type="time" value={currentSaoPauloTime()} />,
  FOTO: TextPicture,
  DESCONHECIDO: TextPicture,
  ASSINATURA: () => <Notice>Assinatura desenhada na execução web e no app mobile.</Notice>,
  ARQUIVO: ({ question }) => {
    const { count, megabytes } = fileLimits(question);
    return (
      <Notice>
        Anexo de arquivo (máx. {countText(count, 'arquivo', 'arquivos')} de até {megabytes} MB).
      </Notice>
    );
  },
};

function Field({ titleId, slotProps, ...rest }: TextFieldProps & Pick<AnswerPictureProps, 'titleId'>) {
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

function TextPicture({ titleId, sx }: Pick<AnswerPictureProps, 'titleId'> & Pick<TextFieldProps, 'sx'>) {
  return <Field titleId={titleId} placeholder="Resposta do operador" sx={sx} />;
}

function ListPicture({ question, titleId }: AnswerPictureProps) {
  return (
    <Field
      titleId={titleId}
      label="Selecione"
      select
      slotProps={{ select: { native: true }, inputLabel: { shrink: true } }}
    >
      <option value="">Selecione</option>
      {activeQuestionOptions(question).map(({ id, descricao }) => (
        <option key={id}>{descricao}</option>
      ))}
    </Field>
  );
}

function RatingPicture({ question, titleId }: AnswerPictureProps) {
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
        <Field
          titleId={titleId}
          label="Nota numérica"
          placeholder={notaRangeHint(rules)}
          slotProps={{ inputLabel: { shrink: true } }}
        />
      )}
      <Typography variant="caption" color="textSecondary">
        {notaScaleCaption(question)}
      </Typography>
    </>
  );
}

function Notice({ children }: { children: ReactNode }) {
  return (
    <Alert severity="info" icon={false}>
      {children}
    </Alert>
  );
}
