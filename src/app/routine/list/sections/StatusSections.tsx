import AssignmentIcon from '@mui/icons-material/Assignment';
import RateReviewIcon from '@mui/icons-material/RateReview';
import { Box } from '@mui/material';
import type { ReactNode } from 'react';
import {
  groupExecutionsByAssignee,
  nonEmptyStatusGroups,
  type StatusGroup,
} from '../../../../form/executionLists/executionGroups';
import type { ListedExecution } from '../../../../form/executionRecords';
import { LongList } from '../../../core/widgets/LongList';
import { useReturnPlace } from '../../../core/widgets/useReturnPlace';
import { listName, type Visit } from '../Visit';
import { RoutineGroupSection, RoutineSubordinateSection } from './AssigneeSection';
import { ReviewStatusSection, RoutineStatusSection } from './StatusSection';
import { useOpenedSections } from './useOpenedSections';

interface StatusSectionsProps<Row extends ListedExecution> {
  kind: 'routine' | 'review-routine';
  visit: Visit;
  rows: Row[];
  group: (rows: Row[]) => StatusGroup<Row>[];
  renderCard: (row: Row, group: StatusGroup<Row>) => ReactNode;
}

const KINDS = {
  routine: { Section: RoutineStatusSection, Icon: AssignmentIcon, columns: 3 },
  'review-routine': { Section: ReviewStatusSection, Icon: RateReviewIcon, columns: 2 },
};

/** The rows under their statuses; a team's first under the person who has them. */
export function StatusSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  return props.visit.lists.scope === 'EQUIPE' ? <TeamSections {...props} /> : <OwnSections {...props} />;
}

function OwnSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  const { kind, visit, rows, group, renderCard } = props;
  const { Section, columns } = KINDS[kind];
  const controlOf = useOpenedSections(listName(visit));
  const seen = useReturnPlace(listName(visit));
  return (
    <Box data-testid={`${kind}-status-columns`} sx={gridOf(columns)}>
      {nonEmptyStatusGroups(group(rows)).map((shown) => (
        <Section key={shown.status} group={shown} control={controlOf(shown.status)}>
          <Cards group={shown} seen={seen} renderCard={renderCard} />
        </Section>
      ))}
    </Box>
  );
}

function TeamSections<Row extends ListedExecution>(props: StatusSectionsProps<Row>) {
  const { kind, visit, rows, group, renderCard } = props;
  const { Icon, columns } = KINDS[kind];
  const controlOf = useOpenedSections(listName(visit));
  const seen = useReturnPlace(listName(visit));
  return (
    <LongList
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
          <Box sx={gridOf(columns)}>
            {assignee.statusGroups.map((shown) => (
              <RoutineGroupSection
                key={shown.status}
                group={shown}
                icon={<Icon color={shown.color} />}
                testId={`${kind}-subordinate-group-${assignee.key}-${shown.status}`}
                control={controlOf(assignee.key, shown.status)}
              >
                <Cards group={shown} seen={seen} renderCard={renderCard} />
              </RoutineGroupSection>
            ))}
          </Box>
        </RoutineSubordinateSection>
      )}
    </LongList>
  );
}

interface CardsProps<Row extends ListedExecution> extends Pick<StatusSectionsProps<Row>, 'renderCard'> {
  group: StatusGroup<Row>;
  seen: ReadonlySet<string>;
}

function Cards<Row extends ListedExecution>({ group, seen, renderCard }: CardsProps<Row>) {
  return (
    <Box sx={{ p: 1.5 }}>
      <LongList label={group.title} rows={group.items} rowKey={({ id }) => id} rowHeight={230} seen={seen}>
        {(row) => renderCard(row, group)}
      </LongList>
    </Box>
  );
}

const gridOf = (columns: number) => ({
  display: 'grid',
  gap: 1.5,
  alignItems: 'start',
  gridTemplateColumns: { xs: 'minmax(0, 1fr)', lg: `repeat(${columns}, minmax(0, 1fr))` },
});
