/*
 * Draws the input for a rating question, as a row of stars or as a number field, depending on the
 * mode that the question's rules give. Both variants keep the rating as text in `draft.number` and
 * share the texts for the scale. They differ in when they save: a press on a star saves at once,
 * while the number field waits until it loses the focus after typing.
 */
import { Box, Button, Stack, TextField, Typography } from '@mui/material';
import { notaInputRules } from '../../../../../form/scores/ratings';
import type { AnswerInputProps } from '../../cardProps';
import { questionFieldName, questionTitleId } from '../../fieldNames';
import { useSaveOnBlurProps } from '../useSaveOnBlurProps';
import { countFilledStars, ratingErrorText, ratingRangeHint, ratingScaleCaption } from './ratingTexts';
import { StarRating } from './StarRating';

export function NotaAnswerField(props: AnswerInputProps) {
  const { mode } = notaInputRules(props.question);
  return mode === 'ESTRELAS' ? <StarAnswerInput {...props} /> : <NumericRating {...props} />;
}

function StarAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  const { max } = notaInputRules(question);
  // With a maximum of 5, a draft of `3` fills three stars. A draft of `7` gives 0, so no star is
  // filled and the counter is hidden, but the text in the draft stays as it is.
  const value = countFilledStars(draft.number, max);

  // The draft is changed before the save is requested, because `onSaveField` gets the question but
  // no value. An empty string clears the rating.
  function choose(number: string) {
    onChange(question, { number });
    onSaveField(question);
  }

  return (
    <div>
      <StarRating
        name={questionFieldName(question, 'classificacao')}
        labelledBy={questionTitleId(question)}
        {...{ value, max, disabled }}
        onChange={(count) => choose(String(count))}
      />
      <Stack direction="row" spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', minHeight: 44 }}>
        <Typography variant="body2" color="textSecondary" sx={{ flex: 1 }}>
          {ratingScaleCaption(question) || `Selecione de 1 a ${max} estrelas`}
        </Typography>
        {/* reserves its space before the first star is chosen, so that nothing shifts then */}
        <Box sx={{ flexShrink: 0, visibility: value > 0 ? undefined : 'hidden' }}>
          <b>
            {value} / {max}
          </b>
          {!disabled && <Button onClick={() => choose('')}>Limpar</Button>}
        </Box>
      </Stack>
    </div>
  );
}

function NumericRating(props: AnswerInputProps) {
  const { question, draft } = props;
  const field = useSaveOnBlurProps(props, 'number');
  const rules = notaInputRules(question);
  // An empty text means no error, and then the range hint takes its place below the field.
  const error = ratingErrorText(question, draft.number);
  const caption = ratingScaleCaption(question);
  return (
    <div>
      <TextField
        {...field}
        fullWidth
        label="Nota numérica"
        name={questionFieldName(question, 'nota')}
        error={error !== ''}
        helperText={error || ratingRangeHint(rules)}
        slotProps={{
          htmlInput: { inputMode: rules.allowDecimal ? 'decimal' : 'numeric', autoComplete: 'off' },
        }}
      />
      {caption && (
        <Typography variant="body2" color="textSecondary">
          {caption}
        </Typography>
      )}
    </div>
  );
}
