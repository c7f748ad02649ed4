/*
 * Puts together the form editor: the header, the structure of the form, the properties of the
 * selected item and the dialogs. Changes from the structure and from the properties panel share
 * one `execute`, whose `isBusy` disables the panel and is passed to the header and the structure.
 * Whatever would discard edits in the panel goes through `panel.confirmDiscardThen` first, such as
 * closing the editor or the panel.
 */
import { Stack, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { FormBuilderData } from '../../../form/authoring/structure';
import { UnconfirmedSaves } from '../../core/saving/lostResponses/UnconfirmedSaves';
import { useAuth } from '../../core/session/authContext';
import { useFormChangeQueue } from './actions/useFormChangeQueue';
import { useFormStructureActions } from './actions/useFormStructureActions';
import { BuilderHeader } from './BuilderHeader';
import type { BuilderItem } from './builderItems';
import { PropertiesPanel } from './PropertiesPanel';
import { cardElementId } from './structure/cards';
import { FormStructurePanel } from './structure/FormStructurePanel';
import { usePropertiesPanelState } from './usePropertiesPanelState';
import { useStableCallback } from './useStableCallback';
import { FormVisibilityDialog } from './visibility/FormVisibilityDialog';
import type { VisibilityChoice } from './visibility/visibilityChoice';

export function FormBuilder({ data }: { data: FormBuilderData }) {
  const { id: formId } = data.form;
  const navigate = useNavigate();
  const mayEdit = useAuth().hasPermission('FORMULARIOS_EDITAR');
  const { isBusy, execute, stopWaiting } = useFormChangeQueue(formId);
  const panel = usePropertiesPanelState(formId, isBusy);
  const isBeside = useIsPanelBesideForm(panel.isDirty);
  // The item is wrapped in an object so that each request is a new value: asking for the same item
  // twice still runs the effect below.
  const [itemToEdit, setItemToEdit] = useState<{ item: BuilderItem }>();
  const [isVisibilityOpen, setIsVisibilityOpen] = useState(false);
  // Kept here instead of in the dialog, which is unmounted whenever it closes. The initialiser
  // function creates the instance only once.
  const [visibilitySaves] = useState(() => new UnconfirmedSaves<VisibilityChoice>());
  const { handleAction, dialog } = useFormStructureActions({
    data,
    execute,
    stopWaiting,
    panel,
    focusProperties: (item) => setItemToEdit({ item }),
  });
  const panelElement = useRef<HTMLElement>(null);

  useEffect(() => {
    if (!itemToEdit) return;
    // 'nearest' scrolls no further than needed, and not at all if the card is already in view.
    // Without a card for the item, nothing happens.
    document.getElementById(cardElementId(itemToEdit.item))?.scrollIntoView({ block: 'nearest' });
    // Selects the whole text, so that typing replaces the current name or label. Does nothing if
    // the panel has no text field.
    const selectFirstField = () =>
      panelElement.current?.querySelector<HTMLInputElement>('input[type=text]')?.select();
    // at once, as the focus is back on the button that added the item: a typed space would press it again
    if (panelElement.current) return selectFirstField();
    // on narrow windows the panel is a drawer, whose fields exist only from the next frame
    const frame = requestAnimationFrame(selectFirstField);
    // Drops the pending selection if another item is requested or the editor closes before the
    // frame.
    return () => cancelAnimationFrame(frame);
  }, [itemToEdit]);

  // The `useStableCallback` calls inside this JSX are hooks: they must run on every render, so
  // their elements can't be made conditional as they stand. The first one keeps `onClose` stable
  // for the memoised header.
  return (
    <>
      <BuilderHeader
        form={data.form}
        isBusy={isBusy}
        onClose={useStableCallback(() => panel.confirmDiscardThen(() => navigate('/formularios')))}
      />
      <Stack direction="row" spacing={2} sx={{ alignItems: 'flex-start' }}>
        <Stack sx={{ flex: 1, minWidth: 0 }}>
          <FormStructurePanel
            data={data}
            selected={panel.shown.item}
            isReadOnly={!mayEdit}
            isBusy={isBusy}
            onAction={useStableCallback(handleAction)}
          />
        </Stack>
        <PropertiesPanel
          {...{ data, execute, isBusy, isBeside }}
          {...panel.shown}
          ref={panelElement}
          disabled={isBusy || !mayEdit}
          isDirty={panel.isDirty}
          onDirtyChange={panel.onDirtyChange}
          onClose={() => panel.confirmDiscardThen(() => panel.showItem(null))}
          onStopWaiting={stopWaiting}
          onSectionSaved={panel.closeDrawer}
          onManageVisibility={() => setIsVisibilityOpen(true)}
        />
      </Stack>
      {dialog}
      {panel.question}
      {isVisibilityOpen && (
        <FormVisibilityDialog
          form={data.form}
          saves={visibilitySaves}
          onClose={() => setIsVisibilityOpen(false)}
        />
      )}
    </>
  );
}

/**
 * Whether the panel fits beside the form. Doesn't change while there are unsaved edits, as switching to a drawer would
 * lose them.
 */
function useIsPanelBesideForm(isDirty: boolean): boolean {
  const hasRoom = useMediaQuery<Theme>((theme) => theme.breakpoints.up('lg'));
  const [isBeside, setIsBeside] = useState(hasRoom);
  // Setting state during rendering makes React render again at once, before the children; the
  // values are then equal, so it doesn't loop. If the window narrows during unsaved edits,
  // `hasRoom` is false but `isBeside` stays true until the first render in which `isDirty` is
  // false.
  if (isBeside !== hasRoom && !isDirty) setIsBeside(hasRoom);
  return isBeside;
}
