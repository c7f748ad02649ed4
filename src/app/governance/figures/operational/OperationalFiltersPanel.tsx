import { Box, Button } from '@mui/material';
import { useMemo } from 'react';
import { EXECUTION_STATUSES } from '../../../../form/statuses';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import { FilterDay, FiltersPanel, fieldsInRow } from '../shown/FiltersPanel';
import { NO_FILTERS, type OperationalFilters } from './operationalFilters';
import { choiceText, type OperationalFigures } from './useOperationalFigures';

const EVERYTHING = { value: '', label: 'Todos' };

const STATUS_OPTIONS = [
  EVERYTHING,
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
  figures: Omit<OperationalFigures, 'summary'>;
  words: PortalWords;
}

/** Applies every change at once, without a button. */
export function OperationalFiltersPanel(props: OperationalFiltersPanelProps) {
  const { filters, count, onChange, figures, words } = props;
  const { teams, forms, targets, users } = figures;
  const fieldOf = (name: keyof OperationalFilters) => ({
    value: filters[name],
    onChange: (value: string) => onChange({ ...filters, [name]: value }),
  });
  return (
    <FiltersPanel
      title="Filtros do painel"
      subtitle="Os filtros abaixo atualizam todos os indicadores, rankings e a evolução do painel."
      count={count}
      buttons={
        <Button disabled={count === 0} onClick={() => onChange(NO_FILTERS)}>
          Limpar filtros
        </Button>
      }
    >
      <Box sx={fieldsInRow(3)}>
        <FilterDay label="Período inicial" {...fieldOf('data_inicio')} />
        <FilterDay label="Período final" {...fieldOf('data_fim')} />
        <SearchableSelect size="small" label="Status" options={STATUS_OPTIONS} {...fieldOf('status')} />
      </Box>
      <Box sx={fieldsInRow(4)}>
        <ChoiceField label="Equipe" query={teams} {...fieldOf('equipe_id')} />
        <ChoiceField label={words.Form} query={forms} {...fieldOf('formulario_id')} />
        <ChoiceField label={words.Target} query={targets} {...fieldOf('alvo_id')} />
        <ChoiceField label="Executor" query={users} {...fieldOf('usuario_id')} />
      </Box>
    </FiltersPanel>
  );
}

interface ChoiceFieldProps {
  label: string;
  query: OperationalFigures['teams'];
  value: string;
  onChange(value: string): void;
}

function ChoiceField({ query: { data, isPending }, ...field }: ChoiceFieldProps) {
  const options = useMemo(
    () => [EVERYTHING, ...(data ?? []).map((choice) => ({ value: choice.id, label: choiceText(choice) }))],
    [data],
  );
  return (
    <SearchableSelect size="small" options={options} disabled={isPending} loading={isPending} {...field} />
  );
}
