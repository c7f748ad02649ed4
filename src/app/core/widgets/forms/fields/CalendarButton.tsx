import CalendarMonthIcon from '@mui/icons-material/CalendarMonth';
import { Box } from '@mui/material';
import { useRef } from 'react';
import { ActionButton, type ActionButtonProps } from '../../ActionButton';
import { LAST_DAY } from './dateFieldProps';

interface CalendarButtonProps extends Omit<ActionButtonProps, 'label'> {
  day: string;
  /** Earliest day that can be chosen. */
  min?: string;
  /** Gets an empty text if the user deletes the date in the calendar. */
  onChoose: (day: string) => void;
}

/** Button that opens the browser's date picker. */
export function CalendarButton({ day, min, onChoose, ...button }: CalendarButtonProps) {
  const calendar = useRef<HTMLInputElement>(null);
  return (
    <Box sx={{ position: 'relative' }}>
      <ActionButton
        {...button}
        label="Escolher data no calendário"
        onClick={() => calendar.current?.showPicker()}
      >
        <CalendarMonthIcon fontSize="inherit" />
      </ActionButton>
      {/* invisible field, only needed to open the date picker */}
      <Box
        component="input"
        ref={calendar}
        type="date"
        min={min}
        max={LAST_DAY}
        tabIndex={-1}
        aria-hidden
        value={day}
        onChange={({ target }) => onChoose(target.value)}
        sx={{ position: 'absolute', inset: 0, opacity: 0, pointerEvents: 'none' }}
      />
    </Box>
  );
}
