/*
 * Lists each permission the server refused together with the ones it depends on, using nameOf to
 * turn codes into readable names.
 */
import { Alert, AlertTitle, Box, Typography } from '@mui/material';
import { missingPermissionTexts } from './permissionTexts';
import { PERMISSIONS_FIELD, type PermissionSelection } from './usePermissionSelection';

/** Why the server refused the selected permissions. Always rendered, so that it can get the focus. */
export function PermissionErrorPanel({ issues, nameOf }: Pick<PermissionSelection, 'issues' | 'nameOf'>) {
  // The box stays in the page even without issues, so code can find it by its data-form-field. A
  // tabIndex of -1 lets scripts focus it but keeps it out of the Tab order. While empty, the
  // negative margin offsets the space it would take.
  return (
    <Box data-form-field={PERMISSIONS_FIELD} tabIndex={-1} sx={issues.length === 0 ? { mb: -2 } : undefined}>
      {issues.length > 0 && (
        <Alert severity="error">
          <AlertTitle>Não foi possível salvar o perfil</AlertTitle>
          Algumas permissões selecionadas dependem de outras permissões:
          <Box component="ul" sx={{ m: 0, pl: 2.5 }}>
            {issues.map((issue) => (
              <li key={issue.permission}>
                <b>{nameOf(issue.permission)}</b>
                <Typography component="ul" variant="body2" sx={{ m: 0, pl: 2.5 }}>
                  {missingPermissionTexts(issue, nameOf).map((text) => (
                    <li key={text}>{text}</li>
                  ))}
                </Typography>
              </li>
            ))}
          </Box>
        </Alert>
      )}
    </Box>
  );
}
