import { Card, Divider, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { openOnPress } from '../openOnPress';
import { SELECTED_GROUND } from '../table/cellStyles';

interface RecordCardProps {
  /** Finds the card again after a return to the list. */
  id?: string;
  onOpen?: () => void;
  /** It has been chosen among others. */
  isSelected?: boolean;
  /** Buttons at the foot. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A record where there is no room for a table. Like a row, it opens when it is pressed anywhere. */
export function RecordCard({ id, onOpen, isSelected = false, actions, children }: RecordCardProps) {
  const look = onOpen ? OPENABLE : CARD;
  return (
    <Card
      id={id}
      variant="outlined"
      {...openOnPress(onOpen)}
      sx={isSelected ? { ...look, ...SELECTED } : look}
    >
      <Stack spacing={1}>{children}</Stack>
      {actions && (
        <>
          <Divider sx={{ my: 1.5 }} />
          <Stack data-stop-propagation direction="row" spacing={1} sx={{ justifyContent: 'flex-end' }}>
            {actions}
          </Stack>
        </>
      )}
    </Card>
  );
}

// cards far below are measured, but not drawn
const CARD = { p: 2, flexShrink: 0, contentVisibility: 'auto', containIntrinsicSize: 'auto 240px' };
const OPENABLE = { ...CARD, cursor: 'pointer' };
const SELECTED = { borderColor: 'primary.main', bgcolor: SELECTED_GROUND };
