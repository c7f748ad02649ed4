/*
 * Provides the two nested levels of the team's list: an outer card for a member and an inner card
 * for one status of that member's rows. Both only fill the header of a `CollapsibleCard` and pass
 * `control` and `children` through. The caller therefore owns the expanded state, and the children
 * are mounted only while their card is expanded.
 */
import { Box, Chip, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { AssigneeGroup, StatusGroup } from '../../../../form/executionLists/executionGroups';
import { type CardControl, CollapsibleCard } from './CollapsibleCard';

interface RoutineSubordinateSectionProps {
  /**
   * The groups themselves are left out because their content arrives as `children`; the header
   * needs just the key, the name and the counts.
   */
  subordinate: Omit<AssigneeGroup<unknown>, 'statusGroups'>;
  /** Prefix of the element ids, which differs between executions and reviews. */
  sectionPrefix: string;
  control: CardControl;
  children: ReactNode;
}

/** Section with the open executions or reviews of a team member. */
export function RoutineSubordinateSection(props: RoutineSubordinateSectionProps) {
  const { subordinate, sectionPrefix, control, children } = props;
  const { key, designado_nome, totalCount, statusSummaries } = subordinate;
  const headingId = `${sectionPrefix}-subordinate-${key}`;
  // `count` is the number of status summaries, not `totalCount`, as expanding a member first
  // reveals status sections rather than rows. A member with 200 rows in 3 statuses thus still
  // expands with an animation, since 3 is below the limit of 30.
  return (
    <CollapsibleCard
      testId={headingId}
      headingId={headingId}
      contentId={`${sectionPrefix}-subordinate-content-${key}`}
      count={statusSummaries.length}
      control={control}
      header={
        <>
          <Typography id={headingId} component="h2" variant="h6">
            {designado_nome}
          </Typography>
          <Chip
            size="small"
            label={`Total: ${totalCount}`}
            data-testid={`${sectionPrefix}-subordinate-total-${key}`}
            sx={{ fontWeight: 700 }}
          />
          {statusSummaries.map(({ status, title, color, count }) => (
            <Chip
              key={status}
              size="small"
              variant="outlined"
              color={color}
              label={`${title}: ${count}`}
              data-testid={`${sectionPrefix}-subordinate-status-${key}-${status}`}
            />
          ))}
        </>
      }
    >
      <Box sx={SECTION_CONTENT_STYLE}>{children}</Box>
    </CollapsibleCard>
  );
}

interface RoutineGroupSectionProps {
  group: Pick<StatusGroup<unknown>, 'title' | 'color' | 'items'>;
  testId: string;
  icon: ReactNode;
  control: CardControl;
  children: ReactNode;
}

/** Section for one status of a team member's executions or reviews. */
export function RoutineGroupSection({ group, testId, icon, control, children }: RoutineGroupSectionProps) {
  const { title, color, items } = group;
  // Here `count` is the number of rows: a status with 30 rows still expands with an animation, one
  // with 31 opens at once.
  return (
    <CollapsibleCard
      testId={testId}
      count={items.length}
      control={control}
      header={
        <>
          {icon}
          <Typography sx={{ fontWeight: 700 }}>{title}</Typography>
          <Chip size="small" variant="outlined" color={color} label={items.length} />
        </>
      }
    >
      {children}
    </CollapsibleCard>
  );
}

/** Rounded at the bottom like the card around it. */
const SECTION_CONTENT_STYLE = {
  display: 'grid',
  gap: 1.5,
  p: 1.5,
  bgcolor: 'background.default',
  borderRadius: '0 0 10px 10px',
};
