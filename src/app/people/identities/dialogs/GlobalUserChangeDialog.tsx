/*
 * Chooses the dialog for the pending step and connects its save button with the matching action.
 * The step says by `to` which change is meant and brings the data it needs, such as the identity,
 * a role or a Portal. Cancelling leads to `actions.cancel` in every case. Changes with inputs have
 * dialogs of their own; unlinking and the password reset just need a confirmation.
 */
import { Typography } from '@mui/material';
import type { IdentityPortalOption } from '../../../../client/records/people/globalIdentity';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { LinkPortalDialog } from '../../shared/LinkPortalDialog';
import { UserPanel } from '../../shared/UserPanel';
import { platformAccessText } from '../identityTexts';
import type { GlobalUserActions, PendingGlobalUserChange } from '../useGlobalUserActions';
import { BlockUserDialog } from './BlockUserDialog';
import { EmailChangeDialog } from './EmailChangeDialog';
import { listLinkablePortals } from './listLinkablePortals';
import { NewGlobalUserDialog } from './NewGlobalUserDialog';
import { PlatformRoleDialog } from './PlatformRoleDialog';
import { UnblockUserDialog } from './UnblockUserDialog';

interface GlobalUserChangeDialogProps {
  step: PendingGlobalUserChange;
  actions: GlobalUserActions;
  portals: IdentityPortalOption[];
}

/** The dialog in which an owner confirms a change to a user. */
export function GlobalUserChangeDialog({ step, actions, portals }: GlobalUserChangeDialogProps) {
  const onClose = actions.cancel;
  // Creation comes first because its step has no identity yet. After this return, TypeScript knows
  // that the remaining kinds of step have one.
  if (step.to === 'create') return <NewGlobalUserDialog onClose={onClose} onSave={actions.create} />;

  const { identity } = step;
  const common = { identity, onClose };
  switch (step.to) {
    case 'block':
      // The rest parameter carries the reason and the confirmation word, in the order in which
      // `BlockUserDialog` passes them.
      return <BlockUserDialog {...common} onSave={(...reason) => actions.block(identity, ...reason)} />;
    case 'unblock':
      return <UnblockUserDialog {...common} onSave={(reason) => actions.unblock(identity, reason)} />;
    case 'changeEmail':
      // Here the rest parameter holds the form values and the address shown as current, so the
      // action also learns which address the owner saw.
      return (
        <EmailChangeDialog {...common} onSave={(...change) => actions.changeEmail(identity, ...change)} />
      );
    // The same dialog serves for granting and removing a role. The step names just the role, so
    // the direction has to follow from the roles of the identity.
    case 'changeRole': {
      const { role } = step;
      return <PlatformRoleDialog {...common} role={role} onSave={() => actions.changeRole(identity, role)} />;
    }
    // Offers the Portals that `listLinkablePortals` returns for this user, the same function that
    // enables the link button in the drawer. `step.identity` has the type of this kind of step,
    // while `identity` above has the type of all of them together.
    case 'link':
      return (
        <LinkPortalDialog
          person={identity}
          portals={listLinkablePortals(step.identity, portals)}
          onClose={onClose}
          onSave={(portalId) => actions.link(identity, portalId)}
        />
      );
    // The Portal comes from the card on which the button was pressed. Its name is shown next to
    // the user, so that the owner can check both before confirming.
    case 'unlink':
      return (
        <ConfirmDialog
          open
          title="Desvincular Portal"
          message={
            <>
              <UserPanel person={identity}>{step.portal.portal_nome}</UserPanel>
              <Typography sx={{ mt: 2 }}>
                Esta ação removerá o vínculo administrativo deste usuário com o Portal selecionado e encerrará
                sessões abertas nesse Portal.
              </Typography>
            </>
          }
          confirmText="Desvincular Portal"
          onCancel={onClose}
          onConfirm={() => actions.unlink(identity, step.portal)}
        />
      );
    // Asks for no input. The panel lists the user's platform roles, which the reset leaves as they
    // are according to the message.
    case 'resetPassword':
      return (
        <ConfirmDialog
          open
          title="Redefinir senha"
          message={
            <>
              <UserPanel person={identity}>Acessos da plataforma: {platformAccessText(identity)}</UserPanel>
              <Typography sx={{ mt: 2 }}>
                Uma nova senha temporária será gerada para este usuário. A senha atual não será exibida e o
                usuário permanecerá com o mesmo status e Acessos da plataforma.
              </Typography>
            </>
          }
          confirmText="Redefinir senha"
          confirmColor="warning"
          onCancel={onClose}
          onConfirm={() => actions.resetPassword(identity)}
        />
      );
  }
}
