/*
 * Shows the totals of a `RoutineMap` in one line, with a button to the list while some items have
 * no location.
 */
import { Button, Stack, Typography } from '@mui/material';
import type { RoutineMap } from '../useRoutineMap';

/** Above a phone's map: how much is on it, and how much can't be. */
export function MapSummary({ view }: { view: RoutineMap }) {
  const { targets, items, unlocatedCount, targetPlural, onShowList } = view;
  // Gives tooltip and screen readers the full words, since the visible line shortens them to
  // "pend." and "sem local".
  const spoken = `${targetPlural}: ${targets.length}; pendências: ${items.length}; sem localização: ${unlocatedCount}`;
  return (
    <Stack
      direction="row"
      spacing={1}
      role="status"
      title={spoken}
      aria-label={spoken}
      data-testid="routine-map-summary"
      sx={{ alignItems: 'center', minHeight: 44 }}
    >
      <Typography variant="body2" sx={{ flex: 1 }}>
        {targets.length} {targetPlural} · {items.length} pend. · {unlocatedCount} sem local
      </Typography>
      {unlocatedCount > 0 && (
        <Button size="small" onClick={onShowList}>
          Ver lista
        </Button>
      )}
    </Stack>
  );
}
