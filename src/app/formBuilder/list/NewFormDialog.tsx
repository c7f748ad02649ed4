/*
 * Collects the category, code, name, description and active state of a new form in an editor
 * dialog and hands them to `onSave`. Two queries feed it: the categories to choose from and a code
 * suggested by the server. The record form holds only what the user entered, and the suggestion is
 * merged in on reading through `getCode`, which validation, display and saving share. A failed
 * suggestion doesn't block the dialog, since the user can type a code instead.
 */
import { MenuItem, TextField } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { errorText, fieldErrorsOf, normaliseError } from '../../../client/errors';
import { responseData } from '../../../client/responses';
import { FORM_CODE_HINT, FORM_CODE_PATTERN } from '../../../form/authoring/formCode';
import type { FormSettings } from '../../../form/authoring/records';
import { textOrDash } from '../../../text/cells';
import { record, text } from '../../../text/data/schema';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { SwitchWithHelp } from '../../core/widgets/forms/fields/SwitchWithHelp';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { useIsMounted } from '../../core/widgets/useIsMounted';
import { filterActiveCategories, formCategoriesQuery } from '../formQueries';
import { NoCategoryAlert } from '../NoCategoryAlert';

/**
 * `descricao` is absent, not empty, when the user leaves it blank.
 */
export type NewForm = Pick<FormSettings, 'categoria_id' | 'codigo' | 'nome' | 'ativo'> & {
  descricao?: string;
};

interface NewFormDialogProps {
  words: PortalWords;
  /** Preselected category: the one by which the list is filtered. */
  categoryId: string | undefined;
  onClose: () => void;
  /** `isDialogOpen` tells whether the user still waits in the dialog. */
  onSave: (values: NewForm, isDialogOpen: () => boolean) => unknown;
}

export function NewFormDialog({ words, categoryId = '', onClose, onSave }: NewFormDialogProps) {
  const categories = useQuery(formCategoriesQuery);
  // This also runs before the categories have arrived. The alert below therefore checks
  // `categories.data` as well, or it would claim that there is no category while they are still
  // loading.
  const offered = filterActiveCategories(categories.data);
  const suggestion = useSuggestedFormCode();
  const isShown = useIsMounted();
  /** `codigo` is missing until the user types one. Until then, the suggested code is used. */
  const form = useRecordForm<Omit<NewForm, 'codigo'> & { codigo?: string }>(
    { categoria_id: categoryId, nome: '', descricao: '', ativo: true },
    (values) => ({
      ...(!isActiveCategory(values.categoria_id) && { categoria_id: 'Obrigatório' }),
      ...(!FORM_CODE_PATTERN.test(getCode(values)) && {
        codigo: getCode(values) ? FORM_CODE_HINT : 'Obrigatório',
      }),
      ...(values.nome.trim().length < 2 && {
        nome: values.nome.trim() ? 'Informe um nome com pelo menos 2 caracteres.' : 'Obrigatório',
      }),
    }),
  );
  // Only `undefined` falls back to the suggestion. With a suggested "F7", an untouched field gives
  // "F7", but a cleared field gives "" and is refused as "Obrigatório" instead of bringing "F7"
  // back. The validator above reads this constant, so it must not run before the render has passed
  // this line.
  const getCode = ({ codigo = suggestion.data ?? '' }) => codigo;
  // Guards both validation and the select. A preselected category that is inactive or not loaded
  // yet is shown as an empty choice, as the select has no option for it, and can't be saved.
  const isActiveCategory = (id: string) => offered.some((category) => category.id === id);
  const chosen = form.values.categoria_id;

  // Puts the code on display into the values, typed or suggested. A description of only spaces is
  // dropped, any other is sent as typed. `isShown` is passed as a function so that the caller can
  // ask again after the response.
  function save({ descricao, ...values }: typeof form.values) {
    return onSave({ ...values, codigo: getCode(values), ...(descricao?.trim() && { descricao }) }, isShown);
  }

  // `checking` is on only while the suggestion is being fetched and no code has been typed. After
  // that, the user's own code counts and there is nothing to wait for.
  return (
    <EditorDialog
      title={`Novo modelo de ${words.form}`}
      {...form.editor(save)}
      readRefusal={toNewFormFieldErrors}
      checking={suggestion.isFetching && form.values.codigo === undefined}
      onClose={onClose}
    >
      <QueryFailure query={categories} />
      {categories.data && offered.length === 0 ? (
        <NoCategoryAlert />
      ) : (
        <TextField
          {...form.field('categoria_id')}
          select
          fullWidth
          required
          label={`Categoria de ${words.Forms}`}
          value={isActiveCategory(chosen) ? chosen : ''}
        >
          {offered.map(({ id, nome }) => (
            <MenuItem key={id} value={id}>
              {textOrDash(nome)}
            </MenuItem>
          ))}
        </TextField>
      )}
      <QueryFailure query={suggestion} />
      <TextField
        {...form.field(
          'codigo',
          suggestion.isError ? `Nenhum código sugerido. ${FORM_CODE_HINT}` : FORM_CODE_HINT,
        )}
        fullWidth
        required
        label="Código"
        value={getCode(form.values)}
      />
      <TextField {...form.field('nome')} fullWidth required label={`Modelo de ${words.Form}`} />
      <TextField {...form.field('descricao')} fullWidth multiline minRows={3} label="Descrição" />
      <SwitchWithHelp {...form.flag('ativo')} label="Ativo" />
    </EditorDialog>
  );
}

/**
 * Keeps the suggested code while the dialog is open. After a lost response, the next attempt finds the created form by
 * this code.
 */
function useSuggestedFormCode() {
  // The infinite stale time stops automatic refetching once a code has arrived, so it can't change
  // under the user. With `gcTime: 0` it is dropped on closing, and the next dialog asks for a new
  // one.
  return useQuery({
    queryKey: ['proximo-codigo-formulario'],
    async queryFn({ signal }) {
      const next = ApiClient.get('/formularios/proximo-codigo', { signal });
      return (await responseData(next, record({ codigo: text() }))).codigo;
    },
    gcTime: 0,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
}

/**
 * Shows a code that is already taken at the code field, where the user can correct it. Other
 * failures keep the field errors they carry.
 */
function toNewFormFieldErrors(failure: unknown) {
  const isTaken = normaliseError(failure).code === 'FORM_CODE_EXISTS';
  return isTaken ? { codigo: errorText(failure) } : fieldErrorsOf(failure);
}
