/*
 * Lets the user of the dialog pick one Portal and passes its id to onSave. The choice lives in the
 * form as empresa_id, and saving stays disabled until it is filled. If linkablePortals leaves
 * nothing to offer, a notice replaces the select, so no choice can be made and nothing can be
 * saved.
 */
import { Alert } from '@mui/material';
import type {
  GlobalIdentityDetail,
  IdentityPortalOption,
} from '../../../../client/records/people/globalIdentity';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { SearchableSelect } from '../../../core/widgets/forms/SearchableSelect';
import { useRecordForm } from '../../../core/widgets/forms/useRecordForm';
import { PersonBox } from '../../shared/PersonBox';
import { linkablePortals } from './linkablePortals';

interface LinkPortalDialogProps {
  identity: GlobalIdentityDetail;
  portals: IdentityPortalOption[];
  onClose: () => void;
  onSave: (portalId: string) => unknown;
}

/** Lets somebody of the support into one more Portal. */
export function LinkPortalDialog({ identity, portals, onClose, onSave }: LinkPortalDialogProps) {
  const form = useRecordForm({ empresa_id: '' }, () => ({}));
  const { empresa_id } = form.values;
  // With an active link to A, an inactive link to B and the Portals A, B and C, this offers B and
  // C.
  const offered = linkablePortals(identity, portals);
  // In the props below, dirty and onClose come after the spread, so they win over anything
  // form.editor returns under those names.
  return (
    <EditorDialog
      title="Vincular Portal"
      saveText="Vincular Portal"
      canSave={empresa_id !== ''}
      {...form.editor(() => onSave(empresa_id))}
      dirty={false}
      onClose={onClose}
    >
      <PersonBox person={identity} />
      {offered.length > 0 ? (
        <SearchableSelect
          label="Portal"
          options={offered.map(({ id, nome }) => ({ value: id, label: nome }))}
          value={empresa_id}
          onChange={(chosen) => form.change({ empresa_id: chosen })}
          error={Boolean(form.errors.empresa_id)}
          helperText={form.errors.empresa_id}
        />
      ) : (
        <Alert severity="info">Não há Portal disponível para vincular a este usuário.</Alert>
      )}
    </EditorDialog>
  );
}
