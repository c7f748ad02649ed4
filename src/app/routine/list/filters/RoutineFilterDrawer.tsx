/*
 * Shows the list's filters in a side drawer and reports each change to the parent, holding no
 * filter values itself. The drawer passes the tab, rows and current filters on to an inner
 * component, which builds the status options from them and gives each field its own slice of the
 * filters. A change travels back through `onChange` as a partial object, and the new filters then
 * return as props. The one piece of state is a counter, used as a React key to start the fields
 * afresh when everything is cleared.
 */
import FilterAltOffIcon from '@mui/icons-material/FilterAltOff';
import { Box } from '@mui/material';
import { type ReactNode, useState } from 'react';
import type { ExecutionListFilters, ListStatus } from '../../../../form/executionLists/executionFilters';
import type { RoutineTab } from '../../../../form/executionLists/routineParameters';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { phrase } from '../../../../text/words/agreement';
import { MultiSelectFilter } from '../../../core/grid/filters/fields/MultiSelectFilter';
import { formatSelectedCount } from '../../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { SideDrawer } from '../../../core/widgets/dialogs/SideDrawer';
import { ExecutionFacetFilter } from './ExecutionFacetFilter';
import { ExecutionNumberFilter } from './ExecutionNumberFilter';
import { ScheduledPeriodFilter } from './ScheduledPeriodFilter';
import { listStatusFilterOptions, NO_FILTERS } from './tabFilters';

interface RoutineFilterDrawerProps {
  open: boolean;
  onClose: () => void;
  tab: RoutineTab;
  /** All rows of the tab. */
  rows: ListedExecution[];
  /**
   * The values as the tab applies them: RoutineHeader has already passed them through
   * `pickFiltersForTab`.
   */
  filters: ExecutionListFilters;
  /**
   * Receives just the keys that a field owns, for example `{ executionNumber }`, so the receiver
   * must merge them into the other filters rather than replace the whole object.
   */
  onChange: (changes: Partial<ExecutionListFilters>) => void;
  words: PortalWords;
  /** Other settings that phones show in this drawer, such as the sorting. */
  children?: ReactNode;
}

/** Drawer with the list's filters. Each change applies at once. */
export function RoutineFilterDrawer({ open, onClose, ...fields }: RoutineFilterDrawerProps) {
  /** React key of the fields: clearing the filters remounts them, which also resets unfinished input. */
  const [clearCount, setClearCount] = useState(0);

  function clear() {
    // Going from 0 to 1, for instance, gives the fields a new key, so React discards them with
    // their local state. Without it, a half-typed date that was never reported would stay in its
    // field, since ScheduledPeriodFilter reads its props just once, on mounting.
    setClearCount(clearCount + 1);
    fields.onChange(NO_FILTERS);
  }

  return (
    <SideDrawer
      title="Filtros de consulta"
      subtitle="Refine as atividades disponíveis neste escopo."
      open={open}
      onClose={onClose}
      closeLabel="Fechar filtros"
      actions={
        <ActionButton
          label="Limpar filtros e restaurar padrão"
          data-testid="routine-filter-clear"
          onClick={clear}
        >
          <FilterAltOffIcon />
        </ActionButton>
      }
    >
      <RoutineFilterFields key={clearCount} {...fields} />
    </SideDrawer>
  );
}

function RoutineFilterFields(props: Omit<RoutineFilterDrawerProps, 'open' | 'onClose'>) {
  const { tab, rows, filters, onChange, words, children } = props;
  // The options ignore the status filter itself but respect the others, so choosing one status
  // doesn't hide the rest.
  const statuses = listStatusFilterOptions(rows, filters, tab);
  const facet = { rows, filters, onChange };
  return (
    <>
      {children}
      <ExecutionNumberFilter
        label={`Identificador ${phrase('da', words.Execution)}`}
        value={filters.executionNumber}
        onChange={(executionNumber) => onChange({ executionNumber })}
      />
      <Box data-testid="routine-filter-status">
        <MultiSelectFilter
          filter={{
            type: 'multiple',
            label: 'Status',
            options: statuses,
            // One chosen status shows its label, several show a count. A selected status stays
            // among the options even when no row has it, so its label can still be found here.
            closedText: (chosen) =>
              chosen.length === 1
                ? (statuses.find(({ value }) => value === chosen[0])?.label ?? '')
                : formatSelectedCount(chosen),
          }}
          value={filters.statuses}
          onChange={(chosen) => onChange({ statuses: chosen as ListStatus[] })}
        />
      </Box>
      {tab === 'execucoes' && <ExecutionFacetFilter {...facet} facet="designated" label="Designado" />}
      <ExecutionFacetFilter {...facet} facet="target" label={words.Target} />
      <ExecutionFacetFilter {...facet} facet="form" label={words.Form} />
      <ScheduledPeriodFilter
        from={filters.scheduledFrom}
        to={filters.scheduledTo}
        onChange={(scheduledFrom, scheduledTo) => onChange({ scheduledFrom, scheduledTo })}
      />
    </>
  );
}
