import { type ReactNode, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { deleteRecord } from '../../../../client/deleteRecord';
import { currentRequestSession } from '../../../../client/session/requestSession';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FormSection } from '../../../../form/records/formRecords';
import { assertSameSession } from '../../../core/saving/refetchBeforeSave';
import { type BuilderItem, type BuilderPart, sectionOfQuestion, stillThere } from '../builderItems';
import type { PropertiesPanelState } from '../usePropertiesPanel';
import { AddQuestionDialog } from './AddQuestionDialog';
import { ordersAfterMove } from './moving';
import { emptySection } from './newParts';
import { DeletePartDialog, DuplicatePartDialog } from './PartDialogs';
import { type Making, sectionMaking } from './partMaking';
import type { Execute } from './useExecute';

/** What the user can do with the cards of the form and their buttons. */
export type StructureAction =
  | { type: 'choose'; item: BuilderItem }
  | { type: 'move'; part: BuilderPart; step: -1 | 1 }
  | { type: 'addSection' | 'preview' }
  | DialogAction;

/** Actions that first open a dialog. */
type DialogAction =
  { type: 'duplicate' | 'delete'; part: BuilderPart } | { type: 'addQuestion'; section: FormSection };

interface StructureActionsOptions {
  data: FormBuilderData;
  execute: Execute;
  /** Called when the user closes a dialog without waiting for the response. */
  stopWaiting: () => void;
  panel: PropertiesPanelState;
  /** Scrolls to the item and focuses its first property, as it is new or was selected with the keyboard. */
  onEnter: (item: BuilderItem) => void;
}

export function useStructureActions(options: StructureActionsOptions) {
  const { data, execute, stopWaiting, panel, onEnter } = options;
  const navigate = useNavigate();
  const [asked, setAsked] = useState<DialogAction | null>(null);
  /** Kept until the section is created, so that a retry makes no duplicate. */
  const newSection = useRef<Making>(null);
  const moving = useRef(new Set<string>());
  const formPath = apiPath`/formularios/${data.form.id}`;
  /** Closes this dialog, but not one that the user has opened since. */
  const close = () => setAsked((open) => (open === asked ? null : open));
  const leaveWaiting = () => {
    stopWaiting();
    close();
  };
  const pathOf = ({ kind, id }: Pick<BuilderPart, 'kind' | 'id'>) =>
    formPath + (kind === 'section' ? apiPath`/secoes/${id}` : apiPath`/perguntas/${id}`);

  async function make(kind: BuilderPart['kind'], making: Making): Promise<boolean> {
    let id = '';
    const isMade = await execute(async (newest) => {
      id = await making(newest);
    });
    if (!isMade) return false;
    close();
    panel.turnTo({ kind, id });
    onEnter({ kind, id });
    return true;
  }

  function addSection() {
    newSection.current ??= sectionMaking(emptySection);
    const making = newSection.current;
    return make('section', async (newest) => {
      const id = await making(newest);
      newSection.current = null;
      return id;
    });
  }

  async function move(part: BuilderPart, step: -1 | 1) {
    // ignores a second press while the part is still being moved
    if (moving.current.has(part.id)) return;
    moving.current.add(part.id);
    const mayMoveAgain = () => moving.current.delete(part.id);
    await execute(async (newest) => {
      const requestSession = currentRequestSession();
      const siblings =
        part.kind === 'section' ? newest.sections : stillThere(sectionOfQuestion(newest, part.id)).questions;
      try {
        for (const { id, ordem } of ordersAfterMove(siblings, part.id, step)) {
          await assertSameSession(requestSession);
          await ApiClient.put(pathOf({ kind: part.kind, id }), { ordem });
        }
      } catch (failure) {
        // the user sees the failure now, and may press again before the form has been reloaded
        mayMoveAgain();
        throw failure;
      }
    });
    mayMoveAgain();
  }

  async function remove(part: BuilderPart) {
    const home = sectionOfQuestion(data, part.id);
    if (!(await execute(() => deleteRecord(pathOf(part))))) return;
    close();
    panel.turnTo(home ? { kind: 'section', id: home.id } : null, false);
  }

  function isShownIn(part: BuilderPart): boolean {
    const { item } = panel.shown;
    return item !== null && (item.id === part.id || sectionOfQuestion(data, item.id)?.id === part.id);
  }

  function choose(item: BuilderItem) {
    const isByKeyboard = document.activeElement?.matches(':focus-visible');
    panel.choose(item, () => isByKeyboard && onEnter(item));
  }

  function act(action: StructureAction) {
    switch (action.type) {
      case 'choose':
        return choose(action.item);
      case 'preview':
        return panel.leaveEdits(() => navigate(`${formPath}/preview`));
      case 'addSection':
        return panel.leaveEdits(addSection);
      case 'move':
        return panel.leaveEdits(() => move(action.part, action.step));
      case 'delete':
        // asks no second question about unsaved edits, as deleting the item discards them anyway
        if (isShownIn(action.part)) return setAsked(action);
    }
    panel.leaveEdits(() => setAsked(action));
  }

  function dialogFor(action: DialogAction): ReactNode {
    const ways = { onClose: close, onStopWaiting: leaveWaiting };
    if (action.type === 'addQuestion') {
      return <AddQuestionDialog {...{ section: action.section, types: data.types, make }} {...ways} />;
    }
    if (action.type === 'duplicate') return <DuplicatePartDialog part={action.part} make={make} {...ways} />;
    return <DeletePartDialog part={action.part} onConfirm={() => remove(action.part)} {...ways} />;
  }

  return { act, dialog: asked && dialogFor(asked) };
}
