import { Box, NativeSelect } from '@mui/material';
import { useState } from 'react';
import { NumberField } from '../../../core/widgets/forms/fields/NumberField';
import { bestDurationUnit, DURATION_UNITS, type DurationUnit, fittingDurationUnit } from './durations';

interface DurationFieldProps {
  label?: string;
  /** Names the field where its label stands elsewhere. */
  'aria-label'?: string;
  minutes: number;
  /** In the order in which they are offered. */
  units: readonly DurationUnit[];
  /** In minutes; an emptied field stands for it. */
  least: number;
  caption?: string;
  error?: string;
  onChange: (minutes: number) => void;
}

/** A span of time, which people give in the unit that suits it. */
export function DurationField({ minutes, units, least, onChange, ...field }: DurationFieldProps) {
  const [chosen, setChosen] = useState(() => bestDurationUnit(minutes, units));
  // 1,5 days are 36 hours: the unit may follow only once the number is whole
  const [start, setStart] = useState<{ unit: DurationUnit; minutes: number }>();
  const unit = start?.unit ?? fittingDurationUnit(minutes, chosen, units);

  function type(number: number | null) {
    const { minutes: before } = start ?? { minutes };
    setStart({ unit, minutes: before });
    if (number === null) onChange(least);
    // as it was, and not what its rounded number comes to: 100 minutes show as 1,7 hours, which are 102
    else if (number < 0 || number === durationIn(unit, before)) onChange(before);
    else onChange(Math.round(number * DURATION_UNITS[unit]));
  }

  function finishTyping() {
    setChosen(unit);
    setStart(undefined);
  }

  return (
    <Box onBlur={finishTyping}>
      <NumberField
        {...field}
        size="small"
        isWhole={unit === 'minutos'}
        measure={unit}
        value={durationIn(unit, minutes)}
        onChange={type}
        unit={
          <NativeSelect
            variant="standard"
            disableUnderline
            value={unit}
            onChange={({ target }) => {
              // some browsers leave the focus in the number, whose text would then stand for the new unit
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

const durationIn = (unit: DurationUnit, minutes: number) =>
  Math.round((minutes / DURATION_UNITS[unit]) * 10) / 10;
