import { Alert, Button } from '@mui/material';
import { useProtectedNavigation } from '../core/layout/useProtectedNavigation';

/** Takes the place of a choice of categories: a new Portal has none to choose from, and no form without one. */
export function NoCategory() {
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
