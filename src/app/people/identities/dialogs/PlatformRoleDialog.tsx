/*
 * Grants a platform role to a user or removes it, depending on whether papeis_globais already
 * contains it. Saving goes through save, which calls onSave and watches for one particular
 * refusal: an owner role that can't be granted because of operational links. In that case the
 * blockers from the error are put into state and the dialog changes to a list of them with a
 * button to try again. Other failures are thrown on to the EditorDialog.
 */
import WarningIcon from '@mui/icons-material/WarningAmber';
import { Alert, Typography } from '@mui/material';
import { useState } from 'react';
import { normaliseError } from '../../../../client/errors';
import type { GlobalRole } from '../../../../client/records/account';
import {
  type GlobalIdentity,
  type GrantBlockers,
  grantBlockers,
} from '../../../../client/records/people/globalIdentity';
import { parse } from '../../../../text/data/schema';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { IconTitle } from '../../../core/widgets/IconTitle';
import { ConfirmationWordField } from '../../shared/ConfirmationWordField';
import { UserPanel } from '../../shared/UserPanel';
import { describePlatformRole, platformAccessText } from '../identityTexts';
import { ReasonsAgainstOwnerRole } from './ReasonsAgainstOwnerRole';

interface PlatformRoleDialogProps {
  identity: GlobalIdentity;
  /** Role to remove if the user has it, and otherwise to grant. */
  role: GlobalRole;
  onClose: () => void;
  /**
   * Must reject when the change fails, because save reads the blockers from the rejection.
   */
  onSave: () => Promise<unknown>;
}

export function PlatformRoleDialog({ identity, role, onClose, onSave }: PlatformRoleDialogProps) {
  const [typed, setTyped] = useState('');
  const [blockers, setBlockers] = useState<GrantBlockers | null>(null);
  const { label, meaning } = describePlatformRole(role);
  const isHeld = identity.papeis_globais.includes(role);
  const isOwnership = role === 'PROPRIETARIO';
  // Typing the word is required only for taking ownership away; granting it, or changing another
  // role, needs no word.
  const needsWord = isHeld && isOwnership;

  // Resolves normally when blockers were found, as the new view already explains the failure. The
  // retry button calls this function again, and another refusal replaces the list with the latest
  // one.
  async function save() {
    try {
      await onSave();
    } catch (failure) {
      const { code, details } = normaliseError(failure);
      const blockersFound = code === 'GLOBAL_ROLE_OPERATIONAL_LINKS_EXIST' && parse(grantBlockers, details);
      // The list of blockers makes sense only for a grant of ownership. A different code, details
      // that yield no blockers, a removal or another role all rethrow the failure unchanged.
      if (!blockersFound || isHeld || !isOwnership) throw failure;
      setBlockers(blockersFound);
    }
  }

  const person = (
    <UserPanel person={identity}>Acessos da plataforma: {platformAccessText(identity)}</UserPanel>
  );
  // Both views share these handlers, so a retry from the list of blockers takes the same path as
  // the first attempt.
  const dialog = { onSave: save, onClose };
  if (blockers) {
    return (
      <EditorDialog
        title={
          <IconTitle icon={WarningIcon} color="warning">
            Impedimentos para Conceder Proprietário
          </IconTitle>
        }
        maxWidth="md"
        saveText="Tentar novamente"
        closeText="Fechar"
        {...dialog}
      >
        {person}
        <ReasonsAgainstOwnerRole blockers={blockers} />
      </EditorDialog>
    );
  }
  // Surrounding spaces in the confirmation are ignored but capitals count: ' REMOVER ' enables the
  // button and 'remover' doesn't.
  return (
    <EditorDialog
      title={isHeld ? 'Remover acesso' : 'Conceder acesso'}
      saveText={isHeld ? 'Remover acesso' : 'Conceder acesso'}
      saveColor={isHeld ? 'error' : 'primary'}
      canSave={!needsWord || typed.trim() === 'REMOVER'}
      {...dialog}
    >
      {person}
      <Typography>
        {isHeld ? `Remover acesso de ${label} deste usuário.` : `Conceder acesso de ${label} a este usuário.`}{' '}
        {meaning}
      </Typography>
      {isHeld && !isOwnership && identity.portais_ativos > 0 && (
        <Alert severity="warning">
          Confira depois os Portais vinculados: cada vínculo que restar continua abrindo o Portal a este
          usuário.
        </Alert>
      )}
      {needsWord && (
        <>
          <Alert severity="warning">
            Remover acesso de Proprietário é uma ação sensível. A plataforma precisa manter pelo menos um
            Proprietário ativo.
          </Alert>
          <ConfirmationWordField
            word="REMOVER"
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
        </>
      )}
    </EditorDialog>
  );
}
