import { Box, ListItemText, MenuItem, type PaperProps, TextField } from '@mui/material';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useState } from 'react';
import { createTextSearch } from '../../../../../text/textSearch';
import {
  type FilterOption,
  formatSelectedCount,
  getFilterError,
  type MenuSearch,
  type MultipleFilter,
} from '../filterDefinitions';
import { MenuSearchField } from './MenuSearchField';
import { OptionCheckIcon } from './OptionCheckIcon';
import { SelectAllButtons } from './SelectAllButtons';

/** Maximum number of options shown in a menu; users find the others by typing. */
const MAX_SHOWN_OPTIONS = 200;

interface MultiSelectFilterProps {
  filter: MultipleFilter;
  value: string[];
  onChange: (value: string[]) => void;
  /** Shown instead of the options while they load, or if that fails. */
  optionsNote?: string;
}

/** Filter with any number of choices. No choice means no restriction. */
export function MultiSelectFilter({ filter, value, onChange, optionsNote }: MultiSelectFilterProps) {
  const { label, labelId, testId, help, options, closedText = formatSelectedCount } = filter;
  const search = filter.search ?? (options.length > MAX_SHOWN_OPTIONS ? buildMenuSearch(label) : undefined);
  const [searched, setSearched] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  const shown = options.filter(findOption(searched));
  // thousands of options would slow down every click on the page, even while the menu is closed
  const drawn = isOpen ? shown.slice(0, MAX_SHOWN_OPTIONS) : [];
  const shownValues = shown.map((option) => option.value);
  const mistake = getFilterError(filter, value);

  const head = (
    <>
      {search && <MenuSearchField search={search} value={searched} onChange={setSearched} />}
      <SelectAllButtons
        canSelectAll={shownValues.some((choice) => !value.includes(choice))}
        canClear={value.length > 0}
        onSelectAll={() => onChange([...new Set([...value, ...shownValues])])}
        onClear={() => onChange([])}
      />
    </>
  );
  return (
    <TextField
      select
      fullWidth
      size="small"
      label={label}
      data-testid={testId}
      value={value}
      error={mistake !== ''}
      helperText={mistake || help}
      onChange={(event) => onChange(event.target.value as unknown as string[])}
      slotProps={{
        inputLabel: { shrink: true, ...(labelId && { id: labelId }) },
        select: {
          ...(labelId && { labelId }),
          multiple: true,
          displayEmpty: true,
          renderValue: () => closedText(value),
          onOpen() {
            setSearched('');
            setIsOpen(true);
          },
          MenuProps: {
            onKeyDownCapture: keepMenuOpenOnTab,
            // the search field gets the focus, if there is one
            autoFocus: !search,
            slotProps: {
              paper: { component: MenuWithHeader, head } as PaperProps,
              transition: { onExited: () => setIsOpen(false) },
            },
          },
        },
      }}
    >
      {drawn.map((option) => (
        <MenuItem key={option.value} value={option.value} dense>
          <OptionCheckIcon isChosen={value.includes(option.value)} />
          <ListItemText primary={option.label} />
        </MenuItem>
      ))}
      {drawn.length < shown.length && isOpen && (
        <MenuItem disabled>Pesquise para ver mais {shown.length - drawn.length}</MenuItem>
      )}
      {shown.length === 0 && (
        <MenuItem disabled>{optionsNote ?? search?.emptyText ?? 'Nenhuma opção'}</MenuItem>
      )}
    </TextField>
  );
}

const buildMenuSearch = (label: string): MenuSearch => ({
  label: `Pesquisar ${label}`,
  placeholder: 'Pesquisar',
  emptyText: 'Nenhuma opção',
});

const findOption = createTextSearch(({ label, searchText = label }: FilterOption) => [searchText]);

/** By default, Tab closes the menu, and the buttons above the options couldn't be reached by keyboard. */
function keepMenuOpenOnTab(event: KeyboardEvent) {
  if (event.key === 'Tab') event.stopPropagation();
}

/** Puts the search field and buttons above the menu's list, which may only contain options. */
function MenuWithHeader({ head, children, ...menu }: ComponentProps<'div'> & { head: ReactNode }) {
  return (
    <div {...menu}>
      <Box sx={HEAD}>{head}</Box>
      {children}
    </div>
  );
}

const HEAD = {
  position: 'sticky',
  top: 0,
  zIndex: 1,
  px: 1,
  pt: 1,
  bgcolor: 'background.paper',
  borderBottom: 1,
  borderColor: 'divider',
};
