/*
 * Draws one execution as a single tappable card for phones, with its number, form, target,
 * schedule and, where needed, a notice that a connection is required. The texts are derived from
 * the row on each render, and a tap hands the whole row back to the parent. The card keeps no
 * state and is memoized, so it renders again only when a prop changes.
 */
import AssignmentIcon from '@mui/icons-material/Assignment';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, Card, CardActionArea } from '@mui/material';
import { memo } from 'react';
import type { StatusColor } from '../../../../form/executionLists/executionGroups';
import { runnerActionLabel } from '../../../../text/words/executionWording';
import type { RoutineListRow } from '../../data/routineRows';
import { shownNumber } from '../../data/shownNumber';
import { scheduleOf } from '../scheduleLine';

interface CompactCardProps {
  row: RoutineListRow;
  groupColor: StatusColor;
  executionSingular: string;
  showAssignee: boolean;
  /**
   * Should keep its identity between renders, as `memo` compares props by reference and a new
   * function would redraw each card.
   */
  onOpen: (row: RoutineListRow) => void;
}

/**
 * Statuses without an entry here take the color of their group.
 */
const ICON_COLORS: Readonly<Partial<Record<string, StatusColor>>> = {
  PENDENTE: 'success',
  EM_ANDAMENTO: 'info',
};

/** An execution on a phone. All of it is one control, for a thumb that has no time to aim. */
export const CompactCard = memo(function CompactCard(props: CompactCardProps) {
  const { row, groupColor, executionSingular, showAssignee, onOpen } = props;
  const name = `${executionSingular} #${shownNumber(row.numero_execucao)}`;
  const { text, isLate } = scheduleOf(row);
  // Parts that are empty or false are dropped before joining. A late row with the text "10/05" and
  // a shown assignee gives "Atrasada · 10/05 · " and the assignee's name; with neither text nor
  // assignee the result is empty and the line is left out.
  const schedule = [text && (isLate ? `Atrasada · ${text}` : text), showAssignee && row.designado_nome];
  const scheduleText = schedule.filter(Boolean).join(' · ');
  return (
    <Card variant="outlined">
      <CardActionArea
        aria-label={`${runnerActionLabel(row.acao_disponivel)} — ${name}`}
        onClick={() => onOpen(row)}
        sx={{ display: 'flex', alignItems: 'center', gap: 1.5, p: 1.5 }}
      >
        <AssignmentIcon color={ICON_COLORS[row.status] ?? groupColor} />
        <Box sx={LINES}>
          <strong>{name}</strong>
          <div>{row.formulario_nome}</div>
          <div>{[row.alvo_nome, row.alvo_codigo_externo].filter(Boolean).join(' · ')}</div>
          {scheduleText && (
            <div className={isLate ? 'late' : 'date'} data-testid={isLate ? 'routine-overdue' : undefined}>
              {scheduleText}
            </div>
          )}
          {needsConnection(row) && <div className="away">Conexão necessária</div>}
        </Box>
        <ChevronRightIcon color="action" />
      </CardActionArea>
    </Card>
  );
});

/** Said once for the card: a long list is drawn anew with each tapped filter. */
const LINES = {
  flex: 1,
  minWidth: 0,
  overflowWrap: 'anywhere',
  typography: 'body2',
  '& strong': { display: 'block', typography: 'body1', fontWeight: 700 },
  '& .date': { color: 'text.secondary' },
  '& .late': { color: 'error.main', fontWeight: 700 },
  '& .away': { color: 'warning.main' },
};

/** What a former version of the app has kept goes on without one. */
function needsConnection(row: RoutineListRow): boolean {
  // Rows without work package fields get no notice, since undefined isn't `RECEIVED_ONLY`. A
  // missing eligibility code doesn't suppress the notice, but one such as
  // `LOCALFIRST_LEGACY_START2_PRESENT` does.
  return (
    row._work_package_operational === 'RECEIVED_ONLY' &&
    !row._work_package_conflict &&
    !row._work_package_eligibility_code?.startsWith('LOCALFIRST_LEGACY_')
  );
}
