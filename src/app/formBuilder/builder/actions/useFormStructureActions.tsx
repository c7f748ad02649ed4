/*
 * Carries out what the user does on the cards of the form builder, as navigation, dialogs or
 * changes on the server. Actions enter through `handleAction`, which mostly lets the panel settle
 * unsaved edits first; some then open a dialog, whose confirmation leads back to `createPart` or
 * `remove`. Changes run through `execute`, and a created or deleted part moves the panel on once
 * that returns true. Refs hold what must outlast a render: the unfinished section and the ids
 * being moved.
 */
import { type ReactNode, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { deleteRecord } from '../../../../client/deleteRecord';
import { identifyCurrentSession } from '../../../../client/session/requestSession';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FormSection } from '../../../../form/records/formRecords';
import { assertSameSession } from '../../../core/saving/refetchBeforeSave';
import {
  assertNotDeleted,
  type BuilderItem,
  findSectionOfQuestion,
  type SectionOrQuestion,
} from '../builderItems';
import type { PropertiesPanelState } from '../usePropertiesPanelState';
import { AddQuestionDialog } from './AddQuestionDialog';
import { buildEmptySection } from './newParts';
import { DeleteSectionOrQuestionDialog, DuplicateSectionOrQuestionDialog } from './PartDialogs';
import { type FormPartCreator, prepareSectionCreation } from './partCreators';
import { getSortOrdersAfterMove } from './partOrder';
import type { ExecuteFormChange } from './useFormChangeQueue';

/** What the user can do with the cards of the form builder. */
export type StructureAction =
  | { type: 'choose'; item: BuilderItem }
  | { type: 'move'; part: SectionOrQuestion; step: -1 | 1 }
  | { type: 'addSection' | 'preview' }
  | DialogAction;

/** Actions that first open a dialog. */
type DialogAction =
  { type: 'duplicate' | 'delete'; part: SectionOrQuestion } | { type: 'addQuestion'; section: FormSection };

interface StructureActionsOptions {
  data: FormBuilderData;
  execute: ExecuteFormChange;
  /** Called when the user closes a dialog without waiting for the response. */
  stopWaiting: () => void;
  panel: PropertiesPanelState;
  /** Scrolls to an item that is new or was selected with the keyboard, and focuses its first property. */
  focusProperties: (item: BuilderItem) => void;
}

