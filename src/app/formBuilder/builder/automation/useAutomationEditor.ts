import { useQueryClient } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useMemo, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { optionalResponseData } from '../../../../client/responses';
import { responseForSameSession } from '../../../../client/session/requestSession';
import { type FormAutomation, formAutomation } from '../../../../form/authoring/automationRecords';
import { randomUuid } from '../../../../text/data/identifiers';
import { useEditsInFlight } from '../../../core/saving/edits/useEditsInFlight';
import { invalidateAfterChange } from '../../../core/saving/invalidateAfterChange';
import { refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useInvalidFields } from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import type { Execute } from '../actions/useExecute';
import { automationQuery, readAutomation } from './automationQueries';
import { actionErrors, duplicatedActions } from './rules/actionChecks';
import type { ActionDraft, References } from './rules/actionDraft';
import {
  type AutomationEdits,
  automationBody,
  contestText,
  editsSince,
  hasEdits,
  laidOver,
  withoutEdits,
  withSavedAction,
} from './rules/automationEdits';

/** Validates and saves the edits of a form's automation. `isInView` tells whether the user still sees the editor. */
export function useAutomationEditor(
  saved: FormAutomation,
  references: References,
  words: PortalWords,
  execute: Execute,
  isInView: () => boolean,
) {
  const [changed, setChanged] = useState<AutomationEdits | null>(null);
  /** Errors are shown only after the first attempt to save. */
  const [isChecked, setIsChecked] = useState(false);
  /** Why the last save failed. */
  const [failure, setFailure] = useState('');
  const unread = useInvalidFields();
  const cache = useQueryClient();
  const edits = useMemo(() => (changed ? laidOver(saved, changed) : withoutEdits(saved)), [saved, changed]);
  const { areSent, trackSave } = useEditsInFlight([edits.ativa, edits.actions, unread.exist]);
  const formId = references.form.id;
  const problems = problemsOf(edits);

  function problemsOf({ actions }: AutomationEdits) {
    const errors = new Map(actions.map((action) => [action.id, actionErrors(action, references, words)]));
    const isSound = ({ id }: ActionDraft) => Object.keys(errors.get(id) ?? {}).length === 0;
    const duplicated = duplicatedActions(actions.filter(isSound));
    return {
      errors,
      duplicated,
      first: actions.find((action) => !isSound(action) || duplicated.has(action.id)),
    };
  }

  async function send() {
    const newest = laidOver(await refetchBeforeSave(cache, automationQuery(formId)), edits);
    if (newest !== edits && (newest.contested.size > 0 || problemsOf(newest).first)) {
      throw new Error('Outra pessoa alterou esta automação. Confira as ações e salve de novo.');
    }
    const path = apiPath`/formularios/${formId}/automacao-conclusao`;
    const put = () =>
      optionalResponseData(ApiClient.put(path, automationBody(newest, references)), formAutomation);
    /** Marks the sent edits as possibly stored. The user may have edited more since sending them. */
    const withSent = (present: AutomationEdits | null) => ({
      ...(present ?? edits),
      lost: [...edits.lost, edits],
    });
    try {
      const told = await responseForSameSession(put());
      // if the response is empty, reads what was saved, without an error for a user who leaves now
      const stored = told ?? (await responseForSameSession(readAutomation(formId)));
      cache.setQueryData(automationQuery(formId).queryKey, stored);
      // nothing is left to save if the user has edited nothing since, even if the server has added values
      setChanged((present) => (present === edits ? null : editsSince(stored, withSent(present))));
    } catch (error) {
      if (mayHaveBeenProcessed(error)) setChanged(withSent);
      throw error;
    }
    void invalidateAfterChange(cache, 'formAutomation', [formId]);
    setIsChecked(false);
    const text = 'Automação salva com sucesso.';
    // names the form, as the user may be in another one by now
    showSuccessNotice(isInView() ? text : `${references.form.nome}: ${text}`);
  }

  async function sendOrExplain() {
    try {
      await send();
    } catch (error) {
      if (!isCancel(error)) setFailure(failureText(error));
      // a user who has gone to another tab or page gets a notice instead
      if (!isInView()) throw error;
    }
  }

  return {
    edits,
    failure,
    dirty: hasEdits(edits) || unread.exist,
    areSent,
    unread,
    errorsOf: (id: string): FieldErrors => (isChecked && problems.errors.get(id)) || {},
    isDuplicated: (id: string) => isChecked && problems.duplicated.has(id),
    switchOnOrOff: (ativa: boolean) => setChanged({ ...edits, ativa, isLeftOff: !ativa }),
    /** Returns the id of the new action. */
    add() {
      const id = randomUuid();
      setChanged({ ...edits, actions: [...edits.actions, { id, ativa: true }] });
      return id;
    },
    change(changedAction: ActionDraft) {
      const actions = edits.actions.map((action) =>
        action.id === changedAction.id ? changedAction : action,
      );
      const next = { ...edits, actions };
      // a new automation is switched on once all its actions are complete
      const isReady = !saved.id && !edits.isLeftOff && !problemsOf(next).first;
      setChanged({ ...next, ativa: edits.ativa || isReady });
    },
    move(index: number, by: 1 | -1) {
      const actions = [...edits.actions];
      actions.splice(index + by, 0, ...actions.splice(index, 1));
      setChanged({ ...edits, actions });
    },
    remove(id: string) {
      const actions = edits.actions.filter((action) => action.id !== id);
      setChanged({ ...edits, actions, ativa: edits.ativa && actions.length > 0 });
    },
    /** Returns the conflict with a colleague's change of the action, and a function to accept that change. */
    contestOf(action: ActionDraft) {
      const contest = contestText(edits, action);
      return contest && { ...contest, giveWay: () => setChanged(withSavedAction(edits, action.id)) };
    },
    /** Returns the first action that must be corrected before saving, with its errors. */
    save() {
      if (unread.focusFirst()) return undefined;
      setIsChecked(true);
      const { first, errors } = problems;
      if (!first) {
        setFailure('');
        // stores the edits as they are sent, merged with what colleagues have saved
        setChanged(edits);
        void trackSave(() => execute(sendOrExplain));
      }
      return first && { id: first.id, errors: errors.get(first.id) };
    },
  };
}

function failureText(failure: unknown): string {
  const text = errorText(failure);
  return text.includes('Expected number, received string') ? 'Informe uma quantidade válida de dias.' : text;
}
