import { useQueryClient } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useMemo, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { optionalResponseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { type FormAutomation, formAutomation } from '../../../../form/authoring/automationRecords';
import { randomUuid } from '../../../../text/data/identifiers';
import { useSentEditsTracking } from '../../../core/saving/edits/useSentEditsTracking';
import { invalidateQueriesAfterChange } from '../../../core/saving/invalidateQueriesAfterChange';
import { refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useInvalidFields } from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import type { ExecuteFormChange } from '../actions/useFormChangeQueue';
import { formAutomationQuery, loadFormAutomation } from './automationQueries';
import type { AutomationActionDraft, AutomationReferences } from './rules/actionDraft';
import { findDuplicatedActions, validateAutomationAction } from './rules/actionValidation';
import {
  type AutomationEdits,
  buildAutomationRequest,
  createAutomationEdits,
  describeActionConflict,
  discardActionEdits,
  getEditsLeftToSave,
  hasUnsavedEdits,
  rebaseAutomationEdits,
} from './rules/automationEdits';

/** Validates and saves the edits of a form's automation. `isInView` tells whether the user still sees the editor. */
export function useAutomationEditor(
  saved: FormAutomation,
  references: AutomationReferences,
  words: PortalWords,
  execute: ExecuteFormChange,
  isInView: () => boolean,
) {
  const [changed, setChanged] = useState<AutomationEdits | null>(null);
  /** Errors are shown only after the first attempt to save. */
  const [showsErrors, setShowsErrors] = useState(false);
  /** Why the last save failed. */
  const [failure, setFailure] = useState('');
  const unread = useInvalidFields();
  const cache = useQueryClient();
  const edits = useMemo(
    () => (changed ? rebaseAutomationEdits(saved, changed) : createAutomationEdits(saved)),
    [saved, changed],
  );
  const { areSent, trackSave } = useSentEditsTracking([edits.ativa, edits.actions, unread.exist]);
  const formId = references.form.id;
  const problems = findProblems(edits);

  function findProblems({ actions }: AutomationEdits) {
    const errors = new Map(
      actions.map((action) => [action.id, validateAutomationAction(action, references, words)]),
    );
    const isValid = ({ id }: AutomationActionDraft) => Object.keys(errors.get(id) ?? {}).length === 0;
    const duplicated = findDuplicatedActions(actions.filter(isValid));
    return {
      errors,
      duplicated,
      first: actions.find((action) => !isValid(action) || duplicated.has(action.id)),
    };
  }

  async function send() {
    const newest = rebaseAutomationEdits(await refetchBeforeSave(cache, formAutomationQuery(formId)), edits);
    if (newest !== edits && (newest.conflictIds.size > 0 || findProblems(newest).first)) {
      throw new Error('Outra pessoa alterou esta automação. Confira as ações e salve de novo.');
    }
    const path = apiPath`/formularios/${formId}/automacao-conclusao`;
    const put = () =>
      optionalResponseData(ApiClient.put(path, buildAutomationRequest(newest, references)), formAutomation);
    /** Marks the sent edits as possibly stored. The user may have edited more since sending them. */
    const addUnconfirmedSave = (present: AutomationEdits | null) => ({
      ...(present ?? edits),
      unconfirmedSaves: [...edits.unconfirmedSaves, edits],
    });
    try {
      const returned = await rejectIfSessionReplaced(put());
      // if the response is empty, loads the saved automation
      const stored = returned ?? (await rejectIfSessionReplaced(loadFormAutomation(formId)));
      cache.setQueryData(formAutomationQuery(formId).queryKey, stored);
      // if the user has made no further edits, nothing is left to save, even if the server has added values
      setChanged((present) =>
        present === edits ? null : getEditsLeftToSave(stored, addUnconfirmedSave(present)),
      );
    } catch (error) {
      if (mayRequestHaveSucceeded(error)) setChanged(addUnconfirmedSave);
      throw error;
    }
    void invalidateQueriesAfterChange(cache, 'formAutomation', [formId]);
    setShowsErrors(false);
    const text = 'Automação salva com sucesso.';
    // names the form, as the user may have opened another form meanwhile
    showSuccessNotice(isInView() ? text : `${references.form.nome}: ${text}`);
  }

  async function sendOrShowFailure() {
    try {
      await send();
    } catch (error) {
      if (!isCancel(error)) setFailure(automationErrorText(error));
      // a user who has left the editor gets a notice instead of the message in it
      if (!isInView()) throw error;
    }
  }

  return {
    edits,
    failure,
    dirty: hasUnsavedEdits(edits) || unread.exist,
    areSent,
    unread,
    getActionErrors: (id: string): FieldErrors => (showsErrors && problems.errors.get(id)) || {},
    isDuplicated: (id: string) => showsErrors && problems.duplicated.has(id),
    setActive: (ativa: boolean) => setChanged({ ...edits, ativa, isSwitchedOff: !ativa }),
    /** Returns the id of the new action. */
    addAction() {
      const id = randomUuid();
      setChanged({ ...edits, actions: [...edits.actions, { id, ativa: true }] });
      return id;
    },
    updateAction(changedAction: AutomationActionDraft) {
      const actions = edits.actions.map((action) =>
        action.id === changedAction.id ? changedAction : action,
      );
      const next = { ...edits, actions };
      // a new automation is switched on once all its actions are complete
      const isReady = !saved.id && !edits.isSwitchedOff && !findProblems(next).first;
      setChanged({ ...next, ativa: edits.ativa || isReady });
    },
    moveAction(index: number, by: 1 | -1) {
      const actions = [...edits.actions];
      actions.splice(index + by, 0, ...actions.splice(index, 1));
      setChanged({ ...edits, actions });
    },
    remove(id: string) {
      const actions = edits.actions.filter((action) => action.id !== id);
      setChanged({ ...edits, actions, ativa: edits.ativa && actions.length > 0 });
    },
    /** Returns the conflict with a colleague's change of the action, and a function to accept that change. */
    getConflict(action: AutomationActionDraft) {
      const conflict = describeActionConflict(edits, action);
      return conflict && { ...conflict, acceptSaved: () => setChanged(discardActionEdits(edits, action.id)) };
    },
    /** Saves the edits, or returns the first action that has errors. */
    save() {
      if (unread.focusFirst()) return undefined;
      setShowsErrors(true);
      const { first, errors } = problems;
      if (!first) {
        setFailure('');
        // keeps the sent edits, to recognise after the response whether the user has edited more
        setChanged(edits);
        void trackSave(() => execute(sendOrShowFailure));
      }
      return first && { id: first.id, errors: errors.get(first.id) };
    },
  };
}

function automationErrorText(failure: unknown): string {
  const text = errorText(failure);
  return text.includes('Expected number, received string') ? 'Informe uma quantidade válida de dias.' : text;
}
