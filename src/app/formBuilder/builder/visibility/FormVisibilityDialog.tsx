/*
 * Loads, edits and saves the visibility of one form in a dialog. The user's edits are held as a
 * pair of choices, the one they began with and the one they made, and each render merges their
 * difference onto the latest loaded data. A background reload therefore updates the fields without
 * losing edits. Saving repeats that merge on freshly fetched data, sends the result, stores the
 * response in the query cache and then invalidates the related queries.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { optionalResponseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { type FormRecord, formVisibility } from '../../../../form/authoring/records';
import { invalidateQueriesAfterChange } from '../../../core/saving/invalidateQueriesAfterChange';
import type { UnconfirmedSaves } from '../../../core/saving/lostResponses/UnconfirmedSaves';
import { refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { createSuccessMessageFormatter } from '../../../core/widgets/notices/actionName';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { teamsQuery } from '../../../people/shared/teamsQuery';
import { FormVisibilityFields } from './FormVisibilityFields';
import {
  isSameFormVisibility,
  mergeVisibilityChoices,
  toVisibilityChoice,
  type VisibilityChoice,
  validateFormVisibility,
} from './visibilityChoice';
import { formVisibilityQuery, formVisibilityUsersQuery } from './visibilityQueries';

interface FormVisibilityDialogProps {
  form: FormRecord;
  /**
   * Owned by the caller, so what it holds about earlier saves can outlast this dialog.
   */
  saves: UnconfirmedSaves<VisibilityChoice>;
  onClose: () => void;
}

/** Sets which users can get new executions of a form. */
export function FormVisibilityDialog({ form, saves, onClose }: FormVisibilityDialogProps) {
  const { id: formId } = form;
  const words = usePortalWords();
  const cache = useQueryClient();
  const isShown = useIsMounted();
  // Shared by the hook, the refetch before saving and the cache write, so that all three use the
  // same key.
  const query = formVisibilityQuery(formId);
  const visibility = useQuery(query);
  const teams = useQuery(teamsQuery);
  // Not part of `isReady`: the type and the teams can be edited while the users are still loading,
  // and the users' section shows its own loading state.
  const people = useQuery(formVisibilityUsersQuery(formId));
  /** The selected visibility, and the saved one from which the user started. */
  const [edits, setEdits] = useState<{ start: VisibilityChoice; choice: VisibilityChoice }>();
  // Holds back the error text until a save is tried. The next change clears it again.
  const [isChecked, setIsChecked] = useState(false);
  const isReady = Boolean(visibility.data && teams.data);

  const saved = toVisibilityChoice(visibility.data);
  const { start, choice: edited } = edits ?? { start: saved, choice: saved };

  // Reapplies the user's edits to any newer saved state. If they added team B to A while a
  // colleague added C, `start` is A, `edited` is A and B, `newest` is A and C, and the merged list
  // is A, C and B.
  function mergeIntoNewest(newest: VisibilityChoice): VisibilityChoice {
    const choice = saves.mergeOnto(newest, start, edited, mergeVisibilityChoices);
    // removes deleted teams, as the user can't deselect them
    const isExistingTeam = (id: string) => teams.data?.some((team) => team.id === id);
    return { ...choice, equipe_ids: choice.equipe_ids.filter(isExistingTeam) };
  }

  // Merged anew in each render, so a refetched `saved` shows at once. After a successful save the
  // merge changes nothing more: added ids are already in the list and removed ones are gone.
  const choice = mergeIntoNewest(saved);
  const missing = validateFormVisibility(choice);

  // Moves `start` forward to the current `saved`, because `choice` already contains what was
  // merged from it. Keeping the old `start` would make a colleague's addition look like one by
  // this user, and it would come back if the colleague removed it later.
  function change(changed: Partial<VisibilityChoice>) {
    setEdits({ start: saved, choice: { ...choice, ...changed } });
    setIsChecked(false);
  }

  // Returns the name of the field with the error, which is also the `data-form-field` of its
  // section, or null if the choice is complete.
  function validate() {
    setIsChecked(true);
    return missing?.field ?? null;
  }

  async function save() {
    const named = createSuccessMessageFormatter();
    // The data on screen may be old, so the edits are merged onto what the server holds now.
    const newest = toVisibilityChoice(await refetchBeforeSave(cache, query));
    const path = apiPath`/formularios/${formId}/visibilidade`;
    // A function, so that `sendSaveRequest` starts the request itself. It sends the merge onto
    // `newest`, which can differ from the `choice` on screen.
    const put = () =>
      rejectIfSessionReplaced(
        optionalResponseData(ApiClient.put(path, mergeIntoNewest(newest)), formVisibility),
      );
    try {
      // If the response brought no data, React Query ignores the undefined value and keeps the
      // cached visibility.
      cache.setQueryData(query.queryKey, await saves.sendSaveRequest(choice, put));
    } finally {
      // reloads even after a failure, as perhaps only the response was lost
      await invalidateQueriesAfterChange(cache, 'formVisibility', [formId]);
    }
    // Reached only after a successful save, as an error passes through `finally` and leaves the
    // dialog open with its edits.
    showSuccessNotice(named('Visibilidade operacional atualizada com sucesso.'));
    // The user may have closed the dialog during the requests, and then `onClose` must not run a
    // second time.
    if (isShown()) onClose();
  }

  return (
    <EditorDialog
      title={`Visibilidade operacional de ${words.form}`}
      dirty={isReady && !isSameFormVisibility(saved, choice)}
      readOnly={!isReady}
      saveText="Salvar visibilidade"
      closeText="Fechar"
      validate={validate}
      onSave={save}
      onClose={onClose}
    >
      <span hidden data-subject>
        {form.nome}
      </span>
      <QueryContent query={visibility} loadingText="Carregando visibilidade...">
        {() => (
          <QueryContent query={teams} loadingText="Carregando estruturas...">
            {(offered) => (
              <FormVisibilityFields
                words={words}
                choice={choice}
                teams={offered}
                people={people}
                error={(isChecked && missing?.text) || ''}
                onChange={change}
              />
            )}
          </QueryContent>
        )}
      </QueryContent>
    </EditorDialog>
  );
}
