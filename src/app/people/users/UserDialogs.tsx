import { AddUserDialog } from './editor/AddUserDialog';
import { EditUserDialog } from './editor/EditUserDialog';
import { InactivationDialog } from './inactivation/InactivationDialog';
import { UserImportDialog } from './UserImportDialog';
import type { UserChanges } from './useUserChanges';

/** The dialog that is open over the list of users. */
export function UserDialogs({ changes }: { changes: UserChanges }) {
  const { dialog, setDialog, closeDialog } = changes;
  const close = () => setDialog(null);
  switch (dialog?.to) {
    case 'add':
      return <AddUserDialog onClose={close} onSave={changes.add} />;
    case 'import':
      return <UserImportDialog onClose={close} />;
    case 'edit': {
      const { user } = dialog.edited;
      return (
        <EditUserDialog
          edited={dialog.edited}
          onClose={closeDialog}
          onSave={(values) => changes.save(user, values)}
          onResetPassword={(password) => changes.resetPassword(user, password)}
          onInactivate={() => setDialog({ to: 'inactivate', user })}
        />
      );
    }
    case 'inactivate': {
      const { user } = dialog;
      return <InactivationDialog user={user} onClose={close} onConfirm={() => changes.inactivate(user)} />;
    }
    default:
      return null;
  }
}
