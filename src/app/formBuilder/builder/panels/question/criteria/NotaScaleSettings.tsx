/*
 * Edits how a rating is given, either by stars or as a number with optional decimals.
 * `notaInputRules` first turns the stored values into rules, and these decide the title, the
 * summary and which inputs are shown. Changes to the scale go through the functions of
 * `questionLimits`, whose results are passed to `change`, so that settings which depend on each
 * other are updated together. The two descriptions at the end of the scale are plain texts and use
 * the prop builder directly.
 */
import { MenuItem, TextField } from '@mui/material';
import type { QuestionRequestBody } from '../../../../../../form/authoring/structure';
import { type NotaEntryMode, notaInputRules } from '../../../../../../form/scores/ratings';
import { countText, formatNumberPtBr } from '../../../../../../text/numbers';
import { NumberField } from '../../../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../../../core/widgets/forms/fields/SwitchWithHelp';
import { CollapsibleSettings } from '../../CollapsibleSettings';
import { createFieldPropBuilders, type RecordEditing } from '../../createFieldPropBuilders';
import {
  buildDecimalPlaceSettings,
  buildStarRatingSettings,
  clampMaximumRating,
  switchRatingMode,
  toggleRatingDecimals,
} from './questionLimits';

/**
 * The choices for decimal places, offered only while decimals are allowed. Each number is both the
 * value that is stored and the count in its label.
 */
const DECIMAL_PLACES = [1, 2, 3, 4];

/** Settings for a rating by stars or by a number. */
export function NotaScaleSettings(editing: RecordEditing<QuestionRequestBody>) {
  const { values, disabled, change } = editing;
  // `number` still supplies the value and state of the maximum field, but both uses put their own
  // `onChange` after the spread. That order matters: otherwise the builder's handler would win and
  // the maximum would skip the function that adjusts it.
  const { optionalText, number } = createFieldPropBuilders(editing);
  // Derived on each render, so the inputs follow a change at once. The mode and decimal settings
  // shown come from here and not from the raw values.
  const rules = notaInputRules(values);
  // Also decides the label of the lowest description, since stars start at 1 and the numeric scale
  // at 0.
  const hasStars = rules.mode === 'ESTRELAS';
  // Used only in the numeric summary. A maximum of 10 with two places gives "0 a 10 · 2 dec.";
  // without decimals it gives "0 a 10 · inteiro".
  const places = rules.allowDecimal ? `${rules.decimalPlaces} dec.` : 'inteiro';

  // Changing the mode passes the current values along, as does the decimals switch, so the new
  // settings can be worked out from the old ones. The select for decimal places turns its value
  // into a number before it is stored.
  return (
    <CollapsibleSettings
      startsOpen
      title={hasStars ? 'Classificação (Estrelas)' : 'Nota Numérica'}
      summary={hasStars ? `${rules.max} estrelas` : `0 a ${formatNumberPtBr(rules.max)} · ${places}`}
    >
      <TextField
        select
        fullWidth
        label="Tipo de avaliação"
        disabled={disabled}
        value={rules.mode}
        onChange={({ target }) => change(switchRatingMode(target.value as NotaEntryMode, values))}
        // wraps the selected text, which is longer than the field
        sx={{ '& .MuiSelect-select': { whiteSpace: 'normal' } }}
      >
        <MenuItem value="ESTRELAS">Classificação (somente estrelas)</MenuItem>
        <MenuItem value="NUMERICO">Nota Numérica (somente campo numérico)</MenuItem>
      </TextField>
      {hasStars ? (
        <NumberField
          {...number('nota_maxima', null)}
          isWhole
          label="Quantidade de estrelas"
          caption="Inteiro de 2 a 10 estrelas (seleção de 1 até o máximo)."
          onChange={(stars) => change(buildStarRatingSettings(stars))}
        />
      ) : (
        <>
          <NumberField
            {...number('nota_maxima', null)}
            label="Nota máxima"
            caption="Escala de 0 até o máximo (limite de 1.000)."
            onChange={(highest) => change(clampMaximumRating(highest))}
          />
          <SwitchWithHelp
            label="Permitir decimais"
            disabled={disabled}
            value={rules.allowDecimal}
            onChange={(isAllowed) => change(toggleRatingDecimals(isAllowed, values))}
          />
          {rules.allowDecimal && (
            <TextField
              select
              fullWidth
              label="Casas decimais"
              helperText="Valores com mais casas decimais serão rejeitados sem arredondamento."
              disabled={disabled}
              value={rules.decimalPlaces}
              onChange={({ target }) => change(buildDecimalPlaceSettings(Number(target.value)))}
            >
              {DECIMAL_PLACES.map((count) => (
                <MenuItem key={count} value={count}>
                  {countText(count, 'casa decimal', 'casas decimais')}
                </MenuItem>
              ))}
            </TextField>
          )}
        </>
      )}
      <TextField
        {...optionalText('classificacao_descricao_minima')}
        label={hasStars ? 'Descrição da nota mínima (1)' : 'Descrição do valor mínimo (0)'}
        placeholder="Ex: Muito ruim"
      />
      <TextField
        {...optionalText('classificacao_descricao_maxima')}
        label="Descrição do valor máximo"
        placeholder="Ex: Excelente"
      />
    </CollapsibleSettings>
  );
}
