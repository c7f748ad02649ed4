/*
 * Offers the given people in one search field and reports the selected id to the parent. The
 * dialog holds no state: the parent controls `open`, and the field's value stays empty because a
 * selection is passed on at once. A selection calls `onPick` and then `onClose`, whereas Cancelar
 * calls `onClose` alone, so nothing is added.
 */
import { Button, DialogActions, DialogContent } from '@mui/material';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';

interface AddResponsibleDialogProps {
  open: boolean;
  /**
   * Must already be free of users who are linked or can't be selected, as nothing is filtered
   * here.
   */
  people: FieldOption[];
  words: PortalWords;
  /**
   * Gets the `value` of the selected option, which is the user's id.
   */
  onPick: (id: string) => void;
  onClose: () => void;
}

/** Adds a responsible user. Selecting one closes the dialog. */
export function AddResponsibleDialog({ open, people, words, onPick, onClose }: AddResponsibleDialogProps) {
  return (
    <BaseDialog open={open} onClose={onClose} fullWidth maxWidth="xs">
      <DialogTitleWithClose onClose={onClose}>Adicionar {words.Responsible}</DialogTitleWithClose>
      <DialogContent>
        <SearchableSelect
          autoFocus
          // the user may leave the field to cancel
          choosesWhenLeft={false}
          label={`Buscar ${words.responsible}`}
          placeholder="Código ou nome"
          emptyText="Nenhum usuário elegível disponível"
          options={people}
          value=""
          onChange={(id) => {
            onPick(id);
            onClose();
          }}
        />
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Cancelar</Button>
      </DialogActions>
    </BaseDialog>
  );
}
