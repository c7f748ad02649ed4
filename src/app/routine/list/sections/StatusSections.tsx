/*
 * Arranges rows of executions or reviews into collapsible sections and virtualised lists of cards.
 * In the team's list the path is member, status, card; in the user's own list it starts at the
 * status. The caller decides how rows are grouped and how a card looks, while `KINDS` supplies the
 * section, icon and number of columns. Expanded sections and scroll position are both kept under
 * the key of the current view, so the two belong together when the user returns.
 */
import AssignmentIcon from '@mui/icons-material/Assignment';
import RateReviewIcon from '@mui/icons-material/RateReview';
import { Box, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import type { ReactNode } from 'react';
import {
  groupExecutionsByAssignee,
  nonEmptyStatusGroups,
  type StatusGroup,
} from '../../../../form/executionLists/executionGroups';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { useScrollRestoration } from '../../../core/widgets/lists/useScrollRestoration';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';
import { getListViewStateKey, type PageState } from '../PageState';
import { RoutineGroupSection, RoutineSubordinateSection } from './AssigneeSection';
import { ReviewStatusSection, RoutineStatusSection } from './StatusSection';
import { useExpandedSections } from './useExpandedSections';

interface StatusSectionsProps<Row extends ListedExecution> {
  kind: 'routine' | 'review-routine';
  pageState: PageState;
  rows: Row[];
  /**
   * Called with all rows in the user's own list, and handed to `groupExecutionsByAssignee` in the
   * team's list.
   */
  group: (rows: Row[]) => StatusGroup<Row>[];
  renderCard: (row: Row, group: StatusGroup<Row>) => ReactNode;
}

/**
 * `columns` is the budget for a wide window, which `StatusGroupColumns` divides between groups and
 * the cards within them.
 */
const KINDS = {
  routine: { Section: RoutineStatusSection, Icon: AssignmentIcon, columns: 3 },
  'review-routine': { Section: ReviewStatusSection, Icon: RateReviewIcon, columns: 2 },
};

/** Groups the rows by status, and in the team's list first by team member. */
export function StatusSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  // Each scope has its own component, so switching between them remounts the list and its hooks
  // start afresh from what was stored for the new view.
  return props.pageState.lists.scope === 'EQUIPE' ? (
    <TeamMemberSections {...props} />
  ) : (
    <OwnStatusSections {...props} />
  );
}

function OwnStatusSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  const { kind, pageState, rows, group, renderCard } = props;
  const { Section, columns } = KINDS[kind];
  // Without a second argument, a status is stored as its name and a colon, such as `X:`.
  const controlOf = useExpandedSections(getListViewStateKey(pageState));
  const seen = useScrollRestoration(getListViewStateKey(pageState));
  return (
    <Box data-testid={`${kind}-status-columns`}>
      <StatusGroupColumns groups={nonEmptyStatusGroups(group(rows))} count={columns}>
        {(shown, cardColumns) => (
          <Section key={shown.status} group={shown} control={controlOf(shown.status)}>
            <StatusGroupCards group={shown} columns={cardColumns} seen={seen} renderCard={renderCard} />
          </Section>
        )}
      </StatusGroupColumns>
    </Box>
  );
}

function TeamMemberSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  const { kind, pageState, rows, group, renderCard } = props;
  const { Icon, columns } = KINDS[kind];
  // Members and their statuses share one list of expanded sections. Member `7` is stored as `7:`
  // and their status `X` as `7:X`, so collapsing the member removes each entry that starts with
  // `7:`. The status controls must therefore be given the member's key first.
  const controlOf = useExpandedSections(getListViewStateKey(pageState));
  const seen = useScrollRestoration(getListViewStateKey(pageState));
  return (
    <VirtualList
      label="Equipe"
      testId={`${kind}-subordinate-groups`}
      rows={groupExecutionsByAssignee(rows, group)}
      rowKey={({ key }) => key}
      rowHeight={54}
      seen={seen}
    >
      {(assignee) => (
        <RoutineSubordinateSection
          subordinate={assignee}
          sectionPrefix={kind}
          control={controlOf(assignee.key)}
        >
          <StatusGroupColumns groups={assignee.statusGroups} count={columns}>
            {(shown, cardColumns) => (
              <RoutineGroupSection
                key={shown.status}
                group={shown}
                icon={<Icon color={shown.color} />}
                testId={`${kind}-subordinate-group-${assignee.key}-${shown.status}`}
                control={controlOf(assignee.key, shown.status)}
              >
                <StatusGroupCards group={shown} columns={cardColumns} seen={seen} renderCard={renderCard} />
              </RoutineGroupSection>
            )}
          </StatusGroupColumns>
        </RoutineSubordinateSection>
      )}
    </VirtualList>
  );
}

interface GroupColumnsProps<Row> {
  groups: StatusGroup<Row>[];
  /** Maximum number of groups side by side, in a wide window. */
  count: number;
  children: (group: StatusGroup<Row>, cardColumns: number) => ReactNode;
}

/** Shows the groups side by side. A single group uses all columns for its cards. */
function StatusGroupColumns<Row>({ groups, count, children }: GroupColumnsProps<Row>) {
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('lg'));
  // There are never more columns than groups, so no column stays empty. In a narrow window
  // everything is stacked in one column.
  const columns = isWide ? Math.min(count, groups.length) : 1;
  // Cards take over the columns that the groups leave free. With a count of 3, one group gives 1
  // column with 3 cards side by side, while two groups give 2 columns with 1 card each, as 3 / 2
  // is rounded down.
  const cardColumns = isWide ? Math.floor(count / columns) : 1;
  return (
    <Box
      sx={{
        display: 'grid',
        gap: 1.5,
        alignItems: 'start',
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
      }}
    >
      {groups.map((group) => children(group, cardColumns))}
    </Box>
  );
}

interface GroupCardsProps<Row extends ListedExecution> extends Pick<StatusSectionsProps<Row>, 'renderCard'> {
  group: StatusGroup<Row>;
  columns: number;
  seen: ReadonlySet<string>;
}

function StatusGroupCards<Row extends ListedExecution>({
  group,
  columns,
  seen,
  renderCard,
}: GroupCardsProps<Row>) {
  // `rowHeight` is much larger here than the 54 of the member list, because a row holds cards
  // instead of a collapsed header.
  return (
    <Box sx={{ p: 1.5 }}>
      <VirtualList
        label={group.title}
        rows={group.items}
        rowKey={({ id }) => id}
        rowHeight={230}
        columns={columns}
        seen={seen}
      >
        {(row) => renderCard(row, group)}
      </VirtualList>
    </Box>
  );
}
