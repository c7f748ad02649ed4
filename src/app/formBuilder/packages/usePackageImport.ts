/*
 * Runs the import of a package in three steps: check a file, review its mappings, confirm.
 * `checkPackage` sends the file for a preview and opens the review with suggested mappings; `send`
 * uploads the same file again, now with the mappings as edited. A reducer holds step, mappings,
 * code error and result, and both requests go through `run`, which supplies `busy`. If the code is
 * already in use, the user is taken back from the confirmation to the review.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useReducer, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { normaliseError } from '../../../client/errors';
import { classification } from '../../../client/records/target';
import { optionalResponseData, responseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { type ReferenceOptions, referenceOptions } from '../../../form/authoring/automationOptions';
import {
  codeInUseError,
  type ImportedForm,
  importedForm,
  type PackageMappings,
  type PackagePreview,
  packagePreview,
} from '../../../form/authoring/formPackage';
import { list, parse as readAs, record } from '../../../text/data/schema';
import { buildImportFormData } from '../../core/grid/import/importFile';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import { preventDuplicateCreation } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useIsMounted } from '../../core/widgets/useIsMounted';
import {
  filterActiveCategories,
  findFormByCodeAndName,
  formCategoriesQuery,
  loadForms,
} from '../formQueries';
import { rethrowPackageError, validatePackageFile } from './packageFile';
import { buildSuggestedMappings } from './packageMappings';

/** Package whose signature the server has verified, with the records that it can be mapped to. */
export interface CheckedPackage {
  /**
   * Kept because the confirmation uploads the file a second time.
   */
  file: File;
  preview: PackagePreview;
  options: ReferenceOptions;
}

interface ImportState {
  /** 0: file, 1: review, 2: confirmation. */
  step: 0 | 1 | 2;
  read?: CheckedPackage;
  mappings: PackageMappings;
  codeError: string;
  /**
   * Set after a successful import, which leaves `step` as it is.
   */
  imported?: ImportedForm;
}

type ImportEvent =
  | { type: 'packageRead'; read: CheckedPackage; mappings: PackageMappings }
  | { type: 'mapped'; change: Partial<PackageMappings> }
  | { type: 'codeTaken'; suggestion: string }
  | { type: 'stepTaken'; by: 1 | -1 }
  | { type: 'imported'; form: ImportedForm };

const START: ImportState = {
  step: 0,
  mappings: { codigo: '', categoria_id: '', classificacoes: {}, automacoes: [] },
  codeError: '',
};

function packageImportReducer(state: ImportState, event: ImportEvent): ImportState {
  switch (event.type) {
    case 'packageRead':
      // Builds on START and not on the current state, so that no code error or result of an
      // earlier package remains.
      return { ...START, step: 1, read: event.read, mappings: event.mappings };
    case 'mapped':
      // Merges only the top level, so a caller must pass the whole list or record that it changes.
      // A new code clears the error, while a change of, say, the category keeps it, as the refused
      // code is still there.
      return {
        ...state,
        mappings: { ...state.mappings, ...event.change },
        codeError: event.change.codigo === undefined ? state.codeError : '',
      };
    // Goes back to the review, where the code can be edited. Without a suggestion, the refused
    // code stays in the field.
    case 'codeTaken': {
      const { suggestion } = event;
      return {
        ...state,
        step: 1,
        mappings: { ...state.mappings, codigo: suggestion || state.mappings.codigo },
        codeError: suggestion
          ? `O código anterior já está em uso neste Portal. Sugerimos "${suggestion}". Você pode ajustar antes de confirmar.`
          : 'O código informado já está em uso neste Portal. Escolha outro código.',
      };
    }
    case 'stepTaken':
      // The cast checks nothing: callers must not step below 0 or above 2.
      return { ...state, step: (state.step + event.by) as ImportState['step'], codeError: '' };
    case 'imported':
      return { ...state, imported: event.form };
  }
}

interface PackageUpload {
  file: File;
  mappings: PackageMappings;
  nome: string;
}

async function importFormPackage({ file, mappings, nome }: PackageUpload): Promise<ImportedForm> {
  const sent = await buildImportFormData(file, { mapeamentos: JSON.stringify(mappings) });
  const request = ApiClient.post('/formularios/importar', sent);
  const returned = await optionalResponseData(request, record({ formulario: importedForm }));
  // Without a form in the response, the import still counts as done. Name and code are then taken
  // from the upload and the id is empty, so users of the result must expect an empty id.
  return returned?.formulario ?? { id: '', nome, codigo: mappings.codigo };
}

