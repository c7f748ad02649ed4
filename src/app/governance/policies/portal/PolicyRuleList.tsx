import { Stack, Typography } from '@mui/material';
import type { PolicyRule } from '../../../../client/records/securityPolicy';
import { POLICY_RULES, type PolicyGroup } from '../shared/policyRules';
import { PolicyRuleRow } from './PolicyRuleRow';
import type { PortalPolicyEditing } from './PolicyRuleSetting';
import { PORTAL_RULES, RULE_HEADINGS } from './portalRules';

/** The Portal's rules on one tab of the policy editor. */
export function PolicyRuleList({ editing, group }: { editing: PortalPolicyEditing; group: PolicyGroup }) {
  const { title, description, intro } = RULE_HEADINGS[group];
  const rules = (Object.keys(PORTAL_RULES) as PolicyRule[]).filter(
    (rule) => POLICY_RULES[rule].group === group,
  );
  return (
    // lets each row adapt to the width of this list rather than of the window
    <Stack spacing={2} sx={{ containerType: 'inline-size' }}>
      <div>
        <Typography component="h2" variant="h6">
          {title}
        </Typography>
        <Typography color="textSecondary">{description}</Typography>
      </div>
      {intro}
      {rules.map((rule) => {
        const [label, about] = PORTAL_RULES[rule];
        return <PolicyRuleRow key={rule} editing={editing} rule={rule} label={label} description={about} />;
      })}
    </Stack>
  );
}
