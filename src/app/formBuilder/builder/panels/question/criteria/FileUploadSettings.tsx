/*
 * Edits the limits for attached files: how many, how large and of which categories. Nothing is
 * stored here; each control turns its input into a partial change and passes it to `change`, and
 * the new values come back as props. Numbers go through the clamp functions on the way, so the
 * record receives what they return and not the raw input.
 */
import { Checkbox, FormControl, FormControlLabel, FormGroup, FormLabel } from '@mui/material';
import type { QuestionRequestBody } from '../../../../../../form/authoring/structure';
import {
  DEFAULT_FILE_CATEGORIES,
  FILE_CATEGORY_OPTIONS,
  MAX_FILE_SIZE_MB,
  MAX_FILES,
} from '../../../../../../form/fileChecks';
import { NumberField } from '../../../../../core/widgets/forms/fields/NumberField';
import { CollapsibleSettings } from '../../CollapsibleSettings';
import type { RecordEditing } from '../../createFieldPropBuilders';
import { clampFileCount, clampFileMegabytes, toggleFileCategory } from './questionLimits';

/**
 * Takes the members of `editing` as props. Both number fields and the group of checkboxes follow
 * the same `disabled`.
 */
export function FileUploadSettings({ values, disabled, change }: RecordEditing<QuestionRequestBody>) {
  // The default categories stand in only while `tipos_permitidos` is undefined; an empty list
  // stays empty and is summed up as "0 tipos". The checkboxes toggle from this same list, so the
  // first click on a question without a list stores the defaults with that one category added or
  // removed.
  const { maximo_arquivos, tamanho_maximo_mb, tipos_permitidos = DEFAULT_FILE_CATEGORIES } = values;
  // With 5 files, 10 MB and 3 categories the summary reads "5 arq. • Até 10 MB • 3 tipos". The
  // checkboxes get no `disabled` of their own, as they take it from the surrounding `FormControl`.
  return (
    <CollapsibleSettings
      startsOpen
      title="Configurações de Arquivo Anexo"
      summary={`${maximo_arquivos} arq. • Até ${tamanho_maximo_mb} MB • ${tipos_permitidos.length} tipos`}
    >
      <NumberField
        label="Máximo de arquivos"
        caption={`Quantidade máxima de arquivos permitidos (1 a ${MAX_FILES}).`}
        isWhole
        disabled={disabled}
        value={maximo_arquivos}
        onChange={(count) => change({ maximo_arquivos: clampFileCount(count) })}
      />
      <NumberField
        label="Tamanho máximo (MB)"
        caption={`Limite de tamanho por arquivo (máx. ${MAX_FILE_SIZE_MB} MB).`}
        isWhole
        disabled={disabled}
        value={tamanho_maximo_mb}
        onChange={(megabytes) => change({ tamanho_maximo_mb: clampFileMegabytes(megabytes) })}
      />
      <FormControl component="fieldset" disabled={disabled}>
        <FormLabel component="legend">Formatos de arquivo permitidos</FormLabel>
        <FormGroup>
          {FILE_CATEGORY_OPTIONS.map(({ key, label, description }) => (
            <FormControlLabel
              key={key}
              control={<Checkbox />}
              checked={tipos_permitidos.includes(key)}
              onChange={() => change({ tipos_permitidos: toggleFileCategory(tipos_permitidos, key) })}
              label={
                <>
                  <strong>{label}</strong> ({description})
                </>
              }
            />
          ))}
        </FormGroup>
      </FormControl>
    </CollapsibleSettings>
  );
}
