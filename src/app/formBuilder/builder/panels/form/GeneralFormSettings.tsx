/*
 * Renders the fields that identify and describe a form: code, category, name, description and
 * whether it is active. Values and edits pass through the parent's `editing`, while the categories
 * to choose from come from a query of their own.
 */
import { MenuItem, TextField } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { FORM_CODE_HINT } from '../../../../../form/authoring/formCode';
import type { FormSettings } from '../../../../../form/authoring/records';
import { textOrDash } from '../../../../../text/cells';
import { usePortalWords } from '../../../../core/vocabulary/usePortalWords';
import { SwitchWithHelp } from '../../../../core/widgets/forms/fields/SwitchWithHelp';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import { LongTextField } from '../../../../runner/question/answers/LongTextField';
import { formCategoriesQuery } from '../../../formQueries';
import { createFieldPropBuilders, type RecordEditing } from '../createFieldPropBuilders';

export function GeneralFormSettings(editing: RecordEditing<FormSettings>) {
  const words = usePortalWords();
  const categories = useQuery(formCategoriesQuery);
  // An emptied description is reported as null, but an emptied code or name as ''.
  const { text, optionalText, flag } = createFieldPropBuilders(editing);
  const { values, disabled } = editing;
  // False while the categories are loading, and when the form's category is not among them. The
  // select then shows '' because Material UI warns about a value without a matching option. The
  // edited `categoria_id` itself stays unchanged until the user picks another.
  const isListed = categories.data?.some(({ id }) => id === values.categoria_id);

  // In the category field, `disabled` and `value` must follow the spread of `text` to override its
  // props.
  return (
    <>
      <TextField {...text('codigo', FORM_CODE_HINT)} required label="Código" />
      <QueryFailure query={categories} />
      <TextField
        {...text('categoria_id')}
        select
        required
        label={`Categoria de ${words.form}`}
        disabled={disabled || !categories.data}
        value={isListed ? values.categoria_id : ''}
      >
        {categories.data?.map(({ id, nome }) => (
          <MenuItem key={id} value={id}>
            {textOrDash(nome)}
          </MenuItem>
        ))}
      </TextField>
      <TextField {...text('nome')} required label={`Modelo de ${words.form}`} />
      <LongTextField {...optionalText('descricao')} label="Descrição" rows={2} />
      <SwitchWithHelp {...flag('ativo')} label={values.ativo ? 'Ativo' : 'Inativo'} />
    </>
  );
}
