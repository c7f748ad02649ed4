/*
 * Draws the field for a number answer, with a button for the sign if the question permits negative
 * numbers. Typed text goes into the draft as it is and is checked on each render, while saving
 * waits for blur. The sign button changes the same draft text but saves by itself.
 */
import { IconButton, InputAdornment, TextField } from '@mui/material';
import { validateAnswerWhileTyping } from '../../../../../form/answerChecks';
import { parseTypedNumber } from '../../../../../text/numbers';
import type { AnswerInputProps } from '../../cardProps';
import { questionFieldName } from '../../fieldNames';
import { useSaveOnBlurProps } from '../useSaveOnBlurProps';
import { numberLimitsHint } from './numberLimitsHint';
import { toggleNumberSign } from './signToggle';

export function NumberAnswerInput(props: AnswerInputProps) {
  const { question, draft, disabled, onChange, onSaveField } = props;
  const field = useSaveOnBlurProps(props, 'number');
  const mistake = validateAnswerWhileTyping(question, draft);
  // Tells text that isn't a number from a number that breaks a limit. With limits of 0 to 10, a
  // typed `12` marks the field as wrong but keeps the hint `De 0 a 10`.
  const isNumber = Number.isFinite(parseTypedNumber(draft.number));

  function changeSign() {
    const { number, isAnswer } = toggleNumberSign(draft.number);
    onChange(question, { number });
    // The blur handler saves after typing only, and a press on the button doesn't count as typing.
    // So `5` turned into `-5` is saved here, while a lone `-` isn't.
    if (isAnswer) onSaveField(question);
  }

  return (
    <TextField
      {...field}
      fullWidth
      label="Número"
      name={questionFieldName(question, 'numero')}
      error={mistake !== null}
      // the hint names the limits, so a number outside them needs no error text
      helperText={(!isNumber && mistake) || numberLimitsHint(question)}
      slotProps={{
        htmlInput: { inputMode: 'decimal', autoComplete: 'off' },
        input: question.permite_negativo
          ? {
              startAdornment: (
                <InputAdornment position="start">
                  <IconButton
                    edge="start"
                    title="Trocar o sinal"
                    disabled={disabled}
                    // keeps the focus in the field, so that the phone's keyboard stays open
                    onMouseDown={(event) => event.preventDefault()}
                    onClick={changeSign}
                  >
                    ±
                  </IconButton>
                </InputAdornment>
              ),
            }
          : undefined,
      }}
    />
  );
}
