/*
 * Turns each automation outcome into one line of text, with failed ones in the error colour. The
 * wording comes from `describeAutomationAction` as a list of parts, in which strings are shown as
 * they are and executions become links.
 */
import { Box, Typography } from '@mui/material';
import type { AutomationOutcome } from '../../../../client/records/automation';
import type { PortalWords } from '../../vocabulary/portalWords';
import { ExecutionLink } from '../ExecutionLink';
import { describeAutomationAction } from './describeAutomationAction';

interface AutomationActionListProps {
  actions: AutomationOutcome[];
  words: PortalWords;
}

/** Lists what a form's automation did after an execution was finished. */
export function AutomationActionList({ actions, words }: AutomationActionListProps) {
  // React needs no key for strings, but it does for elements: `ordem` must be unique within the
  // list, and an execution's number within its sentence.
  return (
    <Box data-testid="automation-history-actions">
      {actions.map((action) => (
        <Typography
          key={action.ordem}
          variant="body2"
          color={action.status === 'FALHOU' ? 'error' : 'textSecondary'}
        >
          {describeAutomationAction(action, words).map((part) =>
            typeof part === 'string' ? part : <ExecutionLink key={part.numero} execution={part} />,
          )}
        </Typography>
      ))}
    </Box>
  );
}
