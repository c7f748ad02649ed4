import { Stack, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { FormBuilderData } from '../../../form/authoring/structure';
import { UnconfirmedSaves } from '../../core/saving/lostResponses/UnconfirmedSaves';
import { useAuth } from '../../core/session/authContext';
import { useExecute } from './actions/useExecute';
import { useStructureActions } from './actions/useStructureActions';
import { BuilderHeader } from './BuilderHeader';
import type { BuilderItem } from './builderItems';
import { PropertiesPanel } from './PropertiesPanel';
import { cardId } from './structure/cards';
import { FormStructurePanel } from './structure/FormStructurePanel';
import { usePropertiesPanel } from './usePropertiesPanel';
import { useStableCallback } from './useStableCallback';
import { FormVisibilityDialog } from './visibility/FormVisibilityDialog';
import type { VisibilityChoice } from './visibility/visibilityChoice';

export function FormBuilder({ data }: { data: FormBuilderData }) {
  const { id: formId } = data.form;
  const navigate = useNavigate();
  const mayEdit = useAuth().hasPermission('FORMULARIOS_EDITAR');
  const { isBusy, execute, stopWaiting } = useExecute(formId);
  const panel = usePropertiesPanel(formId, isBusy);
  const isBeside = useSteadyRoom(panel.isDirty);
  const [entered, setEntered] = useState<{ item: BuilderItem }>();
  const [isVisibilityOpen, setIsVisibilityOpen] = useState(false);
  const [visibilitySaves] = useState(() => new UnconfirmedSaves<VisibilityChoice>());
  const { act, dialog } = useStructureActions({
    data,
    execute,
    stopWaiting,
    panel,
    onEnter: (item) => setEntered({ item }),
  });
  const properties = useRef<HTMLElement>(null);

  useEffect(() => {
    if (!entered) return;
    document.getElementById(cardId(entered.item))?.scrollIntoView({ block: 'nearest' });
    // on narrow windows the panel is a drawer, whose fields exist only from the next frame
    const frame = requestAnimationFrame(() =>
      properties.current?.querySelector<HTMLInputElement>('input[type=text]')?.select(),
    );
    return () => cancelAnimationFrame(frame);
  }, [entered]);

  return (
    <>
      <BuilderHeader
        form={data.form}
        isBusy={isBusy}
        onClose={useStableCallback(() => panel.leaveEdits(() => navigate('/formularios')))}
      />
      <Stack direction="row" spacing={2} sx={{ alignItems: 'flex-start' }}>
        <Stack sx={{ flex: 1, minWidth: 0 }}>
          <FormStructurePanel
            data={data}
            selected={panel.shown.item}
            isReadOnly={!mayEdit}
            isBusy={isBusy}
            onAction={useStableCallback(act)}
          />
        </Stack>
        <PropertiesPanel
          {...{ data, execute, isBusy, isBeside }}
          {...panel.shown}
          ref={properties}
          disabled={isBusy || !mayEdit}
          isDirty={panel.isDirty}
          onDirtyChange={panel.onDirtyChange}
          onClose={() => panel.leaveEdits(() => panel.turnTo(null))}
          onStopWaiting={stopWaiting}
          onSectionSaved={panel.fold}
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
 * Whether the panel fits beside the form. Waits while there are unsaved edits: the switch to a drawer would lose them.
 */
function useSteadyRoom(isDirty: boolean): boolean {
  const hasRoom = useMediaQuery<Theme>((theme) => theme.breakpoints.up('lg'));
  const [isBeside, setIsBeside] = useState(hasRoom);
  if (isBeside !== hasRoom && !isDirty) setIsBeside(hasRoom);
  return isBeside;
}
