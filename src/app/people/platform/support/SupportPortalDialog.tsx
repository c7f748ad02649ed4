/*
 * Lets an operator pick one more Portal for a support user. The choice lives with the caller,
 * which passes it in as chosenId and gets changes through onChoose, so this dialog only narrows
 * the options and decides whether saving is possible.
 */
import type { PlatformPortal, SupportUser } from '../../../../client/records/people/platform';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { SearchableSelect } from '../../../core/widgets/forms/SearchableSelect';
import { displayName } from '../portals/portalColumns';

interface SupportPortalDialogProps {
  user: SupportUser;
  portals: PlatformPortal[];
  /** It stays for the next person until a link is made. */
  chosenId: string;
  onChoose: (portalId: string) => void;
  onClose: () => void;
  onSave: (user: SupportUser, portalId: string) => Promise<void>;
}

export function SupportPortalDialog(props: SupportPortalDialogProps) {
  const { user, portals, chosenId, onChoose, onClose, onSave } = props;
  // Leaves out inactive Portals and those the user already has.
  const offered = portals.filter(
    ({ id, ativo }) => ativo && !user.portais.some(({ empresa_id }) => empresa_id === id),
  );
  // Searched among the offered Portals, because an id kept from the previous person may be one
  // that this user already has. It is then undefined, and saving stays disabled.
  const chosen = offered.find(({ id }) => id === chosenId);
  return (
    <EditorDialog
      title={`Vincular Portal a ${user.nome}`}
      saveText="Vincular"
      canSave={chosen !== undefined}
      dirty={false}
      validate={() => null}
      onSave={async () => {
        // Must come before the reset: if it rejects, the choice is kept for another try.
        await onSave(user, chosenId);
        onChoose('');
      }}
      onClose={onClose}
    >
      <SearchableSelect
        label="Portal"
        options={offered.map((portal) => ({ value: portal.id, label: displayName(portal) }))}
        value={chosenId}
        onChange={onChoose}
        emptyText="Este usuário já está vinculado a todos os Portais ativos."
        helperText={chosen && `${user.nome} poderá entrar em “${displayName(chosen)}” como Suporte.`}
      />
    </EditorDialog>
  );
}
