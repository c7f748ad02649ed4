/*
 * Renders the search field of a list, with an optional heading, the caller's buttons and one
 * warning per entry of `mistakes`. The text belongs to `filters`: typing goes through
 * `changeSearch`, while Enter and Escape go through `searchNow`.
 */
import { Alert, Stack, TextField, type TextFieldProps, Typography } from '@mui/material';
import type { KeyboardEvent, ReactNode } from 'react';
import type { GridFilters } from './filters/useGridFilters';

interface GridToolbarProps {
  /**
   * The texts in `mistakes` also serve as React keys, so they must differ from each other.
   */
  filters: Pick<GridFilters, 'search' | 'changeSearch' | 'searchNow' | 'mistakes'>;
  /** Heading in the toolbar, for wide screens without another one. */
  title?: string;
  /**
   * If given, the label is kept shrunk, as a label resting inside the field would hide the
   * placeholder.
   */
  placeholder?: string;
  /**
   * Spread after the default label, so a `label` here replaces "Busca geral".
   */
  field?: Pick<TextFieldProps, 'label' | 'autoFocus' | 'disabled'>;
  /** Error message if the text can't be searched for. */
  searchError?: string;
  /** Buttons beside the search field. */
  children?: ReactNode;
}

export function GridToolbar(props: GridToolbarProps) {
  const { filters, title, placeholder, field, searchError, children } = props;
  const { search, changeSearch, searchNow, mistakes } = filters;

  function handleKeyDown(event: KeyboardEvent) {
    // Enter leaves at the next line, so its event still reaches the elements around. So does
    // Escape in an empty field, which lets a second Escape close a dialog.
    if (event.key === 'Enter') searchNow(search);
    if (event.key !== 'Escape' || search === '') return;
    // Escape clears the search, but doesn't close a dialog around it
    event.stopPropagation();
    searchNow('');
  }

  return (
    <>
      <Stack
        direction="row"
        useFlexGap
        spacing={1}
        sx={{ flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', mb: 1.5 }}
      >
        {title && (
          <Typography component="h1" variant="h5" sx={{ fontWeight: 800, mr: 1 }}>
            {title}
          </Typography>
        )}
        <TextField
          size="small"
          label="Busca geral"
          {...field}
          autoComplete="off"
          placeholder={placeholder}
          value={search}
          error={Boolean(searchError)}
          helperText={searchError}
          onChange={(event) => changeSearch(event.target.value)}
          onKeyDown={handleKeyDown}
          slotProps={{ inputLabel: placeholder ? { shrink: true } : undefined }}
          sx={{
            flex: { xs: '1 1 100%', sm: '1 1 220px' },
            '& input:placeholder-shown': { textOverflow: 'ellipsis' },
          }}
        />
        {children}
      </Stack>
      {mistakes.map((mistake) => (
        <Alert key={mistake} severity="warning" sx={{ mb: 1.5 }}>
          {mistake}
        </Alert>
      ))}
    </>
  );
}
