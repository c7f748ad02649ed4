/*
 * Draws the bar with the search field, the choice of layout and the button that opens or closes
 * all sections. It has no state of its own: values come from `view`, and input goes back through
 * its functions, which rerender the tab.
 */
import ClearIcon from '@mui/icons-material/Clear';
import { Button, InputAdornment, Stack, TextField, ToggleButton, ToggleButtonGroup } from '@mui/material';
import type { KeyboardEvent } from 'react';
import { LOW_WINDOW } from '../../../core/theme';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { AnswersViewMode } from './answersViewMode';
import { BAR_BACKGROUND } from './TabsBar';
import type { AnswersView } from './useAnswersTabState';

/** Sticks at `top` while the answers scroll, if the window is wide and high enough. */
export function AnswersToolbar({ view, top }: { view: AnswersView; top: string }) {
  // `search` is the text as typed, while `sections` follows a trimmed and deferred copy of it.
  // `isAllExpanded` looks only at the sections found, but `toggleAll` sets all of them.
  const { search, setSearch, mode, chooseMode, sections, isAllExpanded, toggleAll } = view;

  function clearOnEscape(event: KeyboardEvent) {
    // With text in the field, the first Escape clears it and the second one reaches the dialog.
    // Spaces count as text here, although the search itself ignores them.
    if (event.key !== 'Escape' || search === '') return;
    // keeps Escape from also closing the dialog around the result
    event.stopPropagation();
    setSearch('');
  }

  // `zIndex` 2 lets the bar pass below the tabs bar, which has 3. The button for all sections is
  // left out if none was found: `isAllExpanded` is true for an empty list, so it would offer to
  // close sections that nobody sees.
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      data-testid="execution-answers-toolbar"
      sx={{
        flexWrap: 'wrap',
        alignItems: 'center',
        py: 1,
        bgcolor: BAR_BACKGROUND,
        position: { md: 'sticky' },
        top,
        zIndex: 2,
        [LOW_WINDOW]: { position: 'static' },
      }}
    >
      <TextField
        size="small"
        autoComplete="off"
        placeholder="Buscar em perguntas, respostas ou observações..."
        value={search}
        onChange={(event) => setSearch(event.target.value)}
        onKeyDown={clearOnEscape}
        slotProps={{
          htmlInput: { 'aria-label': 'Buscar nas perguntas e respostas' },
          input: {
            endAdornment: search && (
              <InputAdornment position="end">
                <ActionButton label="Limpar busca" size="small" edge="end" onClick={() => setSearch('')}>
                  <ClearIcon fontSize="small" />
                </ActionButton>
              </InputAdornment>
            ),
          },
        }}
        sx={{
          flex: { xs: '1 1 100%', sm: '1 1 280px' },
          '& input:placeholder-shown': { textOverflow: 'ellipsis' },
        }}
      />
      <ToggleButtonGroup
        exclusive
        size="small"
        data-testid="execution-view-mode-toggle"
        aria-label="Modo de visualização das respostas"
        value={mode}
        // null: the user pressed the selected button again
        onChange={(_event, chosen: AnswersViewMode | null) => chosen && chooseMode(chosen)}
      >
        <ToggleButton value="compact">Compacto</ToggleButton>
        <ToggleButton value="detailed">Detalhado</ToggleButton>
      </ToggleButtonGroup>
      {sections.length > 0 && (
        <Button onClick={toggleAll}>{isAllExpanded ? 'Recolher todas' : 'Expandir todas'}</Button>
      )}
    </Stack>
  );
}
