/*
 * Two radio tiles, side by side, for a yes/no question. A press puts the answer into the draft and
 * saves it right away.
 */
import { Stack } from '@mui/material';
import { yesNoLabel } from '../../../../../form/answerTexts';
import type { AnswerInputProps } from '../../cardProps';
import { questionFieldName, questionTitleId } from '../../fieldNames';
import { OptionTile } from './OptionTile';

export function YesNoAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  // The draft holds the answer as text, not as a boolean, so an unanswered question matches
  // neither tile instead of looking like “no”.
  function choose(boolean: 'true' | 'false') {
    onChange(question, { boolean });
    onSaveField(question);
  }

  return (
    <Stack direction="row" spacing={1} role="radiogroup" aria-labelledby={questionTitleId(question)}>
      {(['true', 'false'] as const).map((value) => (
        <OptionTile
          key={value}
          type="radio"
          name={questionFieldName(question, 'sim-nao')}
          value={value}
          label={yesNoLabel(question, value === 'true')}
          checked={draft.boolean === value}
          disabled={disabled}
          onChange={() => choose(value)}
        />
      ))}
    </Stack>
  );
}
