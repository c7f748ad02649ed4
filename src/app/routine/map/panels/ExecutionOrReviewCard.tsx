/*
 * Renders one item of a target as a card with its number, scheduled date, form, assignee, status
 * and next action. The status chip takes its colour and label from the same segments that paint
 * the markers, so card and pin agree. The action button needs both the item's permission flag and
 * a handler, and stays hidden if either is missing.
 */
import CalendarTodayIcon from '@mui/icons-material/CalendarToday';
import { Button, Card, Stack, Typography } from '@mui/material';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { toSixDigitNumber } from '../../data/rows/toSixDigitNumber';
import { mapStatusSegments, NEUTRAL_COLOR } from '../markers/statusSegments';
import type { RoutineMapState } from '../useRoutineMapState';
import type { RoutineMapItem } from '../work/mapItems';
import { TWO_LINE_CLAMP } from './cardStyles';
import { StatusColorChip } from './StatusColorChip';

/** An execution or review at the selected target, with a button for its next action. */
export function ExecutionOrReviewCard({ view, item }: { view: RoutineMapState; item: RoutineMapItem }) {
  const { kind, numero_execucao, formulario_nome, designado_nome, status_label } = item;
  // A list of one item gives at most one segment. It gives none if the item's status isn't open in
  // the current tab, and then the chip falls back to the neutral colour and the item's own
  // `status_label`, or to an empty label.
  const [segment] = mapStatusSegments([item], view.tab);
  return (
    <Card variant="outlined" sx={{ p: 1.5 }}>
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between' }}>
        <Typography variant="body2" sx={{ fontWeight: 650 }}>
          {kind === 'REVISAO' ? view.words.Review : view.words.Execution} {toSixDigitNumber(numero_execucao)}
        </Typography>
        <Typography variant="caption" sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
          <CalendarTodayIcon aria-hidden sx={{ fontSize: 14 }} />
          {formatScheduledDate(item)}
        </Typography>
      </Stack>
      <Typography variant="body2" sx={TWO_LINE_CLAMP}>
        {formulario_nome}
      </Typography>
      {designado_nome && (
        <Typography variant="caption" color="textSecondary" data-testid="routine-map-item-assignee">
          Responsável pela atividade: {designado_nome}
        </Typography>
      )}
      <Stack
        direction="row"
        sx={{
          flexWrap: 'wrap',
          justifyContent: 'space-between',
          alignItems: 'center',
          columnGap: 1,
          mt: 0.5,
        }}
      >
        <StatusColorChip
          color={segment?.color ?? NEUTRAL_COLOR}
          label={segment?.label ?? status_label ?? ''}
        />
        {item.acao_disponivel && item.onAction && (
          <Button onClick={item.onAction} sx={{ ml: 'auto' }}>
            {item.acao_label}
          </Button>
        )}
      </Stack>
    </Card>
  );
}

function formatScheduledDate({
  data_programada_data: day,
  data_programada_hora: time,
  data_programada,
}: RoutineMapItem) {
  // Either date field is enough to go on. A time alone is not: with only `data_programada_hora`
  // set, the card still says that there is no scheduled date.
  if (!day && !data_programada) return 'Sem data programada';
  return formatScheduledDateTime(day, time, data_programada);
}
