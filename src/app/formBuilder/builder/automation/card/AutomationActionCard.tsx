/*
 * Renders one action as a list item: a button with the summary that opens and closes the card,
 * buttons to move it, warnings, and the fields. The card doesn't own the action or its open state;
 * both come from the parent, and each press or edit calls a handler from the props. Warnings about
 * a conflict or an outdated condition stand outside the collapsible part, so they are visible on a
 * closed card too.
 */
import ArrowDownwardIcon from '@mui/icons-material/ArrowDownward';
import ArrowUpwardIcon from '@mui/icons-material/ArrowUpward';
import { Alert, Box, Button, ButtonBase, Paper, Stack } from '@mui/material';
import { useId } from 'react';
import { ignoreSecondClick } from '../../../../core/presses/secondClicks';
import { ActionButton } from '../../../../core/widgets/ActionButton';
import { SwitchWithHelp } from '../../../../core/widgets/forms/fields/SwitchWithHelp';
import { useValueHistory } from '../../../../core/widgets/useValueHistory';
import { isConditionOutdated } from '../rules/conditions';
import { AutomationActionFields } from './AutomationActionFields';
import { AutomationActionSummary } from './AutomationActionSummary';
import type { ActionFieldsProps } from './actionFieldsProps';

interface AutomationActionCardProps extends ActionFieldsProps {
  /** Whether the whole automation is active, not only this action. */
  isAutomationActive: boolean;
  /**
   * Controlled by the parent, which can therefore open the card to show an error after a failed
   * save.
   */
  isOpen: boolean;
  /**
   * Shown as an error below the fields, so it is visible only while the card is open.
   */
  isDuplicated: boolean;
  /** Conflict with a colleague's change of the same action. */
  contest?: { text: string; acceptText: string; acceptSaved: () => void };
  /**
   * Disables the card's save button while false. The editor passes its dirty state, which covers
   * the whole automation and not just this action.
   */
  maySave: boolean;
  onToggle: () => void;
  /** Undefined for the first action. */
  onMoveUp?: () => void;
  /** Undefined for the last action. */
  onMoveDown?: () => void;
  onRemove: () => void;
  /**
   * The editor passes the same function to each card, so this saves the whole automation,
   * including edits in other cards.
   */
  onSave: () => void;
}

/** Summary of an automatic action, with its fields while the card is open. */
export function AutomationActionCard(props: AutomationActionCardProps) {
  // A missing move handler also disables its button, so the first action can't go up and the last
  // can't go down. A single action has both buttons disabled.
  const { action, isOpen, isDuplicated, contest, maySave, onMoveUp, onMoveDown } = props;
  // An outdated condition matters only if the action can run, so the warning is left out when
  // either the action or the whole automation is switched off.
  const isInUse = action.ativa && props.isAutomationActive;
  // Delays rendering the fields until the card is first opened, which keeps a long list of closed
  // cards light. Afterwards closing only hides them. Unmounting them instead would lose text that
  // was typed but couldn't be read as a number.
  const wasEverOpen = useValueHistory(isOpen).includes(true);
  // Links the summary button to the fields it expands, with an id that is unique for each card on
  // the page.
  const fieldsId = useId();
  return (
    <Paper variant="outlined" component="li" data-action={action.id}>
      <Stack direction="row">
        <ButtonBase
          aria-expanded={isOpen}
          aria-controls={fieldsId}
          onClick={props.onToggle}
          sx={{ flex: 1, minWidth: 0, p: 1.5, textAlign: 'left', alignItems: 'start', borderRadius: 1 }}
        >
          <AutomationActionSummary {...props} />
        </ButtonBase>
        <Stack onClickCapture={ignoreSecondClick} sx={{ flex: 'none', py: 0.5, pr: 0.5 }}>
          <ActionButton label="Mover para cima" size="small" disabled={!onMoveUp} onClick={onMoveUp}>
            <ArrowUpwardIcon fontSize="small" />
          </ActionButton>
          <ActionButton label="Mover para baixo" size="small" disabled={!onMoveDown} onClick={onMoveDown}>
            <ArrowDownwardIcon fontSize="small" />
          </ActionButton>
        </Stack>
      </Stack>
      {contest && (
        <Alert
          severity="warning"
          action={
            <Button color="inherit" size="small" onClick={contest.acceptSaved}>
              {contest.acceptText}
            </Button>
          }
          sx={{ mx: 1.5, mb: 1.5 }}
        >
          {contest.text}
        </Alert>
      )}
      {isInUse && action.condicao && isConditionOutdated(action.condicao, props.references.questions) && (
        <Alert severity="warning" sx={{ mx: 1.5, mb: 1.5 }}>
          A pergunta ou opção desta condição não está mais disponível. Escolha outra, ou a ação não será
          executada como deveria.
        </Alert>
      )}
      {/* stays mounted once opened, as a number field may contain invalid text that the user must correct */}
      {wasEverOpen && (
        <Box id={fieldsId} hidden={!isOpen}>
          <Stack useFlexGap spacing={2} sx={{ p: 1.5, pt: 1 }}>
            <AutomationActionFields {...props} />
            {isDuplicated && <Alert severity="error">Esta configuração está duplicada.</Alert>}
            <Stack direction="row" useFlexGap spacing={1} sx={{ alignItems: 'center', flexWrap: 'wrap' }}>
              <Box sx={{ flex: 1 }}>
                <SwitchWithHelp
                  label="Ativa"
                  value={action.ativa}
                  onChange={(ativa) => props.onChange({ ...action, ativa })}
                />
              </Box>
              <Button color="error" onClickCapture={ignoreSecondClick} onClick={props.onRemove}>
                Excluir
              </Button>
              <Button variant="outlined" disabled={!maySave} onClick={props.onSave}>
                Salvar
              </Button>
            </Stack>
          </Stack>
        </Box>
      )}
    </Paper>
  );
}
