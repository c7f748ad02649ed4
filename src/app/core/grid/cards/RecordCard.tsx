import { Card, Divider, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { getClickableProps } from '../getClickableProps';
import { SELECTED_BACKGROUND } from '../table/cellStyles';

interface RecordCardProps {
  /** Element id, to find the card after a return to the list. */
  id?: string;
  onOpen?: () => void;
  isSelected?: boolean;
  /** Buttons at the bottom of the card. */
  actions?: ReactNode;
  children: ReactNode;
}

/** Shows a record as a card, on screens too narrow for a table. A click anywhere on it opens the record. */
export function RecordCard({ id, onOpen, isSelected = false, actions, children }: RecordCardProps) {
  const look = onOpen ? OPENABLE : CARD;
  return (
    <Card
      id={id}
      variant="outlined"
      {...getClickableProps(onOpen)}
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

// the browser skips rendering cards outside the viewport
const CARD = { p: 2, flexShrink: 0, contentVisibility: 'auto', containIntrinsicSize: 'auto 240px' };
const OPENABLE = { ...CARD, cursor: 'pointer' };
const SELECTED = { borderColor: 'primary.main', bgcolor: SELECTED_BACKGROUND };
