/*
 * Shows a chip for each open status among the target's items, in the colours of its marker. If
 * more than one worker has the target, an outlined chip adds their number and lists their names in
 * its tooltip.
 */
import { Chip, Stack } from '@mui/material';
import { inflect } from '../../../../../text/words/agreement';
import { mapStatusSegments } from '../../markers/statusSegments';
import type { RoutineMapState } from '../../useRoutineMapState';
import type { MapTarget } from '../../work/mapTargets';
import { StatusColorChip } from '../StatusColorChip';

/** Counts the target's executions or reviews by status, and says if several workers share it. */
export function TargetStatusChips({ view, target }: { view: RoutineMapState; target: MapTarget }) {
  // A target without an entry gets an empty list, which hides the shared chip, as does a single
  // assignee.
  const assignees = view.assignees.get(target.id) ?? [];
  const { Target } = view.words;
  // Used for both label and tooltip: three assignees add "(3)" to the label and their three names
  // to the tooltip.
  const shared = `${Target} ${inflect('compartilhada', Target)}`;
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={0.5}
      role="group"
      aria-label="Contagem de pendências por status"
      sx={{ flexWrap: 'wrap' }}
    >
      {mapStatusSegments(target.items, view.tab).map(({ status, label, count, color }) => (
        <StatusColorChip
          key={status}
          color={color}
          label={`${label} ${count}`}
          title={`${label}: ${count}`}
        />
      ))}
      {assignees.length > 1 && (
        <Chip
          size="small"
          variant="outlined"
          label={`${shared} (${assignees.length})`}
          title={`${shared} entre: ${assignees.map(({ nome }) => nome).join(', ')}`}
          data-testid="routine-map-shared-target"
        />
      )}
    </Stack>
  );
}
