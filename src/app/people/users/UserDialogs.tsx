import { AddUserDialog } from './editor/AddUserDialog';
import { EditUserDialog } from './editor/EditUserDialog';
import { InactivationDialog } from './inactivation/InactivationDialog';
import { UserImportDialog } from './UserImportDialog';
import type { UserChanges } from './useUserChanges';

/** The dialog that is open over the list of users. */
export function UserDialogs({ changes }: { changes: UserChanges }) {
  const { step, take, leaveEditor } = changes;
  const close = () => take(null);
  switch (step?.to) {
    case 'add':
      return <AddUserDialog onClose={close} onSave={changes.add} />;
    case 'import':
      return <UserImportDialog onClose={close} />;
    case 'edit': {
      const { user } = step.edited;
      return (
        <EditUserDialog
          edited={step.edited}
          onClose={leaveEditor}
          onSave={(values) => changes.save(user, values)}
          onResetPassword={(password) => changes.resetPassword(user, password)}
          onInactivate={() => take({ to: 'inactivate', user })}
        />
      );
    }
    case 'inactivate': {
      const { user } = step;
      return <InactivationDialog user={user} onClose={close} onConfirm={() => changes.inactivate(user)} />;
    }
    default:
      return null;
  }
}
