/*
 * Shows a form's automation for editing: an on/off switch, a list of action cards and a save
 * button. The edits themselves live in useAutomationEditor, and this component adds what concerns
 * the screen: which cards are open, where the focus goes and when a failure message is scrolled
 * to. A card reports a change through callbacks, the hook updates the edits, and the cards are
 * rendered again from them. Saving from a card or from the bottom button takes the same path,
 * which opens the first action reported as incomplete and focuses a field in it.
 */
import AddIcon from '@mui/icons-material/Add';
import SaveIcon from '@mui/icons-material/Save';
import { Alert, Box, Button, Stack, Typography } from '@mui/material';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { AutomationOptions } from '../../../../form/authoring/automationOptions';
import type { FormAutomation } from '../../../../form/authoring/automationRecords';
import { ignoreSecondClick } from '../../../core/presses/secondClicks';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import {
  type FieldErrors,
  focusFormField,
  listFocusableFormFields,
} from '../../../core/widgets/forms/focusFormField';
import { InvalidFieldsProvider } from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { type PanelTools, useDirtyRegistration } from '../panels/panelTools';
import { AutomationActionCard } from './card/AutomationActionCard';
import { listComparableQuestions } from './rules/conditions';
import { useAutomationEditor } from './useAutomationEditor';

interface AutomationEditorProps extends PanelTools {
  saved: FormAutomation;
  options: AutomationOptions;
}

export function AutomationEditor({ saved, options, ...tools }: AutomationEditorProps) {
  const { data, disabled, execute, onDirtyChange } = tools;
  const { form, sections } = data;
  const words = usePortalWords();
  // Keeps the same object until the form, the options or the sections change, so the questions
  // aren't listed again on each keystroke in a card.
  const references = useMemo(
    () => ({ form, options, questions: listComparableQuestions(sections) }),
    [form, options, sections],
  );
  const list = useRef<HTMLUListElement>(null);
  // Passed as a function so that the hook gets the visibility at the time it asks. Comparing with
  // true turns the undefined of an unmounted list into false.
  const isInView = () => list.current?.checkVisibility() === true;
  const editor = useAutomationEditor(saved, references, words, execute, isInView);
  const { edits, dirty, areSent, failure } = editor;
  const { actions } = edits;
  // Holds action ids rather than positions, so a card stays open when it is moved. All cards start
  // closed.
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  const addButton = useRef<HTMLButtonElement>(null);
  const failureAlert = useRef<HTMLDivElement>(null);
  // The key contains the form's id, which keeps the unsaved state of one form apart from that of
  // another.
  useDirtyRegistration(`automation:${form.id}`, dirty, areSent, onDirtyChange);

  // scrolls to the message, as the pressed save button may be far above it
  useEffect(() => {
    // Waits until the panel is enabled again. As disabled is a dependency, a failure with the same
    // text is scrolled to again after the panel was disabled in between.
    if (failure && !disabled) failureAlert.current?.scrollIntoView({ block: 'nearest' });
  }, [failure, disabled]);

  function toggleAction(id: string) {
    // Changes a copy, as React skips the update if it gets the same Set. Set.delete returns false
    // for an absent id, so a closed card is added and an open one is removed.
    const next = new Set(open);
    if (!next.delete(id)) next.add(id);
    setOpen(next);
  }

  /** Opens an action and focuses its first field with an error, or else its first field. */
  function openAndFocusAction(id: string, errors: FieldErrors = {}) {
    // Adding the id to a set leaves a card that is already open as it is, unlike toggleAction,
    // which would close it.
    setOpen(new Set([...open, id]));
    // the fields are rendered by the next frame
    requestAnimationFrame(() => {
      // Looks for the card only now, as a newly added action has no element before the render. The
      // data-action attribute is set by AutomationActionCard.
      const card = list.current?.querySelector<HTMLElement>(`[data-action="${id}"]`);
      if (!card) return;
      const fields = listFocusableFormFields(card);
      // Goes through the fields in the order listed by the card, not in the order of the errors.
      // With fields tipo, runs and valor and an error on valor alone, valor is focused; without
      // errors it is tipo.
      focusFormField(card, fields.find((name) => errors[name]) ?? fields[0] ?? null);
    });
  }

  /**
   * Moves an action. The pressed button keeps the focus. If the move disables it, the action's first button gets the
   * focus.
   */
  function moveAction(index: number, by: 1 | -1) {
    // Must be read before the move, as the browser may drop the focus when the list item changes
    // its place.
    const pressed = document.activeElement;
    editor.moveAction(index, by);
    requestAnimationFrame(() => {
      // Moving the second action up makes it the first, which disables its up button. The search
      // then starts from the enclosing list item and finds the button that opens the card.
      const next = pressed?.matches(':enabled') ? pressed : pressed?.closest('li')?.querySelector('button');
      if (next instanceof HTMLElement) next.focus();
    });
  }

  function remove(id: string) {
    editor.remove(id);
    // The pressed button disappears with its card, so the focus goes to a button that remains.
    // Without preventScroll the page would jump up to it from a card far down the list.
    addButton.current?.focus({ preventScroll: true });
  }

  function save() {
    // A result means that an action is incomplete, and its id and errors tell which card to open
    // and which field to focus.
    const incomplete = editor.save();
    if (incomplete) openAndFocusAction(incomplete.id, incomplete.errors);
  }

  return (
    <Stack useFlexGap spacing={2} inert={disabled} sx={{ opacity: disabled ? 0.6 : 1 }}>
      <SwitchWithHelp
        label="Automação ativa"
        caption="Desative para impedir a execução de todas as ações abaixo sem alterar a configuração individual."
        value={edits.ativa}
        onChange={editor.setActive}
      />
      <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
        <Typography component="h4" variant="subtitle2">
          AÇÕES AUTOMÁTICAS ({actions.length})
        </Typography>
        <Button
          ref={addButton}
          startIcon={<AddIcon />}
          onClickCapture={ignoreSecondClick}
          onClick={() => openAndFocusAction(editor.addAction())}
        >
          AÇÃO
        </Button>
      </Stack>
      {actions.length === 0 && (
        <Typography variant="body2" color="textSecondary">
          Nenhuma ação automática configurada. Clique em "AÇÃO" para adicionar.
        </Typography>
      )}
      <Box
        component="ul"
        ref={list}
        sx={{
          display: 'grid',
          gridTemplateColumns: 'minmax(0, 1fr)',
          gap: 1.5,
          p: 0,
          m: 0,
          listStyle: 'none',
        }}
      >
        <InvalidFieldsProvider invalidFields={editor.unread}>
          {actions.map((action, index) => (
            <AutomationActionCard
              key={action.id}
              action={action}
              references={references}
              words={words}
              errors={editor.getActionErrors(action.id)}
              isAutomationActive={edits.ativa}
              isOpen={open.has(action.id)}
              isDuplicated={editor.isDuplicated(action.id)}
              contest={editor.getConflict(action)}
              maySave={dirty}
              onChange={editor.updateAction}
              onToggle={() => toggleAction(action.id)}
              onMoveUp={index > 0 ? () => moveAction(index, -1) : undefined}
              onMoveDown={index < actions.length - 1 ? () => moveAction(index, 1) : undefined}
              onRemove={() => remove(action.id)}
              onSave={save}
            />
          ))}
        </InvalidFieldsProvider>
      </Box>
      {failure && (
        <Alert ref={failureAlert} severity="error">
          {failure}
        </Alert>
      )}
      <Button variant="contained" startIcon={<SaveIcon />} disabled={!dirty} onClick={save}>
        Salvar alterações
      </Button>
    </Stack>
  );
}
