import { Stack, Typography } from '@mui/material';
import type { PolicyRule } from '../../../../client/records/securityPolicy';
import type { PolicyGroup } from '../shared/policyRules';
import { PORTAL_RULES } from './portalRules';
import { RuleRow } from './RuleRow';
import type { PortalPolicyEditing } from './SettingRow';

/** What a Portal can demand by itself, under one of the tabs. */
export function RuleList({ editing, group }: { editing: PortalPolicyEditing; group: PolicyGroup }) {
  const { title, description, intro, rules } = PORTAL_RULES[group];
  return (
    // each row has as much room as this list, beside a menu or without one
    <Stack spacing={2} sx={{ containerType: 'inline-size' }}>
      <div>
        <Typography component="h2" variant="h6">
          {title}
        </Typography>
        <Typography color="textSecondary">{description}</Typography>
      </div>
      {intro}
      {Object.entries(rules).map(([rule, [label, about]]) => (
        <RuleRow key={rule} editing={editing} rule={rule as PolicyRule} label={label} description={about} />
      ))}
    </Stack>
  );
}
