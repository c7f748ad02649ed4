import { Button, Stack } from '@mui/material';
import { useNavigate } from 'react-router';
import type { PlanningRights } from '../planningRights';
import { CREATION_PATHS } from './creationPaths';
import type { ExecutionList } from './useExecutionList';

interface NoExecutionsFoundProps {
  executionList: ExecutionList;
  rights: PlanningRights;
}

/** Says that no execution matches the filters, and offers to create one. */
export function NoExecutionsFound({ executionList: { filters, list }, rights }: NoExecutionsFoundProps) {
  const navigate = useNavigate();
  const chosen = list.query.data?.length ? 'selecionados' : 'informados';
  const { formatted } = filters.words;
  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <span>
        {formatted
          ? `Nenhum resultado para o ID ${formatted}.`
          : `Nenhum resultado para os filtros ${chosen}.`}
      </span>
      {(rights.createsOne || rights.createsBatches) && (
        <Button
          size="small"
          color="inherit"
          variant="outlined"
          onClick={() => navigate(rights.createsOne ? CREATION_PATHS.one : CREATION_PATHS.batch)}
        >
          {rights.createsOne ? 'Novo Registro' : 'Criar em Lote'}
        </Button>
      )}
    </Stack>
  );
}
