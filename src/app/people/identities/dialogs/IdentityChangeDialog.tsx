/*
 * Turns a pending change into the matching dialog and wires its confirmation to a function in
 * changes. The step is a union told apart by its to field, which also decides what else it
 * carries, such as role for changeRole or portal for unlink. No state is kept here: the step comes
 * in as a prop, cancelling goes through changes.cancel, and confirming an existing user's change
 * passes the identity first. Unlinking and resetting a password need no input, so they use a plain
 * ConfirmDialog.
 */
import { Typography } from '@mui/material';
import type { IdentityPortalOption } from '../../../../client/records/people/globalIdentity';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { LinkPortalDialog } from '../../shared/LinkPortalDialog';
import { PersonBox } from '../../shared/PersonBox';
import { platformAccessText } from '../identityTexts';
import type { IdentityChanges, PendingIdentityChange } from '../useIdentityChanges';
import { BlockDialog } from './BlockDialog';
import { EmailChangeDialog } from './EmailChangeDialog';
import { linkablePortals } from './linkablePortals';
import { NewIdentityDialog } from './NewIdentityDialog';
import { PlatformRoleDialog } from './PlatformRoleDialog';
import { UnblockDialog } from './UnblockDialog';

interface IdentityChangeDialogProps {
  step: PendingIdentityChange;
  changes: IdentityChanges;
  portals: IdentityPortalOption[];
}

/** The dialog in which an owner confirms a change to a user. */
export function IdentityChangeDialog({ step, changes, portals }: IdentityChangeDialogProps) {
  const onClose = changes.cancel;
  // Creation has to be handled before the switch because there is no user yet. Returning here
  // narrows step to the changes that carry an identity, which the next statement reads.
  if (step.to === 'create') return <NewIdentityDialog onClose={onClose} onSave={changes.create} />;

  const { identity } = step;
  const common = { identity, onClose };
  switch (step.to) {
    case 'block':
      // The rest parameter hands on whatever BlockDialog supplies, in the same order, after the
      // identity.
      return <BlockDialog {...common} onSave={(...reason) => changes.block(identity, ...reason)} />;
    case 'unblock':
      return <UnblockDialog {...common} onSave={(reason) => changes.unblock(identity, reason)} />;
    case 'changeEmail':
      return (
        <EmailChangeDialog {...common} onSave={(...change) => changes.changeEmail(identity, ...change)} />
      );
    case 'changeRole': {
      const { role } = step;
      // The arrow function has to return the result of changeRole, since PlatformRoleDialog awaits
      // it to notice a refused grant.
      return <PlatformRoleDialog {...common} role={role} onSave={() => changes.changeRole(identity, role)} />;
    }
    case 'link':
      // The Portals are filtered with step.identity instead of identity: checking step.to narrows
      // step, but not a variable that was taken from it before the switch.
      return (
        <LinkPortalDialog
          person={identity}
          portals={linkablePortals(step.identity, portals)}
          onClose={onClose}
          onSave={(portalId) => changes.link(identity, portalId)}
        />
      );
    case 'unlink':
      return (
        <ConfirmDialog
          open
          title="Desvincular Portal"
          message={
            <>
              <PersonBox person={identity}>{step.portal.portal_nome}</PersonBox>
              <Typography sx={{ mt: 2 }}>
                Esta ação removerá o vínculo administrativo deste usuário com o Portal selecionado e encerrará
                sessões abertas nesse Portal.
              </Typography>
            </>
          }
          confirmText="Desvincular Portal"
          onCancel={onClose}
          onConfirm={() => changes.unlink(identity, step.portal)}
        />
      );
    case 'resetPassword':
      return (
        <ConfirmDialog
          open
          title="Redefinir senha"
          message={
            <>
              <PersonBox person={identity}>Acessos da plataforma: {platformAccessText(identity)}</PersonBox>
              <Typography sx={{ mt: 2 }}>
                Uma nova senha temporária será gerada para este usuário. A senha atual não será exibida e o
                usuário permanecerá com o mesmo status e Acessos da plataforma.
              </Typography>
            </>
          }
          confirmText="Redefinir senha"
          confirmColor="warning"
          onCancel={onClose}
          onConfirm={() => changes.resetPassword(identity)}
        />
      );
  }
}
