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
import type { ReactNode } from 'react';
import { activeQuestionOptions, questionTypeOf } from '../../../../form/formItems';
import { traitsOf } from '../../../../form/questionTypes';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { notaInputRules } from '../../../../form/scores/ratings';
import { countText } from '../../../../text/numbers';
import { currentSaoPauloTime, dateOnlyKey } from '../../../../text/time/dates';
import { notaRangeHint, notaScaleCaption } from '../../../runner/question/answers/numbers/notaTexts';
import { StarRating } from '../../../runner/question/answers/numbers/StarRating';
import { fileLimits } from '../../../runner/question/questionTexts';

interface AnswerPictureProps {
  question: FormQuestion;
  /** The element that holds the question's title. */
  titleId: string;
}

/** Where the worker will answer. Nothing can be entered here, and a click on it is one on the card. */
export function AnswerPicture(props: AnswerPictureProps) {
  return (
    <Stack sx={{ pointerEvents: 'none' }}>
      <Picture {...props} />
    </Stack>
  );
}

function Picture({ question, titleId }: AnswerPictureProps) {
  const type = questionTypeOf(question);
  const options = activeQuestionOptions(question).map(({ id, descricao }) => ({ id, descricao }));
  const field: TextFieldProps = {
    fullWidth: true,
    size: 'small',
    disabled: true,
    slotProps: { htmlInput: { 'aria-labelledby': titleId } },
  };
  switch (type) {
    case 'SIM_NAO':
      return (
        <Stack direction="row">
          {['Sim', 'Não'].map((label) => (
            <FormControlLabel key={label} disabled label={label} control={<Checkbox size="small" />} />
          ))}
        </Stack>
      );
    case 'NOTA':
      return <RatingPicture {...{ question, titleId, field }} />;
    case 'ESCOLHA_UNICA':
      return options.map(({ id, descricao }) => (
        <FormControlLabel key={id} disabled label={descricao} control={<Radio size="small" />} />
      ));
    case 'DATA':
      return <TextField {...field} type="date" value={dateOnlyKey(question.valor_padrao)} />;
    case 'HORA':
      return <TextField {...field} type="time" value={currentSaoPauloTime()} />;
    case 'ASSINATURA':
      return <Notice>Assinatura desenhada na execução web e no app mobile.</Notice>;
    case 'ARQUIVO': {
      const { count, megabytes } = fileLimits(question);
      return (
        <Notice>
          Anexo de arquivo (máx. {countText(count, 'arquivo', 'arquivos')} de até {megabytes} MB).
        </Notice>
      );
    }
  }
  if (traitsOf(type).kind === 'choice') {
    return (
      <TextField {...field} select slotProps={{ ...field.slotProps, select: { native: true } }}>
        <option value="">Selecione</option>
        {options.map(({ id, descricao }) => (
          <option key={id}>{descricao}</option>
        ))}
      </TextField>
    );
  }
  return (
    <TextField
      {...field}
      placeholder="Resposta do operador"
      sx={type === 'TEXTO_LONGO' ? { '& input': { pb: 6 } } : undefined}
    />
  );
}

function RatingPicture({ question, titleId, field }: AnswerPictureProps & { field: TextFieldProps }) {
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
        <TextField
          {...field}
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
