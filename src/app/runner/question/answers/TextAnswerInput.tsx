/*
 * Text input for short and long answers, which differ only in whether `rows` is given. The hook
 * supplies the handlers for typing and saving, while the value goes through a second hook that
 * leaves the text to the browser's field. The draft is checked on each render, and a mistake
 * appears below the input.
 */
import { FormHelperText, OutlinedInput } from '@mui/material';
import { validateAnswerWhileTyping } from '../../../../form/answerChecks';
import type { AnswerInputProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';
import { autoGrowStyle } from './LongTextField';
import { useSaveOnBlurProps, useUncontrolledTextProps } from './useSaveOnBlurProps';

/**
 * Text input that is labelled by the question's title. Not a `TextField`, which would re-render before it shows the
 * first letter.
 */
export function TextAnswerInput({ rows, ...props }: AnswerInputProps & { rows?: number }) {
  const { question, draft } = props;
  const { value, ...typed } = useSaveOnBlurProps(props, 'text');
  const mistake = validateAnswerWhileTyping(question, draft);
  // Links the input to its error text for screen readers; the link is set only while that text is
  // rendered.
  const mistakeId = questionFieldName(question, 'texto-erro');
  return (
    <div>
      <OutlinedInput
        {...typed}
        {...useUncontrolledTextProps(value)}
        {...(rows && { multiline: true, inputComponent: 'textarea' })}
        fullWidth
        name={questionFieldName(question, 'texto')}
        error={mistake !== null}
        aria-describedby={mistake ? mistakeId : undefined}
        slotProps={{
          input: {
            'aria-labelledby': questionTitleId(question),
            style: rows ? autoGrowStyle(rows) : undefined,
          },
        }}
      />
      {mistake && (
        <FormHelperText id={mistakeId} error variant="outlined">
          {mistake}
        </FormHelperText>
      )}
    </div>
  );
}

/**
 * With 3 rows the text area is at least 3 × 1.4375 = 4.3125em high.
 */
export const LongTextAnswerInput = (props: AnswerInputProps) => <TextAnswerInput {...props} rows={3} />;
