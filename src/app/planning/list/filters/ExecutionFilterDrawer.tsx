/*
 * Puts the executions list's filters into the shared drawer. The definitions come from the list,
 * pass through the user's choice of visible filters, and then lose those that the scope or the
 * user's rights rule out. The number is taken out of the set and drawn as the drawer's child, as
 * its field also needs the search state.
 */
import { useDeferredValue } from 'react';
import { ExecutionNumberField } from '../../../core/executions/ExecutionNumberField';
import { FilterDrawer } from '../../../core/grid/filters/FilterDrawer';
import type { FilterDefinitions } from '../../../core/grid/filters/filterDefinitions';
import { useVisibleFilters } from '../../../core/grid/filters/visibleFilters';
import type { PlanningRights } from '../../planningRights';
import { type ExecutionList, LIST_SCREEN } from '../useExecutionList';

interface ExecutionFilterDrawerProps {
  executionList: ExecutionList;
  rights: PlanningRights;
}

export function ExecutionFilterDrawer({ executionList, rights }: ExecutionFilterDrawerProps) {
  const { filters, words } = executionList;
  const { values, change, reset, activeCount } = filters;
  // the options may update later than the rows, to keep the page responsive
  const definitions = useDeferredValue(executionList.definitions);
  // The rest pattern makes `kept` a new object, so the deletions below don't change what the hook
  // returned. `number` is undefined when that filter isn't among the visible ones, and its field
  // is then left out.
  const { numero_execucao: number, ...kept }: FilterDefinitions = useVisibleFilters(definitions, {
    screen: LIST_SCREEN,
    later: ['numero_execucao', 'responsavel_alvo'],
    legacyKeys: ['tovalin.execucoes.grid.filters.v2'],
  });
  // The names must match the keys of the filter definitions. In the scope 'PROPRIAS' the address
  // parser also empties `designado`, so no hidden choice stays active.
  const hiddenFilters = {
    designado: values.escopo === 'PROPRIAS',
    alvos: !rights.seesTargets,
    formularios: !rights.seesForms,
  };
  for (const [name, isHidden] of Object.entries(hiddenFilters)) if (isHidden) delete kept[name];
  return (
    <FilterDrawer
      filters={{ definitions: kept, values, change, reset, activeCount }}
      description={`Refine por ID, status, escopo, ${words.Target}, ${words.Form} e períodos.`}
    >
      {number && (
        <ExecutionNumberField
          label={number.label}
          value={values.numero_execucao}
          onChange={(typed) => change({ numero_execucao: typed })}
          search={filters.executionSearch}
        />
      )}
    </FilterDrawer>
  );
}
