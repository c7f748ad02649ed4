/*
 * Renders a short description of an action: its kind and state on the first line, then one line
 * for each text from actionLines. Long texts are cut off by noWrap, so each is repeated as a
 * title.
 */
import { Box, Chip, Typography } from '@mui/material';
import { actionLines, kindText } from '../rules/actionTexts';
import type { ActionFieldsProps } from './fieldsProps';

/**
 * Takes only the props needed for reading, without errors or onChange, as nothing can be edited
 * here.
 */
interface ActionSummaryProps extends Pick<ActionFieldsProps, 'action' | 'references' | 'words'> {
  /** The whole automation is switched on. */
  isOn: boolean;
}

/** What an action does, in a few lines; it stands within a button. */
export function ActionSummary({ action, references, words, isOn }: ActionSummaryProps) {
  // The chip combines two switches: its label follows the action alone, its colour needs both. An
  // active action in an automation that is off reads "Ativa" but isn't green.
  const kind = kindText(action, words);
  return (
    <Box component="span" sx={{ width: '100%' }}>
      <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 0.5 }}>
        <Typography component="span" noWrap title={kind} sx={{ fontWeight: 700 }}>
          {kind}
        </Typography>
        <Chip
          component="span"
          size="small"
          color={action.ativa && isOn ? 'success' : 'default'}
          label={action.ativa ? 'Ativa' : 'Inativa'}
        />
      </Box>
      {actionLines(action, references, words).map((line) => (
        <Typography
          key={line}
          component="span"
          variant="body2"
          color="textSecondary"
          noWrap
          title={line}
          sx={{ display: 'block' }}
        >
          {line}
        </Typography>
      ))}
    </Box>
  );
}
