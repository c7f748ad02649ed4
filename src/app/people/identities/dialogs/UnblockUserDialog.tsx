/*
 * Asks for an optional reason and unblocks a user, but only after the server has confirmed that no
 * responsibilities are pending. A query loads them when the dialog opens, and its state drives two
 * things: whether the save button is enabled and which alert is shown. Both use
 * countPendingResponsibilities, so the button and the message follow the same sum. The reason goes
 * to onSave from the form and has no influence on whether saving is possible.
 */
import { Alert, TextField, Typography } from '@mui/material';
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import {
  type GlobalIdentity,
  type PendingResponsibility,
  pendingResponsibility,
} from '../../../../client/records/people/globalIdentity';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { useAuth } from '../../../core/session/authContext';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { UserPanel } from '../../shared/UserPanel';
import { portalCountText } from '../identityTexts';

interface UnblockUserDialogProps {
  identity: GlobalIdentity;
  onClose: () => void;
  onSave: (reason: string) => unknown;
}

/** Unblocks a user who has no pending responsibilities left. */
export function UnblockUserDialog({ identity, onClose, onSave }: UnblockUserDialogProps) {
  const userId = useAuth().session?.user.id;
  const form = useRecordForm({ motivo: '' });
  // The key contains the id of the signed-in user as well as that of the blocked one, so answers
  // cached for one session's user aren't reused for another. A failure is shown at once because
  // retries are off.
  const pending = useQuery({
    queryKey: ['global-pending-responsibilities', userId, identity.id],
    // Passing the signal on lets the query library abort the request when the query is cancelled.
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/identidades-globais/${identity.id}/responsabilidades-pendentes`, { signal }),
        list(pendingResponsibility),
      ),
    retry: false,
    // the responsibilities may have changed since the last request
    refetchOnMount: 'always',
    refetchOnWindowFocus: false,
  });
  // Success alone isn't enough: during a refetch the query still holds the earlier answer and
  // counts as successful. Waiting for isFetching to end keeps an old count of 0 from enabling the
  // button.
  const canUnblock =
    pending.isSuccess && !pending.isFetching && countPendingResponsibilities(pending.data) === 0;
  return (
    <EditorDialog
      title="Desbloquear usuário na plataforma"
      saveText="Desbloquear na plataforma"
      saveColor="success"
      canSave={canUnblock}
      {...form.editor(({ motivo }) => onSave(motivo))}
      onClose={onClose}
    >
      <UserPanel person={identity}>{portalCountText(identity)}</UserPanel>
      <Typography>
        Esta ação desbloqueará o acesso deste usuário na plataforma. O acesso a cada portal continuará
        dependendo dos vínculos locais ativos e perfis configurados.
      </Typography>
      <PendingResponsibilitiesAlert pending={pending} />
      <TextField {...form.field('motivo')} multiline minRows={2} label="Motivo do desbloqueio (opcional)" />
    </EditorDialog>
  );
}

/**
 * Adds up the links of the Portals: entries with 2 and 1 vinculos give 3, and an empty list gives
 * 0.
 */
const countPendingResponsibilities = (portals: PendingResponsibility[]) =>
  portals.reduce((sum, { vinculos }) => sum + vinculos, 0);

/** Always shows an alert, so that the buttons below don't move when the response arrives. */
function PendingResponsibilitiesAlert({ pending }: { pending: UseQueryResult<PendingResponsibility[]> }) {
  const { data: portals, isFetching, error } = pending;
  // Checked first, so that an earlier answer isn't shown as current while a new one is being
  // loaded.
  if (isFetching) return <Alert severity="info">Consultando pendências de responsabilidades…</Alert>;
  // A failed refetch can leave the previous data in place, so the error is tested in addition to
  // missing data.
  if (!portals || error) {
    return (
      <QueryFailure query={pending} text={`Não foi possível consultar as pendências. ${errorText(error)}`} />
    );
  }
  const links = countPendingResponsibilities(portals);
  if (links === 0) return <Alert severity="success">Não há responsabilidades pendentes.</Alert>;
  return (
    <Alert severity="warning">
      Há {links} vínculo(s) vigente(s) em {portals.length} Portal(is). Um administrador autorizado deve
      regularizar as responsabilidades em cada Portal antes do desbloqueio.
    </Alert>
  );
}
