import TuneIcon from '@mui/icons-material/Tune';
import { Box, Button, TextField, type TextFieldProps } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import { StatisticsPanel } from './StatisticsPanel';

interface FiltersPanelProps {
  title: string;
  subtitle: string;
  /** Number of filters that are set. */
  count: number;
  buttons: ReactNode;
  children: ReactNode;
}

/** Filters above the figures. Collapsed on phones, where they would push the figures off the screen. */
export function FiltersPanel({ title, subtitle, count, buttons, children }: FiltersPanelProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <StatisticsPanel title={title} subtitle={subtitle}>
      <Button
        fullWidth
        variant="outlined"
        startIcon={<TuneIcon />}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        sx={{ display: { sm: 'none' } }}
      >
        {isOpen ? 'Ocultar filtros' : `Mostrar filtros${count > 0 ? ` (${count})` : ''}`}
      </Button>
      <Box sx={{ display: { xs: isOpen ? 'grid' : 'none', sm: 'grid' }, gap: 2, mt: { xs: 2, sm: 0.5 } }}>
        {children}
        <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 1 }}>{buttons}</Box>
      </Box>
    </StatisticsPanel>
  );
}

type FilterFieldProps = Pick<TextFieldProps, 'label'> & { value: string; onChange(text: string): void };

export function FilterTextField({ onChange, ...field }: FilterFieldProps) {
  return (
    <TextField
      {...field}
      fullWidth
      size="small"
      autoComplete="off"
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

export const FilterDateField = (field: FilterFieldProps) => <DateField {...field} fullWidth size="small" />;

/** Grid with this number of fields per row, or fewer on narrow screens. */
export const fieldGridStyles = (amount: number) => ({
  display: 'grid',
  gap: 2,
  gridTemplateColumns: {
    xs: 'minmax(0, 1fr)',
    sm: 'repeat(2, minmax(0, 1fr))',
    '@md': `repeat(${amount}, minmax(0, 1fr))`,
  },
  // with two columns, the last of an odd number of fields fills its row
  '& > :last-child:nth-of-type(odd)': { gridColumn: { sm: '1 / -1', '@md': 'auto' } },
});