export function useFormStructureActions(options: StructureActionsOptions) {
  const { data, execute, stopWaiting, panel, focusProperties } = options;
  const navigate = useNavigate();
  const [openDialog, setOpenDialog] = useState<DialogAction | null>(null);
  /** Kept until the section is created, so that a retry makes no duplicate. */
  const sectionCreator = useRef<FormPartCreator>(null);
  // Holds ids instead of one flag, so that another part can be moved meanwhile. As a ref, it
  // blocks a second press at once, without waiting for a render.
  const movingIds = useRef(new Set<string>());
  const formPath = apiPath`/formularios/${data.form.id}`;
  /** Closes this dialog, but not one that the user has opened since. */
  const close = () => setOpenDialog((open) => (open === openDialog ? null : open));
  // From here on, the pending `execute` returns false even if its change succeeds, so `createPart`
  // and `remove` don't turn the panel away from what the user does next.
  const closeWithoutWaiting = () => {
    stopWaiting();
    close();
  };
  const buildPartPath = ({ kind, id }: Pick<SectionOrQuestion, 'kind' | 'id'>) =>
    formPath + (kind === 'section' ? apiPath`/secoes/${id}` : apiPath`/perguntas/${id}`);

  async function createPart(kind: SectionOrQuestion['kind'], creator: FormPartCreator): Promise<boolean> {
    // `execute` returns only whether the change succeeded, so the new id is carried out of the
    // callback in this variable.
    let id = '';
    const isCreated = await execute(async (newest) => {
      id = await creator(newest);
    });
    if (!isCreated) return false;
    close();
    panel.showItem({ kind, id });
    focusProperties({ kind, id });
    return true;
  }

  function addSection() {
    sectionCreator.current ??= prepareSectionCreation(buildEmptySection);
    // Read from the ref now: an earlier press that is still queued may have cleared it by the time
    // this change runs.
    const creator = sectionCreator.current;
    return createPart('section', async (newest) => {
      const id = await creator(newest);
      // Cleared inside the change, so that it also happens if the user has stopped waiting. If the
      // creator throws, this line isn't reached and the next press retries the same section.
      sectionCreator.current = null;
      return id;
    });
  }

  async function movePart(part: SectionOrQuestion, step: -1 | 1) {
    // ignores a second press while the part is still being moved
    if (movingIds.current.has(part.id)) return;
    movingIds.current.add(part.id);
    const allowNextMove = () => movingIds.current.delete(part.id);
    await execute(async (newest) => {
      // Taken when the change runs and compared before each request, so that switching the session
      // between two requests stops the rest.
      const requestSession = identifyCurrentSession();
      const siblings =
        part.kind === 'section'
          ? newest.sections
          : assertNotDeleted(findSectionOfQuestion(newest, part.id)).questions;
      try {
        // With the orders 1, 4 and 9, moving the first item down sends 1 for the second item, then
        // 4 for the first. At the edge of the list nothing is sent.
        for (const { id, ordem } of getSortOrdersAfterMove(siblings, part.id, step)) {
          await assertSameSession(requestSession);
          await ApiClient.put(buildPartPath({ kind: part.kind, id }), { ordem });
        }
      } catch (failure) {
        // after a failure, the user may press again without waiting for the form to be reloaded
        allowNextMove();
        throw failure;
      }
    });
    // Also needed when the change never ran, for example because reading the newest form failed:
    // `execute` then returns false without reaching the catch above.
    allowNextMove();
  }

  async function remove(part: SectionOrQuestion) {
    const parent = findSectionOfQuestion(data, part.id);
    if (!(await execute(() => deleteRecord(buildPartPath(part))))) return;
    close();
    // After a question, the panel turns to the section that held it; without such a section, to
    // nothing.
    panel.showItem(parent ? { kind: 'section', id: parent.id } : null, false);
  }

  function isInPropertiesPanel(part: SectionOrQuestion): boolean {
    const { item } = panel.shown;
    // The second check covers a question shown in the panel while its whole section is to be
    // deleted.
    return item !== null && (item.id === part.id || findSectionOfQuestion(data, item.id)?.id === part.id);
  }

  function selectItem(item: BuilderItem) {
    // Read before the panel gets the callback, as the focus may be elsewhere when it runs.
    const isByKeyboard = document.activeElement?.matches(':focus-visible');
    panel.selectItem(item, () => isByKeyboard && focusProperties(item));
  }

  function handleAction(action: StructureAction) {
    switch (action.type) {
      case 'choose':
        return selectItem(action.item);
      case 'preview':
        return panel.confirmDiscardThen(() => navigate(`${formPath}/preview`));
      case 'addSection':
        return panel.confirmDiscardThen(addSection);
      case 'move':
        return panel.confirmDiscardThen(() => movePart(action.part, action.step));
      case 'delete':
        // doesn't ask whether to discard unsaved edits, as deleting the item discards them anyway
        if (isInPropertiesPanel(action.part)) return setOpenDialog(action);
    }
    // Reached by `duplicate`, `addQuestion` and the deletion of a part that isn't in the panel.
    // That last one leaves the switch without returning, so a case added below `delete` would
    // catch it.
    panel.confirmDiscardThen(() => setOpenDialog(action));
  }

  function renderDialog(action: DialogAction): ReactNode {
    const closing = { onClose: close, onStopWaiting: closeWithoutWaiting };
    if (action.type === 'addQuestion') {
      return (
        <AddQuestionDialog {...{ section: action.section, types: data.types, createPart }} {...closing} />
      );
    }
    if (action.type === 'duplicate')
      return <DuplicateSectionOrQuestionDialog part={action.part} createPart={createPart} {...closing} />;
    return (
      <DeleteSectionOrQuestionDialog part={action.part} onConfirm={() => remove(action.part)} {...closing} />
    );
  }

  return { handleAction, dialog: openDialog && renderDialog(openDialog) };
}
