/*
 * Renders the controlled filter form of the dashboard: two dates, a status and four choices loaded
 * from the server. No filter value is stored here; each field reads its own from `filters`, and a
 * change goes up through `onChange` as a complete new object that comes back with the next props.
 * The loaded option lists come from the queries in `figures`, while the status list is fixed at
 * import. `invalidFields` links the fields inside the provider with the clear button.
 */
import { Box, Button } from '@mui/material';
import { useMemo } from 'react';
import { EXECUTION_STATUSES } from '../../../../form/statuses';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import {
  InvalidFieldsProvider,
  useInvalidFields,
} from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { FilterDateField, FiltersPanel, fieldGridStyles } from '../shown/FiltersPanel';
import { NO_FILTERS, type OperationalFilters } from './operationalFilters';
import { formatFilterOption, type OperationalStatistics } from './useOperationalStatistics';

/**
 * Heads the status list and each loaded list, so that a single filter can be undone without
 * clearing the others.
 */
const ALL_OPTION = { value: '', label: 'Todos' };

const STATUS_OPTIONS = [
  ALL_OPTION,
  // plural of single words only: "Pendente" becomes "Pendentes", but "Em andamento" stays
  ...Object.entries(EXECUTION_STATUSES).map(([value, { label }]) => ({
    value,
    label: label.replace(/^\S+$/, '$&s'),
  })),
];

interface OperationalFiltersPanelProps {
  filters: OperationalFilters;
  count: number;
  onChange(filters: OperationalFilters): void;
  figures: Omit<OperationalStatistics, 'summary'>;
  words: PortalWords;
}

/** Applies every change at once, without a button. */
export function OperationalFiltersPanel(props: OperationalFiltersPanelProps) {
  const { filters, count, onChange, figures, words } = props;
  const { teams, forms, targets, users } = figures;
  const invalidFields = useInvalidFields();
  // Binds a field to one filter by name. The spread keeps the other filters, so choosing a team
  // leaves the dates as they are.
  const fieldProps = (name: keyof OperationalFilters) => ({
    value: filters[name],
    onChange: (value: string) => onChange({ ...filters, [name]: value }),
  });
  return (
    <FiltersPanel
      title="Filtros do painel"
      subtitle="Os filtros abaixo atualizam todos os indicadores, rankings e a evolução do painel."
      count={count}
      buttons={
        <Button
          disabled={count === 0 && !invalidFields.exist}
          onClick={() => {
            // The button also works with a `count` of 0 while an invalid field exists, so the
            // fields need a reset besides the emptied filters.
            invalidFields.resetAll();
            onChange(NO_FILTERS);
          }}
        >
          Limpar filtros
        </Button>
      }
    >
      <InvalidFieldsProvider invalidFields={invalidFields}>
        <Box sx={fieldGridStyles(3)}>
          <FilterDateField label="Período inicial" {...fieldProps('data_inicio')} />
          <FilterDateField label="Período final" {...fieldProps('data_fim')} />
          <SearchableSelect size="small" label="Status" options={STATUS_OPTIONS} {...fieldProps('status')} />
        </Box>
      </InvalidFieldsProvider>
      <Box sx={fieldGridStyles(4)}>
        <FilterSelect label="Equipe" query={teams} {...fieldProps('equipe_id')} />
        <FilterSelect label={words.Form} query={forms} {...fieldProps('formulario_id')} />
        <FilterSelect label={words.Target} query={targets} {...fieldProps('alvo_id')} />
        <FilterSelect label="Executor" query={users} {...fieldProps('usuario_id')} />
      </Box>
    </FiltersPanel>
  );
}

interface FilterSelectProps {
  label: string;
  /**
   * The type of `teams` fits all four queries, as they load the same kind of option.
   */
  query: OperationalStatistics['teams'];
  value: string;
  onChange(value: string): void;
}

function FilterSelect({ query: { data, isPending }, ...field }: FilterSelectProps) {
  const options = useMemo(
    () => [
      ALL_OPTION,
      ...(data ?? []).map((choice) => ({ value: choice.id, label: formatFilterOption(choice) })),
    ],
    [data],
  );
  return (
    <SearchableSelect size="small" options={options} disabled={isPending} loading={isPending} {...field} />
  );
}
