import FilterAltOffIcon from '@mui/icons-material/FilterAltOff';
import { Button, Stack } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { type FormEvent, type ReactNode, useCallback, useState } from 'react';
import { errorText } from '../../../../client/errors';
import { ActionButton } from '../../widgets/ActionButton';
import { SideDrawer } from '../../widgets/dialogs/SideDrawer';
import { InvalidFieldsProvider, useInvalidFields } from '../../widgets/forms/invalidFields/InvalidFields';
import { QueryFailure } from '../../widgets/loading/QueryFailure';
import { FiltersButton } from './FiltersButton';
import { type FilterChange, FilterField } from './fields/FilterField';
import type { FilterDefinitions, FilterValues } from './filterDefinitions';
import type { GridFilters } from './useGridFilters';

interface FilterDrawerProps<Definitions extends FilterDefinitions> {
  filters: Pick<GridFilters<Definitions>, 'definitions' | 'values' | 'change' | 'reset' | 'activeCount'>;
  title?: string;
  description?: string;
  /** Query that loads the filters' options. The drawer shows its loading state and errors. */
  options?: UseQueryResult<unknown>;
  /** Applies changes only when "Aplicar filtros" is pressed, for lists that load slowly. */
  appliesOnDemand?: boolean;
  disabled?: boolean;
  resetLabel?: string;
  /** Hides the reset button while no filter is set. */
  hidesIdleReset?: boolean;
  /** Further fields above the others, for filters that the list manages itself. */
  children?: ReactNode;
  /** Like `children`, but below the other filters. */
  after?: ReactNode;
  /** Renders another button to open the drawer. */
  button?: (open: () => void) => ReactNode;
}

/** The "Filtros" button of a list and the drawer that it opens. */
export function FilterDrawer<Definitions extends FilterDefinitions>(props: FilterDrawerProps<Definitions>) {
  const {
    filters,
    title = 'Filtros de consulta',
    description,
    options,
    appliesOnDemand = false,
    disabled,
    resetLabel = 'Limpar filtros e restaurar padrão',
    hidesIdleReset = false,
    children,
    after,
    button,
  } = props;
  const [open, setOpen] = useState(false);
  const [draft, setDraft] = useState<Partial<FilterValues<Definitions>> | null>(null);
  const invalidFields = useInvalidFields();
  const close = () => setOpen(false);
  const shown: FilterValues = { ...filters.values, ...draft };
  const isIdle = filters.activeCount === 0 && !draft;

  const { change: changeFilters } = filters;
  const change = useCallback<FilterChange>(
    (name, value) => {
      const changed = { [name]: value } as Partial<FilterValues<Definitions>>;
      if (appliesOnDemand) setDraft((current) => ({ ...current, ...changed }));
      else changeFilters(changed);
    },
    [appliesOnDemand, changeFilters],
  );

  function apply(event: FormEvent) {
    event.preventDefault();
    if (draft) changeFilters(draft);
    setDraft(null);
    close();
  }

  function reset() {
    filters.reset();
    setDraft(null);
    invalidFields.resetAll();
  }

  // reads `data` even while the drawer is closed: a query only re-renders the component after changes of properties
  // that it has read
  const isWaiting = options !== undefined && options.data === undefined;
  const optionsNote = isWaiting ? (options.isError ? 'Opções não carregadas' : 'Carregando...') : undefined;
  const fields = (
    <InvalidFieldsProvider invalidFields={invalidFields}>
      {options && (
        <QueryFailure
          query={options}
          text={`Não foi possível carregar as opções dos filtros. ${errorText(options.error)}`}
        />
      )}
      {children}
      {Object.entries(filters.definitions).map(([name, filter]) => (
        <FilterField
          key={name}
          name={name}
          filter={filter}
          value={shown[name] ?? ''}
          onChange={change}
          optionsNote={optionsNote}
        />
      ))}
      {after}
    </InvalidFieldsProvider>
  );

  return (
    <>
      {button?.(() => setOpen(true)) ?? (
        <FiltersButton activeCount={filters.activeCount} disabled={disabled} onClick={() => setOpen(true)} />
      )}
      <SideDrawer
        title={title}
        subtitle={description}
        open={open}
        onClose={close}
        closeLabel="Fechar filtros"
        actions={
          !(hidesIdleReset && isIdle) && (
            <ActionButton label={resetLabel} onClick={reset}>
              <FilterAltOffIcon />
            </ActionButton>
          )
        }
      >
        {appliesOnDemand ? (
          <Stack component="form" noValidate spacing={2} onSubmit={apply}>
            {fields}
            <Button type="submit" variant="contained">
              Aplicar filtros
            </Button>
          </Stack>
        ) : (
          fields
        )}
      </SideDrawer>
    </>
  );
}
