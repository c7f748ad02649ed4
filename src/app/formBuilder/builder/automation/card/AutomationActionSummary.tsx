/*
 * Turns an action into a heading with a state chip and a few lines of text, for the button that
 * opens its card. The texts come from actionTypeLabel and summariseAction, so this component
 * decides only on their layout.
 */
import { Box, Chip, Typography } from '@mui/material';
import { actionTypeLabel, summariseAction } from '../rules/actionTexts';
import type { ActionFieldsProps } from './actionFieldsProps';

/**
 * Picks the three props that the texts are made from. The card can still spread all of its own
 * props into it.
 */
interface AutomationActionSummaryProps extends Pick<ActionFieldsProps, 'action' | 'references' | 'words'> {
  /** Whether the whole automation is active, not only this action. */
  isAutomationActive: boolean;
}

/** Describes an action in a few lines. Uses only `span`s, as it is rendered inside a button. */
export function AutomationActionSummary({
  action,
  references,
  words,
  isAutomationActive,
}: AutomationActionSummaryProps) {
  // Used both as the text and as its title, since noWrap may cut it off. The lines below do the
  // same and also serve as React keys, so the lines of one action must differ from each other.
  const kind = actionTypeLabel(action, words);
  return (
    <Box component="span" sx={{ width: '100%' }}>
      <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 0.5 }}>
        <Typography component="span" noWrap title={kind} sx={{ fontWeight: 700 }}>
          {kind}
        </Typography>
        <Chip
          component="span"
          size="small"
          color={action.ativa && isAutomationActive ? 'success' : 'default'}
          label={action.ativa ? 'Ativa' : 'Inativa'}
        />
      </Box>
      {summariseAction(action, references, words).map((line) => (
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
