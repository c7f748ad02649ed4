/*
 * Shows the map's totals in one line and offers the list as soon as at least one item has no
 * location. The row has the role `status`, so screen readers can announce changed counts.
 */
import { Button, Stack, Typography } from '@mui/material';
import { countText } from '../../../../text/numbers';
import type { RoutineMapState } from '../useRoutineMapState';

/** Line above a phone's map that counts the targets, the executions or reviews, and those without a location. */
export function MapCountSummary({ view }: { view: RoutineMapState }) {
  const { targets, items, unlocatedCount, words, onShowList } = view;
  // Spells out what the visible line abbreviates as "pend." and "sem local", and serves as both
  // tooltip and accessible name.
  const spoken = `${words.Targets}: ${targets.length}; pendências: ${items.length}; sem localização: ${unlocatedCount}`;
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
        {countText(targets.length, words.Target, words.Targets)} · {items.length} pend. · {unlocatedCount} sem
        local
      </Typography>
      {unlocatedCount > 0 && (
        <Button size="small" onClick={onShowList}>
          Ver lista
        </Button>
      )}
    </Stack>
  );
}
