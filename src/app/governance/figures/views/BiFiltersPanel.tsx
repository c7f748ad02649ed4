/*
 * Keeps a draft of the dashboard's filters, separate from the applied ones, which the parent owns
 * and of which only the count comes back in. Typing changes the draft alone; submitting the form
 * passes it to onApply unless an invalid field stops it. Clearing resets the field errors, the
 * draft and the applied filters in one go. The draft starts empty on each mount.
 */
import { Box, Button } from '@mui/material';
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import {
  InvalidFieldsProvider,
  useInvalidFields,
} from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { FilterDateField, FiltersPanel, FilterTextField, fieldGridStyles } from '../shown/FiltersPanel';
import { getActiveFilters } from '../useStatistics';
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
  const invalidFields = useInvalidFields();
  // Clearing stays possible while a filter is applied, typed or invalid. With count 0 and only
  // equipe_id typed, getActiveFilters returns one entry, so the button is enabled.
  const isEmpty = count === 0 && Object.keys(getActiveFilters(edited)).length === 0 && !invalidFields.exist;
  const fieldProps = (name: keyof BiFilters) => ({
    value: edited[name],
    // Trimming turns input of spaces alone into '', which getActiveFilters treats as not set.
    onChange: (text: string) => setEdited((current) => ({ ...current, [name]: text.trim() })),
  });

  function clear() {
    invalidFields.resetAll();
    setEdited(NO_FILTERS);
    onApply(NO_FILTERS);
  }

  return (
    <Box
      component="form"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and reload the page.
        event.preventDefault();
        // A truthy result from focusFirst keeps the draft from being applied.
        if (!invalidFields.focusFirst()) onApply(edited);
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
        <InvalidFieldsProvider invalidFields={invalidFields}>
          <Box sx={fieldGridStyles(3)}>
            <FilterDateField
              label={`Data inicial da evidência/${words.Execution}`}
              {...fieldProps('data_inicio')}
            />
            <FilterDateField
              label={`Data final da evidência/${words.Execution}`}
              {...fieldProps('data_fim')}
            />
            <FilterTextField label="UUID da equipe" {...fieldProps('equipe_id')} />
            <FilterTextField label="UUID do alvo" {...fieldProps('alvo_id')} />
            <FilterTextField label={`UUID ${phrase('da', words.Form)}`} {...fieldProps('formulario_id')} />
            <FilterTextField label="UUID do usuário" {...fieldProps('usuario_id')} />
          </Box>
        </InvalidFieldsProvider>
      </FiltersPanel>
    </Box>
  );
}
