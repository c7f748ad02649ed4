import { Box, Button } from '@mui/material';
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { FilterDay, FiltersPanel, FilterText, fieldsInRow } from '../shown/FiltersPanel';
import { chosenFilters } from '../useFigures';
import { type BiFilters, NO_FILTERS } from './biFilters';

interface BiFiltersPanelProps {
  /** Number of filters that are applied. */
  count: number;
  onApply(filters: BiFilters): void;
  words: PortalWords;
}

/** Filters take effect only when the user presses "apply". */
export function BiFiltersPanel({ count, onApply, words }: BiFiltersPanelProps) {
  const [edited, setEdited] = useState(NO_FILTERS);
  const isEmpty = count === 0 && Object.keys(chosenFilters(edited)).length === 0;
  const fieldOf = (name: keyof BiFilters) => ({
    value: edited[name],
    onChange: (text: string) => setEdited((current) => ({ ...current, [name]: text.trim() })),
  });

  function clear() {
    setEdited(NO_FILTERS);
    onApply(NO_FILTERS);
  }

  return (
    <Box
      component="form"
      onSubmit={(event) => {
        event.preventDefault();
        onApply(edited);
      }}
    >
      <FiltersPanel
        title="Filtros globais"
        subtitle="Os filtros de período recalculam os indicadores do dashboard. Filtros por UUID são aplicados somente às seções compatíveis."
        count={count}
        buttons={
          <>
            <Button disabled={isEmpty} onClick={clear}>
              Limpar filtros
            </Button>
            <Button type="submit" variant="contained">
              Aplicar filtros
            </Button>
          </>
        }
      >
        <Box sx={fieldsInRow(3)}>
          <FilterDay label={`Data inicial da evidência/${words.Execution}`} {...fieldOf('data_inicio')} />
          <FilterDay label={`Data final da evidência/${words.Execution}`} {...fieldOf('data_fim')} />
          <FilterText label="UUID da equipe" {...fieldOf('equipe_id')} />
          <FilterText label="UUID do alvo" {...fieldOf('alvo_id')} />
          <FilterText label={`UUID ${phrase('da', words.Form)}`} {...fieldOf('formulario_id')} />
          <FilterText label="UUID do usuário" {...fieldOf('usuario_id')} />
        </Box>
      </FiltersPanel>
    </Box>
  );
}