/** Without classifications or users the import still works: actions that need them are left out or inactive. */
async function loadMappingOptions(): Promise<ReferenceOptions> {
  // Loads all three at the same time. Only a failure of `loadForms` fails the whole, as the other
  // two fall back to empty lists.
  const [forms, classificacoes, usuarios] = await Promise.all([
    loadForms(),
    responseData(ApiClient.get('/alvos/classificacoes'), list(classification)).catch(() => []),
    responseData(ApiClient.get('/formularios/automacoes/opcoes'), referenceOptions).then(
      (options) => options.usuarios,
      () => [],
    ),
  ]);
  // Inactive forms are removed here, so `buildSuggestedMappings` can't preselect one and the
  // review doesn't offer them.
  return { formularios: forms.filter(({ ativo }) => ativo), classificacoes, usuarios };
}

/**
 * Imports a form from a signed package. `onImportedAfterClose` is called if the user has closed the dialog before the
 * end.
 */
export function usePackageImport(onImportedAfterClose: (form: ImportedForm) => void) {
  const [state, dispatch] = useReducer(packageImportReducer, START);
  const { busy, run } = useBusyAction();
  const isShown = useIsMounted();
  const queryClient = useQueryClient();
  const categories = useQuery(formCategoriesQuery);
  const offered = filterActiveCategories(categories.data);
  // The initialiser of `useState` creates the wrapper once, so that repeated attempts go through
  // the same one; a plain call would make a new one at each render. The lookup by code and name
  // lets it find a form that has already been created.
  const [importOnce] = useState(() =>
    preventDuplicateCreation(importFormPackage, ({ mappings: { codigo }, nome }) =>
      findFormByCodeAndName({ codigo, nome }),
    ),
  );
  const { read, mappings } = state;

  async function checkPackage(file: File) {
    // Refuses a wrong name or size before anything is uploaded. The text is already meant for the
    // user, so it needs no translation by `rethrowPackageError`.
    const refusal = validatePackageFile(file);
    if (refusal) throw new Error(refusal);
    const sent = await buildImportFormData(file, {});
    const [preview, options, known] = await rejectIfSessionReplaced(
      Promise.all([
        responseData(ApiClient.post('/formularios/importar/preview', sent), packagePreview),
        loadMappingOptions(),
        // ignores the failure, as the category field shows it
        queryClient.ensureQueryData(formCategoriesQuery).catch(() => undefined),
      ]),
    ).catch(rethrowPackageError);
    // Uses the categories just awaited and not `offered`, which belongs to the render in which
    // this function was created and may date from before they were loaded. If they couldn't be
    // loaded, no category is preselected.
    dispatch({
      type: 'packageRead',
      read: { file, preview, options },
      mappings: buildSuggestedMappings(preview, options, filterActiveCategories(known)),
    });
  }

  async function send({ file, preview }: CheckedPackage) {
    const { nome } = preview.formulario;
    // Only the copy that is sent has the trimmed code; the field keeps the text as typed.
    const chosen = { ...mappings, codigo: mappings.codigo.trim() };
    try {
      const form = await rejectIfSessionReplaced(importOnce({ file, mappings: chosen, nome }));
      dispatch({ type: 'imported', form });
      // Once the dialog is closed, nobody sees the new state, so the caller is told instead.
      if (!isShown()) onImportedAfterClose(form);
    } catch (failure) {
      const { code, details } = normaliseError(failure);
      // `rethrowPackageError` always throws, so the lines below run only for a code that is
      // already in use.
      if (code !== 'FORM_CODE_EXISTS') rethrowPackageError(failure);
      dispatch({ type: 'codeTaken', suggestion: readAs(codeInUseError, details)?.codigoNovoSugerido ?? '' });
      // Makes the action fail for `run` as well, while the event above puts the explanation at the
      // code field.
      throw new Error(
        'Não foi possível importar: o código já existe. Ajuste o código abaixo e tente novamente.',
      );
    } finally {
      // reloads even after a failure, as perhaps only the response was lost
      invalidateQueriesAfterChange(queryClient, 'form');
    }
  }

  return {
    ...state,
    categories,
    offered,
    busy,
    chooseFile: (file: File) => run(() => checkPackage(file)),
    updateMappings: (change: Partial<PackageMappings>) => dispatch({ type: 'mapped', change }),
    goToNextStep: () => dispatch({ type: 'stepTaken', by: 1 }),
    goToPreviousStep: () => dispatch({ type: 'stepTaken', by: -1 }),
    // Does nothing until a package has been read.
    confirm: () => read && run(() => send(read)),
  };
}

/**
 * Derived from the hook, so the components of the steps follow each change of its result without a
 * second declaration.
 */
export type PackageImport = ReturnType<typeof usePackageImport>;
