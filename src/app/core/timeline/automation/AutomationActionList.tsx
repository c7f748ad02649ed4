import { Box, Typography } from '@mui/material';
import type { AutomationOutcome } from '../../../../client/records/automation';
import type { NomenclatureModel } from '../../../../client/records/portal';
import { ExecutionLink } from '../ExecutionLink';
import { timelineWords } from '../timelineWords';
import { actionSentence } from './actionSentence';

interface AutomationActionListProps {
  actions: AutomationOutcome[];
  nomenclature: NomenclatureModel;
}

/** What a form's automation has done after an execution was finished. */
export function AutomationActionList({ actions, nomenclature }: AutomationActionListProps) {
  const words = timelineWords(nomenclature);
  return (
    <Box data-testid="automation-history-actions">
      {actions.map((action) => (
        <Typography
          key={action.ordem}
          variant="body2"
          color={action.status === 'FALHOU' ? 'error' : 'textSecondary'}
        >
          {actionSentence(action, words).map((part) =>
            typeof part === 'string' ? part : <ExecutionLink key={part.numero} execution={part} />,
          )}
        </Typography>
      ))}
    </Box>
  );
}
