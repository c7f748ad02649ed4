/*
 * Stacks up to two notices above a virtual list with one row per group. Everything comes from
 * `view`, which is also handed on to each row, so the list keeps no state of its own. A highlight
 * adds a notice but doesn't shorten the list, as `groups` is passed whole.
 */
import { Alert, Stack, Typography } from '@mui/material';
import { phrase } from '../../../../../text/words/agreement';
import { VirtualList } from '../../../../core/widgets/lists/VirtualList';
import type { RoutineMapState } from '../../useRoutineMapState';
import { MissingLocationNotice } from '../targets/MissingLocationNotice';
import { AssigneeRow } from './AssigneeRow';

/** Lists the team members on the map, and says if only one member's targets are shown. */
export function TeamList({ view }: { view: RoutineMapState }) {
  // `unlocatedCount` is checked apart from `groups`: with 3 activities lacking a location and no
  // groups, the notice and the text for the empty list appear together.
  const { groups, highlighted, unlocatedCount, words, onShowList } = view;
  return (
    <Stack spacing={1}>
      {highlighted && (
        <Alert severity="info" data-testid="routine-map-active-subordinate">
          Marcadores filtrados por: <strong>{highlighted.nome}</strong>
        </Alert>
      )}
      {unlocatedCount > 0 && (
        <MissingLocationNotice
          text={`${unlocatedCount} ${unlocatedCount === 1 ? 'atividade' : 'atividades'} sem localização`}
          onShowList={onShowList}
        />
      )}
      {groups.length > 0 ? (
        <VirtualList
          label="Subordinados no mapa"
          rows={groups}
          rowKey={({ key }) => key}
          rowHeight={58}
          testId="routine-map-subordinate-list"
        >
          {(group) => <AssigneeRow view={view} group={group} />}
        </VirtualList>
      ) : (
        <Typography variant="body2">{phrase('Nenhuma', words.target)} com coordenadas nesta fila.</Typography>
      )}
    </Stack>
  );
}
