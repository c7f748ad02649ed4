import TuneIcon from '@mui/icons-material/Tune';
import { Box, Button, TextField, type TextFieldProps } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import { FiguresPanel } from './FiguresPanel';

interface FiltersPanelProps {
  title: string;
  subtitle: string;
  /** How many filters hold something. */
  count: number;
  buttons: ReactNode;
  children: ReactNode;
}

/** Filters in view above the figures. On a phone they would push these off the screen, so they open on demand. */
export function FiltersPanel({ title, subtitle, count, buttons, children }: FiltersPanelProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <FiguresPanel title={title} subtitle={subtitle}>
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
    </FiguresPanel>
  );
}

type FilterFieldProps = Pick<TextFieldProps, 'label' | 'value'> & { onChange(text: string): void };

export function FilterText({ onChange, ...field }: FilterFieldProps) {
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

export function FilterDay({ onChange, ...field }: FilterFieldProps) {
  return <DateField {...field} fullWidth size="small" onChange={({ target }) => onChange(target.value)} />;
}

/** So many fields in a row, where there is room for them. */
export const fieldsInRow = (amount: number) => ({
  display: 'grid',
  gap: 2,
  gridTemplateColumns: {
    xs: 'minmax(0, 1fr)',
    sm: 'repeat(2, minmax(0, 1fr))',
    '@md': `repeat(${amount}, minmax(0, 1fr))`,
  },
  // of three fields in two columns, the last one would stand beside a gap
  '& > :last-child:nth-child(odd)': { gridColumn: { sm: '1 / -1', '@md': 'auto' } },
});
