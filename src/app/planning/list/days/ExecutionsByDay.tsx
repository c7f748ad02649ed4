/*
 * Lays out the day groups from the earliest to the latest, with the navigator on top. The hook
 * behind `list` supplies the groups and holds what is open; headings and buckets only report
 * clicks to it. Cards are rendered just for the one open day, through a virtual list, which keeps
 * long lists light.
 */
import { Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { DayGroup } from '../../../../form/executionLists/dayGroups';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { RowSelection } from '../../../core/grid/table/useRowSelection';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { DayGroupSection } from '../../../core/widgets/lists/DayGroupSection';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';
import { DateNavigator } from './DateNavigator';
import { TemporalBucket } from './TemporalBucket';
import type { DayList } from './useExecutionsByDay';

interface ExecutionsByDayProps {
  list: DayList;
  words: PortalWords;
  /**
   * If absent, the day headings get no count of selected rows.
   */
  selection?: RowSelection<ExecutionSummary>;
  /** Renders the card of an execution. */
  children: (row: ExecutionSummary) => ReactNode;
}

/**
 * Row height given to VirtualList. It belongs to the layout of the card, so check it when the card
 * gains or loses a line.
 */
const CARD_HEIGHT = 203;

/** Lists the executions by day. Days far from today are in two collapsible groups. */
export function ExecutionsByDay({ list, words, selection, children }: ExecutionsByDayProps) {
  const { days, state } = list;
  const { olderAnteriorGroups, nearestAnteriorGroup, nearestPosteriorGroup, fartherPosteriorGroups } = days;

  // Returns null for a missing group, so the nearest days and the fallback group can be passed
  // without a check. `selection.has` is handed to filter as a bare function and must therefore
  // work without `this`.
  const renderDay = (group: DayGroup<ExecutionSummary> | null) =>
    group && (
      <DayGroupSection
        key={group.key}
        group={group}
        noun={[words.execution, words.executions]}
        isExpanded={state.openGroup === group.key}
        onToggle={() => list.toggleGroup(group)}
        selectedCount={selection && group.items.filter(selection.has).length}
      >
        {state.openGroup === group.key && (
          <VirtualList
            label={`${words.Executions}: ${group.label}`}
            rows={group.items}
            rowKey={({ id }) => id}
            rowHeight={CARD_HEIGHT}
            seen={list.seen}
          >
            {children}
          </VirtualList>
        )}
      </DayGroupSection>
    );
  // Yesterday, today and tomorrow have a group even with no items; they get a plain row that can't
  // be expanded.
  const renderDayOrPlaceholder = (group: DayGroup<ExecutionSummary>) =>
    group.items.length > 0 ? renderDay(group) : <EmptyDayRow key={group.key} group={group} />;

  // Open buckets and the open day are separate state. A day inside a closed bucket isn't in the
  // page at all, so whoever selects such a day must open its bucket too, as openDayGroup does;
  // otherwise there is no section to scroll to.
  return (
    <Stack spacing={1}>
      <DateNavigator list={list} words={words} />
      {olderAnteriorGroups.length > 0 && (
        <TemporalBucket
          bucket="Anteriores"
          count={days.anteriorTotalCount}
          isOpen={state.openBuckets.includes('Anteriores')}
          onToggle={() => list.toggleBucket('Anteriores')}
        >
          {olderAnteriorGroups.map(renderDay)}
        </TemporalBucket>
      )}
      {renderDay(nearestAnteriorGroup)}
      {[days.ontemGroup, days.hojeGroup, days.amanhaGroup].map(renderDayOrPlaceholder)}
      {renderDay(nearestPosteriorGroup)}
      {fartherPosteriorGroups.length > 0 && (
        <TemporalBucket
          bucket="Posteriores"
          count={days.posteriorTotalCount}
          isOpen={state.openBuckets.includes('Posteriores')}
          onToggle={() => list.toggleBucket('Posteriores')}
        >
          {fartherPosteriorGroups.map(renderDay)}
        </TemporalBucket>
      )}
      {renderDay(days.defensiveFallbackGroup)}
    </Stack>
  );
}

/** Row for yesterday, today or tomorrow without executions: these days are always listed. */
function EmptyDayRow({ group: { key, label } }: { group: DayGroup<unknown> }) {
  // The id has the form that scrollToDay looks for, so going to today also works when today is
  // empty.
  return (
    <Stack
      id={`group-section-${key}`}
      direction="row"
      spacing={1}
      sx={{ minHeight: 44, px: 1.5, alignItems: 'center', opacity: 0.65 }}
    >
      <Typography sx={{ fontWeight: 700 }}>{label}</Typography>
      <Typography>0</Typography>
    </Stack>
  );
}
