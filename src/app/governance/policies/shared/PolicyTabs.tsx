/*
 * Spreads the policy's rules over one tab per group and leaves the content of each panel to the
 * caller's renderPanel. The selected group is the only state set here; the list of opened groups
 * follows from it and decides which panels are rendered. Errors come from outside and are counted
 * per group for the tab labels.
 */
import { Box, Chip, Paper, Stack, Tab, Tabs } from '@mui/material';
import { type ReactNode, useId, useState } from 'react';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useValueHistory } from '../../../core/widgets/useValueHistory';
import { POLICY_RULES, type PolicyGroup, toPolicyRuleName } from './policyRules';

/**
 * The order here is the order of the tabs.
 */
const TITLES: Record<PolicyGroup, string> = {
  passwords: 'Senhas',
  signIn: 'Proteção de login',
  durations: 'Duração e inatividade',
  sessions: 'Sessões simultâneas',
};

export interface PolicyTabsProps {
  label: string;
  /**
   * Replaces single titles. The tabs keep their order, since overriding a key leaves it in its
   * place.
   */
  titles?: Partial<Record<PolicyGroup, string>>;
  renderPanel: (group: PolicyGroup) => ReactNode;
  /** Each tab shows its number of errors, as only one tab is visible at a time. */
  errors: FieldErrors;
}

/** An opened tab stays mounted, so that invalid input isn't lost. */
export function PolicyTabs({ label, titles, renderPanel, errors }: PolicyTabsProps) {
  // Prefix for the ids that tie each tab to its panel, unique even if two sets of tabs are on the
  // page.
  const id = useId();
  const [shown, setShown] = useState<PolicyGroup>('passwords');
  // Panels are rendered from this list, and those not shown are merely hidden, which keeps what
  // was typed in them.
  const opened = useValueHistory(shown);
  // Maps the name of each faulty field to its rule and so to a group: errors in two password rules
  // put a 2 on that tab, and a count of 0 shows no chip.
  const countErrors = (group: string) =>
    Object.keys(errors).filter((name) => POLICY_RULES[toPolicyRuleName(name)].group === group).length;

  return (
    <Paper variant="outlined">
      <Tabs
        value={shown}
        onChange={(_event, group: PolicyGroup) => setShown(group)}
        variant="scrollable"
        allowScrollButtonsMobile
        aria-label={label}
        sx={{ borderBottom: 1, borderColor: 'divider' }}
      >
        {Object.entries({ ...TITLES, ...titles }).map(([group, title]) => (
          <Tab
            key={group}
            value={group}
            id={`${id}-${group}`}
            aria-controls={`${id}-${group}-panel`}
            label={
              <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
                <span>{title}</span>
                {countErrors(group) > 0 && (
                  <Chip
                    size="small"
                    color="error"
                    label={countErrors(group)}
                    aria-label={`${countErrors(group)} a corrigir`}
                  />
                )}
              </Stack>
            }
          />
        ))}
      </Tabs>
      {opened.map((group) => (
        <Box
          key={group}
          role="tabpanel"
          id={`${id}-${group}-panel`}
          aria-labelledby={`${id}-${group}`}
          hidden={group !== shown}
          // gets the focus when the focused control disappears
          tabIndex={-1}
        >
          <Stack spacing={3} sx={{ p: { xs: 2, sm: 3 } }}>
            {renderPanel(group)}
          </Stack>
        </Box>
      ))}
    </Paper>
  );
}
