/*
 * Shows and edits the properties of the item selected in the form builder, in a panel beside the
 * form or in a drawer over it. Both frames hold the same content. The selected item goes through
 * SelectedItemProperties, which decides whether the newest or the last seen form data is shown,
 * and on to ItemPropertiesPanel, which chooses the panel for a form, section or question.
 * Selecting another item remounts this part, so state kept in it belongs to one item.
 */
import CloseIcon from '@mui/icons-material/Close';
import TouchAppIcon from '@mui/icons-material/TouchApp';
import { Box, Drawer, Paper, Stack, Typography } from '@mui/material';
import { type Ref, useId, useState } from 'react';
import type { FormBuilderData } from '../../../form/authoring/structure';
import { APP_BAR_HEIGHT } from '../../core/layout/frameSizes';
import { ignorePressesOnOpening } from '../../core/presses/unseenContent';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { ActionButton } from '../../core/widgets/ActionButton';
import { useRestoreFocusAfterDialog } from '../../core/widgets/focus/restoreFocus';
import { useIsServerStalled } from '../../core/widgets/loading/useIsServerStalled';
import { WaitNotice } from '../../core/widgets/loading/WaitNotice';
import { DialogNotice } from '../../core/widgets/notices/DialogNotice';
import { SERVER_STALLED_TEXT } from '../../core/widgets/notices/notice';
import { type BuilderItem, findQuestion, findSection } from './builderItems';
import { DeletedItemWarning } from './panels/DeletedItemWarning';
import { FormPropertiesPanel } from './panels/form/FormPropertiesPanel';
import type { PanelTools } from './panels/panelTools';
import { QuestionPropertiesPanel } from './panels/question/QuestionPropertiesPanel';
import { SectionPropertiesPanel } from './panels/section/SectionPropertiesPanel';

interface PropertiesPanelProps extends PanelTools {
  ref: Ref<HTMLElement>;
  /**
   * With null, the side panel shows a hint and the drawer stays closed.
   */
  item: BuilderItem | null;
  /**
   * Part of the key of the properties: a new number remounts them and drops the state of their
   * fields, even if the same item stays selected.
   */
  contentKey: number;
  isDirty: boolean;
  /**
   * While true, neither the close button nor a press outside the drawer closes the panel.
   */
  isBusy: boolean;
  /** Whether the panel is beside the form, and not a drawer over it. */
  isBeside: boolean;
  /**
   * Matters to the drawer alone, as the side panel is shown regardless.
   */
  isOpen: boolean;
  onClose: () => void;
  /** Called when the user stops waiting for the response to a change. */
  onStopWaiting: () => void;
  onSectionSaved: () => void;
  onManageVisibility: () => void;
}

export function PropertiesPanel(props: PropertiesPanelProps) {
  const { ref, item, isBusy, isBeside, isOpen, onClose, onStopWaiting } = props;
  const { Form } = usePortalWords();
  const titleId = useId();
  // False whenever the panel is beside the form, so the hooks below, which run in both layouts,
  // get false there.
  const isDrawerOpen = !isBeside && isOpen && item !== null;
  useRestoreFocusAfterDialog(isDrawerOpen);
  // The side panel has no wait notice, so a stalled server counts here only while the drawer is
  // open.
  const isStalled = useIsServerStalled(isDrawerOpen && isBusy);
  const titles = {
    form: `Propriedades gerais — ${Form}`,
    section: 'Propriedades da seção',
    question: 'Propriedades da pergunta',
  };

  const content = (
    <>
      <Stack direction="row" sx={{ alignItems: 'center', mb: 1 }}>
        <Typography id={titleId} component="h2" variant="subtitle1" sx={{ flex: 1, fontWeight: 700 }}>
          {item ? titles[item.kind] : 'Propriedades'}
        </Typography>
        {item && (
          <ActionButton
            label={isBeside ? 'Fechar painel de propriedades' : 'Fechar'}
            tooltip={isBeside ? 'Fechar painel' : undefined}
            disabled={isBusy}
            onClick={onClose}
          >
            <CloseIcon />
          </ActionButton>
        )}
      </Stack>
      {item ? (
        <SelectedItemProperties key={`${item.id} ${props.contentKey}`} {...props} item={item} />
      ) : (
        <NoSelectionHint />
      )}
    </>
  );
  if (isBeside) {
    return (
      <Paper ref={ref} component="aside" variant="outlined" aria-labelledby={titleId} sx={SIDE_PANEL_STYLE}>
        {content}
      </Paper>
    );
  }
  // The caller's `ref` goes to the drawer's paper, not its root, so that it points to the visible
  // panel in both layouts.
  return (
    <Drawer
      ref={ignorePressesOnOpening}
      anchor="right"
      open={isDrawerOpen}
      onClose={() => !isBusy && onClose()}
      slotProps={{ paper: { ref, role: 'dialog', 'aria-labelledby': titleId, sx: DRAWER_STYLE } }}
    >
      {content}
      <Box
        sx={{ position: 'sticky', bottom: 0, zIndex: 3, pt: isStalled ? 1 : 0, bgcolor: 'background.paper' }}
      >
        <WaitNotice isWaiting={isStalled} text={SERVER_STALLED_TEXT} onStop={onStopWaiting} />
      </Box>
      <DialogNotice isActive={isDrawerOpen} />
    </Drawer>
  );
}

