import { Autocomplete, CircularProgress, TextField, type TextFieldProps } from '@mui/material';
import { type MouseEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { runBeforeClick } from '../../../presses/runBeforeClick';
import type { FieldOption } from '../described/formFields';
import { limitShownOptions, MORE_OPTIONS_HINT } from './limitShownOptions';

interface SearchableSelectProps
  extends Pick<TextFieldProps, 'size' | 'required' | 'helperText' | 'autoFocus'> {
  /** Name of the field, by which its form moves the focus to it after an error. */
  name?: string;
  label: string;
  options: FieldOption[];
  /** Empty when nothing is chosen. */
  value: string | undefined;
  onChange: (value: string) => void;
  /** Whether leaving the field chooses the only option that matches the typed text, as the Enter key does. */
  choosesWhenLeft?: boolean;
  /** Whether leaving the field removes the former choice if not exactly one option matches the typed text. */
  clearsWhenLeft?: boolean;
  /** Error message, in place of the help text, or true for an error without a message. */
  error?: string | boolean;
  /** Text of the field while nothing is chosen. */
  placeholder?: string;
  /** Text of the list while it has no options. */
  emptyText?: string;
  disabled?: boolean;
  /** Whether the options are still loading. */
  loading?: boolean;
}

const getOptionLabel = ({ label }: FieldOption) => label;
const LIST_LIMIT = limitShownOptions<FieldOption>(200, { value: 'hint', label: MORE_OPTIONS_HINT });

/** A select with a search field, for long lists. A typed text chooses an option if it is the only one that matches. */
export function SearchableSelect(props: SearchableSelectProps) {
  const { name, options, value, onChange, emptyText = 'Nenhuma opção encontrada', ...rest } = props;
  const { disabled, loading, error, helperText, choosesWhenLeft = true, clearsWhenLeft, ...field } = rest;
  const found = options.find((option) => option.value === value) ?? null;
  const [chosen, setChosen] = useState(found);
  const [text, setText] = useState('');
  const input = useRef<HTMLInputElement>(null);
  // keeps the same object for the same option, as another one, from a list that has just loaded, replaces a typed text
  if (found?.value !== chosen?.value || (!text && found?.label !== chosen?.label)) setChosen(found);
  /** Empty while the field shows the chosen option. */
  const typed = text === chosen?.label ? '' : text.trim();
  const matches = typed ? LIST_LIMIT.filterOptions(options, { inputValue: typed, getOptionLabel }) : [];
  const match = matches.length === 1 ? matches[0] : undefined;

  function finishTyping() {
    if (!typed) return;
    const mayChoose = choosesWhenLeft || match?.value === value;
    const next = match && mayChoose ? match.value : clearsWhenLeft ? '' : value;
    // choosing the same option again could reset what depends on it
    if (next !== undefined && next !== value) onChange(next);
  }

  /** Selects the name of the chosen option at a click: a typed text must replace it, not get into it. */
  function selectChosenName({ type, target, detail }: MouseEvent) {
    if (typed || !(target instanceof HTMLInputElement)) return;
    const hasSelectedPart = type === 'click' && detail === 1 && target.selectionStart !== target.selectionEnd;
    // if the name is still selected, as after the Tab key, the browser would deselect it only after the click
    if (type === 'mousedown') target.setSelectionRange(0, 0);
    else if (!hasSelectedPart) target.select();
  }

  /** Removes the choice, and selects the name of the option for all if there is one, as a typed text must replace it. */
  function clear() {
    flushSync(() => onChange(''));
    input.current?.select();
  }

  return (
    <Autocomplete
      fullWidth
      data-form-field={name}
      disabled={disabled}
      // emptying the text, to search again, must not reset what depends on the choice
      disableClearable={field.required && !clearsWhenLeft}
      loading={loading}
      loadingText="Carregando..."
      popupIcon={loading ? <CircularProgress size={20} /> : undefined}
      options={options}
      {...LIST_LIMIT}
      value={chosen}
      isOptionEqualToValue={(option, other) => option.value === other.value}
      // several options may have the same name
      getOptionKey={(option) => option.value}
      onChange={(_event, option) => (option ? onChange(option.value) : clear())}
      onInputChange={(_event, entered, reason) => setText(reason === 'input' ? entered : '')}
      onClose={(_event, reason) => reason === 'escape' && setText('')}
      autoHighlight={match !== undefined}
      onKeyDown={(event) => {
        // the form would be submitted with the former choice
        if (typed && event.key === 'Enter') event.preventDefault();
        // the browser would skip a next field that only the choice enables
        if (event.key === 'Tab') flushSync(finishTyping);
      }}
      onBlur={({ target }) => {
        const isOtherWindow = target === document.activeElement;
        if (!isOtherWindow) runBeforeClick(finishTyping);
      }}
      noOptionsText={emptyText}
      renderInput={({ slotProps, ...params }) => (
        <TextField
          {...params}
          inputRef={input}
          {...field}
          onMouseDown={selectChosenName}
          onClick={selectChosenName}
          onContextMenu={selectChosenName}
          error={Boolean(error)}
          helperText={typeof error === 'string' && error ? error : helperText}
          // moves the label up, to make space for the placeholder
          slotProps={
            field.placeholder
              ? { ...slotProps, inputLabel: { ...slotProps.inputLabel, shrink: true } }
              : slotProps
          }
        />
      )}
    />
  );
}
