/*
 * Collects a name, an e-mail address and a set of platform roles for a new user and hands them to
 * onSave through the form's editor props. The text fields are bound by form.field, while the role
 * checkboxes are built from PLATFORM_ROLES and update the acessos_plataforma array by hand. Name
 * and address must contain more than spaces before saving is possible; the roles may stay empty.
 */
import { Checkbox, FormControl, FormControlLabel, FormLabel, TextField, Typography } from '@mui/material';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { PLATFORM_ROLES } from '../identityTexts';
import type { NewGlobalUser } from '../useGlobalUserActions';

interface NewGlobalUserDialogProps {
  onClose: () => void;
  onSave: (values: NewGlobalUser) => unknown;
}

export function NewGlobalUserDialog({ onClose, onSave }: NewGlobalUserDialogProps) {
  const form = useRecordForm<NewGlobalUser>({ nome: '', email: '', acessos_plataforma: [] });
  const { nome, email, acessos_plataforma: roles } = form.values;
  return (
    <EditorDialog
      title="Novo usuário"
      saveText="Criar usuário"
      canSave={nome.trim() !== '' && email.trim() !== ''}
      {...form.editor(onSave)}
      onClose={onClose}
    >
      <Typography>
        Crie um usuário na administração central. A senha temporária será exibida uma única vez após a
        criação.
      </Typography>
      <TextField {...form.field('nome')} required label="Nome" autoComplete="off" />
      <TextField {...form.field('email')} required type="email" label="E-mail" autoComplete="off" />
      <FormControl component="fieldset">
        <FormLabel component="legend">Acessos da plataforma</FormLabel>
        {PLATFORM_ROLES.map(({ role, label }) => (
          <FormControlLabel
            key={role}
            label={label}
            control={
              <Checkbox
                checked={roles.includes(role)}
                onChange={({ target }) => {
                  // The role is taken out first in both cases, so ticking it can't produce a
                  // duplicate. From ['SUPORTE'], ticking PROPRIETARIO gives ['SUPORTE',
                  // 'PROPRIETARIO'], and unticking SUPORTE then leaves ['PROPRIETARIO']. The order
                  // follows the clicks, not PLATFORM_ROLES.
                  const others = roles.filter((other) => other !== role);
                  form.change({ acessos_plataforma: target.checked ? [...others, role] : others });
                }}
              />
            }
          />
        ))}
      </FormControl>
      <Typography variant="body2" color="textSecondary">
        Você pode criar o usuário sem Acessos da plataforma e conceder depois, se necessário.
      </Typography>
    </EditorDialog>
  );
}
