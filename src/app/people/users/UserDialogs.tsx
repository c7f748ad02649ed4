/*
 * Picks the dialog to show from the single dialog state of the user actions and connects its
 * buttons to them. As there is one state, opening a dialog replaces the one before.
 */
import { AddUserDialog } from './editor/AddUserDialog';
import { EditUserDialog } from './editor/EditUserDialog';
import { InactivationDialog } from './inactivation/InactivationDialog';
import { UserImportDialog } from './UserImportDialog';
import type { UserActions } from './useUserActions';

/** The dialog that is open over the list of users. */
export function UserDialogs({ actions }: { actions: UserActions }) {
  const { dialog, setDialog, closeDialog } = actions;
  const close = () => setDialog(null);
  switch (dialog?.to) {
    case 'add':
      return <AddUserDialog onClose={close} onSave={actions.add} />;
    case 'import':
      return <UserImportDialog onClose={close} />;
    // Closes through closeDialog, while the other dialogs set the state to null directly. Choosing
    // to inactivate swaps this editor for the confirmation, which does the actual inactivation.
    case 'edit': {
      const { user } = dialog.edited;
      return (
        <EditUserDialog
          edited={dialog.edited}
          onClose={closeDialog}
          onSave={(values) => actions.save(user, values)}
          onResetPassword={(password) => actions.resetPassword(user, password)}
          onInactivate={() => setDialog({ to: 'inactivate', user })}
        />
      );
    }
    case 'inactivate': {
      const { user } = dialog;
      return <InactivationDialog user={user} onClose={close} onConfirm={() => actions.inactivate(user)} />;
    }
    default:
      return null;
  }
}
