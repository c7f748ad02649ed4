import { Box, NativeSelect } from '@mui/material';
import { useState } from 'react';
import { NumberField } from '../../../core/widgets/forms/fields/NumberField';
import { bestDurationUnit, chooseDurationUnit, DURATION_UNITS, type DurationUnit } from './durations';

interface DurationFieldProps {
  label?: string;
  /** Names the field if its label is displayed elsewhere. */
  'aria-label'?: string;
  minutes: number;
  /** In display order. */
  units: readonly DurationUnit[];
  /** Minimum in minutes, which is also used for an empty field. */
  least: number;
  caption?: string;
  error?: string;
  onChange: (minutes: number) => void;
}

/** Input for a duration, with a choice of its unit. */
export function DurationField({ minutes, units, least, onChange, ...field }: DurationFieldProps) {
  const [chosen, setChosen] = useState(() => bestDurationUnit(minutes, units));
  // keeps the unit while the user types: "1,5" days would otherwise turn into 36 hours at once
  const [typingStart, setTypingStart] = useState<{ unit: DurationUnit; minutes: number }>();
  const unit = typingStart?.unit ?? chooseDurationUnit(minutes, chosen, units);

  function type(number: number | null) {
    const { minutes: before } = typingStart ?? { minutes };
    setTypingStart({ unit, minutes: before });
    if (number === null) onChange(least);
    // keeps the exact minutes if the number is unchanged: 100 minutes are shown as 1,7 hours, which would be 102
    else if (number < 0 || number === convertMinutesToUnit(unit, before)) onChange(before);
    else onChange(Math.round(number * DURATION_UNITS[unit]));
  }

  function finishTyping() {
    setChosen(unit);
    setTypingStart(undefined);
  }

  return (
    <Box onBlur={finishTyping}>
      <NumberField
        {...field}
        size="small"
        isWhole={unit === 'minutos'}
        measure={unit}
        value={convertMinutesToUnit(unit, minutes)}
        onChange={type}
        unit={
          <NativeSelect
            variant="standard"
            disableUnderline
            value={unit}
            onChange={({ target }) => {
              // some browsers leave the focus in the number field, whose text would then be read in the new unit
              target.focus();
              setChosen(target.value as DurationUnit);
            }}
            slotProps={{ input: { 'aria-label': 'Unidade' } }}
            sx={{ width: 92 }}
          >
            {units.map((offered) => (
              <option key={offered}>{offered}</option>
            ))}
          </NativeSelect>
        }
      />
    </Box>
  );
}

const convertMinutesToUnit = (unit: DurationUnit, minutes: number) =>
  Math.round((minutes / DURATION_UNITS[unit]) * 10) / 10;
