/*
 * Confirms a finished import with the name and code of the created form.
 */
import CheckCircleIcon from '@mui/icons-material/CheckCircle';
import { Stack, Typography } from '@mui/material';
import type { ImportedForm } from '../../../form/authoring/formPackage';

export function FormImportSuccess({ form }: { form: ImportedForm }) {
  // `role="status"` lets screen readers announce the result without moving the focus, as the
  // message replaces the steps within a dialog that is already open.
  return (
    <Stack role="status" spacing={1.5} sx={{ alignItems: 'center', textAlign: 'center', py: 4 }}>
      <CheckCircleIcon color="success" sx={{ fontSize: 64 }} />
      <Typography component="h3" variant="h6">
        Formulário importado com sucesso!
      </Typography>
      <Typography>
        O modelo <strong>{form.nome}</strong> (código: <code>{form.codigo}</code>) foi criado no Portal com
        sua estrutura e regras reconstituídas com sucesso.
      </Typography>
    </Stack>
  );
}
