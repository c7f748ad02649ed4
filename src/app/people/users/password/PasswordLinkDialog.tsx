/*
 * Shows an administrator the link with which a user sets a password, to be copied and passed on.
 * `ShowSecretDialog` displays and copies it, while this component supplies the texts.
 */
import { Alert } from '@mui/material';
import type { PortalUser } from '../../../../client/records/people/user';
import { ShowSecretDialog } from '../../shared/ShowSecretDialog';

interface PasswordLinkDialogProps {
  user: PortalUser;
  /** Page on which the user sets the password. */
  url: string;
  onClose: () => void;
}

/** Lets users set their own password, so that administrators never know it. */
export function PasswordLinkDialog({ user, url, onClose }: PasswordLinkDialogProps) {
  // First passwords and resets share this dialog. The flag changes only the title and one word of
  // the note, not the link.
  const isFirst = !user.senha_configurada;
  return (
    <ShowSecretDialog
      title={isFirst ? 'Link de definição de primeira senha' : 'Link de redefinição de senha'}
      label="Link de definição de senha"
      secret={url}
      copyText="Copiar link"
      copiedText="Link copiado!"
      failedText="Não foi possível copiar o link automaticamente."
      onClose={onClose}
    >
      <Alert severity="info">
        Copie e envie o link abaixo para <strong>{user.nome}</strong> ({user.email}) para que ele possa
        definir sua {isFirst ? 'primeira' : 'nova'} senha. O link vale uma única vez e por tempo limitado; os
        gerados antes deixaram de funcionar.
      </Alert>
    </ShowSecretDialog>
  );
}