const SIDE_PANEL_STYLE = {
  position: 'sticky',
  top: 80,
  flex: 'none',
  width: { lg: 380, xl: 430 },
  // leaves room for the page title above the panel
  maxHeight: 'calc(100vh - 164px)',
  overflowY: 'auto',
  p: 2,
  // keeps a focused field visible above the sticky save button
  scrollPaddingBottom: '80px',
};

/**
 * A width of 1 means 100%. With `top` and `bottom` set, the automatic height makes the drawer fill
 * the space below the app bar.
 */
const DRAWER_STYLE = { width: { xs: 1, sm: 460 }, top: APP_BAR_HEIGHT, bottom: 0, height: 'auto', p: 2 };

interface SelectedItemPropertiesProps extends PropertiesPanelProps {
  item: BuilderItem;
}

/** If a colleague deletes an item in which the user has unsaved edits, the item's properties stay visible. */
function SelectedItemProperties(props: SelectedItemPropertiesProps) {
  const { data, item, isDirty } = props;
  // The newest data that still contained the item. It stops following `data` once the item is
  // gone.
  const [lastSeen, setLastSeen] = useState(data);
  const exists = isItemInForm(data, item);
  // Setting state while rendering makes React render again at once. Without the comparison with
  // `lastSeen`, this would never end.
  if (exists && lastSeen !== data) setLastSeen(data);
  // Without unsaved edits, a deleted item isn't kept: the newest data goes on, in which
  // ItemPropertiesPanel finds nothing and shows its hint.
  const isOrphaned = !exists && isDirty;
  return (
    <>
      {isOrphaned && <DeletedItemWarning />}
      <ItemPropertiesPanel {...props} data={isOrphaned ? lastSeen : data} />
    </>
  );
}

function ItemPropertiesPanel(props: SelectedItemPropertiesProps) {
  const { item, data, disabled, execute, onDirtyChange } = props;
  // Only these four go to every panel. What a single kind needs, such as `onSectionSaved`, is
  // passed to it separately.
  const tools: PanelTools = { data, disabled, execute, onDirtyChange };
  if (item.kind === 'form') {
    return (
      <FormPropertiesPanel
        {...tools}
        automationDisabled={props.isBusy}
        onManageVisibility={props.onManageVisibility}
      />
    );
  }
  // Sections and questions are told apart by where the id is found, not by `item.kind`.
  const section = findSection(data, item.id);
  if (section) return <SectionPropertiesPanel {...tools} section={section} onSaved={props.onSectionSaved} />;
  const question = findQuestion(data, item.id);
  if (question) return <QuestionPropertiesPanel {...tools} question={question} />;
  return (
    <Typography color="textSecondary">
      Selecione o formulário, uma seção ou pergunta na pré-visualização.
    </Typography>
  );
}

/**
 * The form itself counts as present without a search. Other items are looked up by id among the
 * sections, then among the questions.
 */
const isItemInForm = (data: FormBuilderData, { kind, id }: BuilderItem) =>
  kind === 'form' || Boolean(findSection(data, id) ?? findQuestion(data, id));

function NoSelectionHint() {
  return (
    <Box sx={{ textAlign: 'center', py: 4 }}>
      <TouchAppIcon aria-hidden color="disabled" sx={{ fontSize: 48 }} />
      <Typography sx={{ fontWeight: 600 }}>Nenhum item selecionado</Typography>
      <Typography variant="body2" color="textSecondary">
        Clique no formulário, em uma seção ou pergunta à esquerda para visualizar e editar suas propriedades.
      </Typography>
    </Box>
  );
}
