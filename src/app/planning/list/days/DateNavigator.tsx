/*
 * Shows the selected day between two arrow buttons, with a calendar button at the end. It keeps no
 * state: the day and the handlers come from the hook behind `list`, and each click calls one of
 * them. A chosen day without executions adds a card that says so and leads back to today.
 */
import ChevronLeftIcon from '@mui/icons-material/ChevronLeft';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, Button, Card, Stack, Typography } from '@mui/material';
import { dayNavigatorLabel, formatDayKey } from '../../../../form/executionLists/dayGroups';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { CalendarButton } from '../../../core/widgets/forms/fields/CalendarButton';
import type { DayList } from './useExecutionsByDay';

/** Buttons for the previous and next day that have executions, for today and for the calendar. */
export function DateNavigator({ list, words }: { list: DayList; words: PortalWords }) {
  // goToPreviousDay and goToNextDay are undefined when there is no such day, and that is what
  // disables the arrows. `day` is already the empty day if one was chosen, so the label shows that
  // day rather than the last one with executions.
  const { day, state, goToPreviousDay, goToNextDay, goToToday, goToDay } = list;
  const { primaryText, isToday } = dayNavigatorLabel(day);
  // The middle button works on today too: it scrolls back to today's section. The calendar can
  // report an empty choice, which is ignored so that goToDay receives a real day.
  return (
    <Box sx={{ mb: 1 }}>
      <Stack direction="row" spacing={0.5} sx={{ alignItems: 'stretch' }}>
        <ActionButton
          label={`Data anterior com ${words.executions}`}
          disabled={!goToPreviousDay}
          onClick={goToPreviousDay}
          sx={TOUCHABLE}
        >
          <ChevronLeftIcon />
        </ActionButton>
        <Button
          variant={isToday ? 'outlined' : 'contained'}
          aria-label={
            isToday ? 'Hoje selecionado' : `Data ${primaryText} selecionada, toque para voltar para Hoje`
          }
          onClick={goToToday}
          sx={{ flex: 1, minHeight: 44, flexDirection: 'column', lineHeight: 1.3 }}
        >
          {primaryText}
          {!isToday && (
            <Typography component="span" variant="caption">
              Toque para voltar a Hoje
            </Typography>
          )}
        </Button>
        <ActionButton
          label={`Próxima data com ${words.executions}`}
          disabled={!goToNextDay}
          onClick={goToNextDay}
          sx={TOUCHABLE}
        >
          <ChevronRightIcon />
        </ActionButton>
        <CalendarButton day={day} onChoose={(chosen) => chosen && goToDay(chosen)} sx={TOUCHABLE} />
      </Stack>
      {state.emptyDay && (
        <Card variant="outlined" sx={{ p: 2, mt: 1 }}>
          <Typography>
            Sem {words.executions} {inflect('programadas', words.executions)} para{' '}
            {formatDayKey(state.emptyDay)}
          </Typography>
          <Button onClick={goToToday}>Voltar para Hoje</Button>
        </Card>
      )}
    </Box>
  );
}

/**
 * Shared by the arrows and the calendar button. It can stand below the component because it is
 * read at rendering, after the module has loaded.
 */
const TOUCHABLE = { minWidth: 44, minHeight: 44 };
