/*
 * Edits one classification's name, colour and active flag in a dialog, for new and existing
 * records alike. The form's state lives in `useRecordForm`, which supplies the props of the dialog
 * and of the name and active fields. The colour has no such field, so `ColorChoice` is controlled
 * by hand: it gets the current value and reports a press, which goes back into the form as a
 * change.
 */
import { Chip, FormControl, FormHelperText, FormLabel, Stack, TextField } from '@mui/material';
import type { ClassificationRecord } from '../../../client/records/target';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { getReadableChipColors } from '../../core/widgets/chips/classifications';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { SwitchWithHelp } from '../../core/widgets/forms/fields/SwitchWithHelp';
import { type ClassificationValues, classificationFormValues } from './classificationQueries';

/** Colours to choose from, with names for screen readers. */
const CLASSIFICATION_COLORS = [
  { value: '#1976D2', name: 'Azul' },
  { value: '#00897B', name: 'Verde-azulado' },
  { value: '#43A047', name: 'Verde' },
  { value: '#F9A825', name: 'Amarelo' },
  { value: '#EF6C00', name: 'Laranja' },
  { value: '#D81B60', name: 'Rosa' },
  { value: '#8E24AA', name: 'Roxo' },
  { value: '#5E35B1', name: 'Violeta' },
  { value: '#455A64', name: 'Cinza' },
];

interface ClassificationFormDialogProps {
  /** Null for a new classification. */
  initial: ClassificationRecord | null;
  words: PortalWords;
  onClose: () => void;
  /**
   * Receives the values with the name already trimmed.
   */
  onSave: (values: ClassificationValues) => unknown;
}

export function ClassificationFormDialog(props: ClassificationFormDialogProps) {
  const { initial, words, onClose, onSave } = props;
  const word = words.Classification;
  // The check and the save both trim: a name of spaces only counts as missing and gets the error,
  // while " Norte " passes and is handed on as "Norte".
  const form = useRecordForm(classificationFormValues(initial), ({ nome }) =>
    nome.trim() ? {} : { nome: `Informe um nome para ${word}.` },
  );
  return (
    <EditorDialog
      title={`${initial ? 'Editar' : 'Criar'} ${word}`}
      {...form.editor((values) => onSave({ ...values, nome: values.nome.trim() }))}
      onClose={onClose}
    >
      <TextField {...form.field('nome')} fullWidth required label={`Nome — ${word}`} />
      <ColorChoice
        label={`Cor — ${word}`}
        help={`Essa cor aparece nos chips de ${words.classification} em ${words.Targets} e filtros.`}
        value={form.values.cor}
        onChange={(cor) => form.change({ cor })}
      />
      <SwitchWithHelp {...form.flag('ativo')} label="Ativo" />
    </EditorDialog>
  );
}

interface ColorChoiceProps {
  label: string;
  help: string;
  value: string;
  onChange: (color: string) => void;
}

/**
 * Draws the colours as toggle chips in a fieldset, whose legend names the group. The choice is
 * also marked by a thicker border, a label and `aria-pressed`, so it does not depend on seeing the
 * colour.
 */
function ColorChoice({ label, help, value, onChange }: ColorChoiceProps) {
  return (
    <FormControl component="fieldset">
      <FormLabel component="legend" sx={{ mb: 1 }}>
        {label}
      </FormLabel>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
        {CLASSIFICATION_COLORS.map((color) => {
          // The listed colours are in capitals, so a stored "#1976d2" still matches Azul. A colour
          // outside the list marks no chip, and stays in the form until one is pressed.
          const isChosen = color.value === value.toUpperCase();
          const { background, text } = getReadableChipColors(color.value, true);
          return (
            <Chip
              key={color.value}
              label={isChosen ? 'Selecionada' : ' '}
              aria-label={isChosen ? `${color.name} — Selecionada` : color.name}
              aria-pressed={isChosen}
              onClick={() => onChange(color.value)}
              sx={{
                minWidth: 44,
                color: text,
                bgcolor: background,
                border: isChosen ? 3 : 1,
                borderColor: isChosen ? 'text.primary' : 'divider',
                '&:hover, &.Mui-focusVisible': { bgcolor: background },
              }}
            />
          );
        })}
      </Stack>
      <FormHelperText sx={{ mx: 0 }}>{help}</FormHelperText>
    </FormControl>
  );
}
