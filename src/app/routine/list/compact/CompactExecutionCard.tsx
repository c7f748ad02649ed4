/*
 * Draws one execution as a card for phones that is a single button. The row's fields are joined
 * into texts that serve twice: as visible lines, and as the button's accessible label, which
 * starts with the action. Wording follows the portal's own term for an execution, passed in
 * `words`. The card holds no state and is memoized, so unchanged rows are skipped when the list
 * renders again.
 */
import AssignmentIcon from '@mui/icons-material/Assignment';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, Card, CardActionArea } from '@mui/material';
import { memo } from 'react';
import { EXECUTION_STATUSES, OVERDUE_DISPLAY, type StatusColor } from '../../../../form/statuses';
import { inflect } from '../../../../text/words/agreement';
import { runnerActionLabel } from '../../../../text/words/executionWording';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { TextWithTargetCode } from '../../../core/widgets/TextWithTargetCode';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { toSixDigitNumber } from '../../data/rows/toSixDigitNumber';
import { formatScheduledDateOfRow } from '../formatScheduledDateOfRow';

interface CompactExecutionCardProps {
  row: RoutineListRow;
  groupColor: StatusColor;
  words: PortalWords;
  showAssignee: boolean;
  /**
   * Must be the same function from one render to the next for `memo` to help, because props are
   * compared by reference.
   */
  onOpen: (row: RoutineListRow) => void;
}

/** An execution's card on phones. The whole card is one button, which is easy to hit. */
export const CompactExecutionCard = memo(function CompactExecutionCard(props: CompactExecutionCardProps) {
  const { row, groupColor, words, showAssignee, onOpen } = props;
  const name = `${words.Execution} #${toSixDigitNumber(row.numero_execucao)}`;
  // Used only in the accessible label; the visible line renders name and code through
  // `TextWithTargetCode`. If either is missing, the filter also removes the separator.
  const place = [row.alvo_nome, row.alvo_codigo_externo].filter(Boolean).join(' · ');
  const { text, isLate } = formatScheduledDateOfRow(row);
  // Inflected to agree with the portal's word for an execution. It is false for rows that aren't
  // late, which the filter below drops.
  const late = isLate && inflect(OVERDUE_DISPLAY.label, words.execution);
  // A late row with the text "10/05" and no shown assignee becomes the overdue label, " · " and
  // "10/05". If all three parts are missing, the string is empty, and both the visible line and
  // its place in the label disappear.
  const scheduleText = [late, text, showAssignee && row.designado_nome].filter(Boolean).join(' · ');
  // An `aria-label` replaces the button's content for screen readers, so the number has to be
  // repeated here although the card shows it.
  const task = `${runnerActionLabel(row.acao_disponivel, words.execution)} — ${name}`;
  return (
    <Card variant="outlined">
      <CardActionArea
        // begins with the action, so that screen readers first say what a tap does
        aria-label={[task, row.formulario_nome, place, scheduleText].filter(Boolean).join(', ')}
        onClick={() => onOpen(row)}
        sx={{ display: 'flex', alignItems: 'center', gap: 1.5, p: 1.5 }}
      >
        <AssignmentIcon color={EXECUTION_STATUSES[row.status].heading?.phoneColor ?? groupColor} />
        <Box sx={CARD_TEXT_STYLE}>
          <strong>{name}</strong>
          <div>{row.formulario_nome}</div>
          <div>
            <TextWithTargetCode text={row.alvo_nome} code={row.alvo_codigo_externo} />
          </div>
          {scheduleText && (
            <div className={isLate ? 'late' : 'date'} data-testid={isLate ? 'routine-overdue' : undefined}>
              {scheduleText}
            </div>
          )}
          {needsConnectionToOpen(row) && <div className="away">Conexão necessária</div>}
          {row.local?.hasConflict && <div className="away">{row.local.label}</div>}
        </Box>
        <ChevronRightIcon color="action" />
      </CardActionArea>
    </Card>
  );
});

/** One style object for all lines, which renders faster in long lists. */
const CARD_TEXT_STYLE = {
  flex: 1,
  minWidth: 0,
  overflowWrap: 'anywhere',
  typography: 'body2',
  '& strong': { display: 'block', typography: 'body1', fontWeight: 700 },
  '& .date': { color: 'text.secondary' },
  '& .late': { color: `${OVERDUE_DISPLAY.color}.main`, fontWeight: 700 },
  '& .away': { color: 'warning.main' },
};

/** Whether the card says that opening needs a connection: not if the phone has answers outside the work package. */
function needsConnectionToOpen(row: RoutineListRow): boolean {
  // The three conditions must hold together. A row with a conflict gets no connection notice, and
  // neither does one whose eligibility code has the legacy prefix. A row without work package
  // fields fails the first condition.
  return (
    row._work_package_operational === 'RECEIVED_ONLY' &&
    !row._work_package_conflict &&
    !row._work_package_eligibility_code?.startsWith('LOCALFIRST_LEGACY_')
  );
}
