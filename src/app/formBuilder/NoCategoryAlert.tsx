import { Alert, Button } from '@mui/material';
import { useProtectedNavigation } from '../core/layout/useProtectedNavigation';

/** Shown instead of the category field while the Portal has no active category, as every form needs one. */
export function NoCategoryAlert() {
  const { goTo } = useProtectedNavigation();
  return (
    <Alert
      severity="info"
      data-form-field="categoria_id"
      action={
        <Button color="inherit" size="small" onClick={() => goTo('/formularios/categorias')}>
          Gerenciar categorias
        </Button>
      }
    >
      Nenhuma categoria ativa. Cadastre uma primeiro.
    </Alert>
  );
}
