/*
 * Asks for one of the offered portals and hands its id to onSave. The choice lives in local state
 * as an id, and the matching portal is looked up on each render to enable saving and to word the
 * hint.
 */
import { useState } from 'react';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { SearchableSelect } from '../../core/widgets/forms/fields/SearchableSelect';
import { UserPanel } from './UserPanel';

interface LinkPortalDialogProps {
  title?: string;
  saveText?: string;
  person: { nome: string; email: string };
  /** Portals that the user can't enter yet. */
  portals: { id: string; nome: string }[];
  onClose: () => void;
  onSave: (portalId: string) => unknown;
}

/** Gives a support user access to one more Portal. */
export function LinkPortalDialog(props: LinkPortalDialogProps) {
  // Defaults are evaluated from left to right, so saveText can fall back to the title, even a
  // default one.
  const { title = 'Vincular Portal', saveText = title, person, portals, onClose, onSave } = props;
  const [portalId, setPortalId] = useState('');
  // Undefined before a choice, and also if the chosen portal is no longer offered, which disables
  // saving again.
  const chosen = portals.find(({ id }) => id === portalId);
  return (
    <EditorDialog
      title={title}
      saveText={saveText}
      canSave={chosen !== undefined}
      onSave={() => onSave(portalId)}
      onClose={onClose}
    >
      <UserPanel person={person} />
      <SearchableSelect
        label="Portal"
        options={portals.map(({ id, nome }) => ({ value: id, label: nome }))}
        value={portalId}
        onChange={setPortalId}
        emptyText="Não há Portal disponível para vincular a este usuário."
        helperText={chosen && `${person.nome} poderá entrar em “${chosen.nome}” como Suporte.`}
      />
    </EditorDialog>
  );
}
