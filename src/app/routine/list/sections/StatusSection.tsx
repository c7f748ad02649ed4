/*
 * Shows one status of the user's own list as a collapsible card with an icon, a title and the
 * number of rows. The two exported components differ only in the icon and in the prefix of their
 * element ids, and pass everything else to a shared one.
 */
import AssignmentIcon from '@mui/icons-material/Assignment';
import RateReviewIcon from '@mui/icons-material/RateReview';
import { Chip, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { StatusGroup } from '../../../../form/executionLists/executionGroups';
import { type CardControl, CollapsibleCard } from './CollapsibleCard';

interface StatusSectionProps {
  group: Pick<StatusGroup<unknown>, 'status' | 'title' | 'color' | 'items'>;
  control: CardControl;
  children: ReactNode;
}

export function RoutineStatusSection(props: StatusSectionProps) {
  return <StatusSection {...props} prefix="routine" Icon={AssignmentIcon} />;
}

export function ReviewStatusSection(props: StatusSectionProps) {
  return <StatusSection {...props} prefix="review-routine" Icon={RateReviewIcon} />;
}

function StatusSection({
  group: { status, title, color, items },
  control,
  children,
  prefix,
  Icon,
}: StatusSectionProps & { prefix: string; Icon: typeof AssignmentIcon }) {
  // Built from the status alone, so the id is unique only while the page shows a single section
  // per status and prefix. The team's list repeats statuses for each member and uses
  // `RoutineGroupSection` instead.
  const headingId = `${prefix}-${status}`;
  return (
    <CollapsibleCard
      headingId={headingId}
      contentId={`${prefix}-content-${status}`}
      count={items.length}
      control={control}
      header={
        <>
          <Icon color={color} />
          {/* small enough for the longest title and its count to fit into one of three columns */}
          <Typography id={headingId} component="h2" variant="h6" sx={{ fontSize: '1.125rem' }}>
            {title}
          </Typography>
          <Chip size="small" variant="outlined" color={color} label={items.length} />
        </>
      }
    >
      {children}
    </CollapsibleCard>
  );
}
