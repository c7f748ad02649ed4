/*
 * Shows a read-only summary of a checked package before the user starts the import. Name and
 * counts come from the server's preview in `read`, while code and category come from the mappings,
 * which the user may have edited. The component changes no state; `busy` only adds a progress
 * message.
 */
import { Alert, Box, CircularProgress, Paper, Typography } from '@mui/material';
import { countText } from '../../../text/numbers';
import { CardField } from '../../core/grid/cards/CardField';
import type { CheckedPackage, PackageImport } from './usePackageImport';

interface PackageImportConfirmationProps {
  packageImport: PackageImport;
  /**
   * Passed separately although `packageImport` has a `read` too, because that one is optional.
   * This way the component needs no case for a missing package.
   */
  read: CheckedPackage;
}

/** Last step of the import: shows which form will be created. */
export function PackageImportConfirmation({ packageImport, read }: PackageImportConfirmationProps) {
  // `offered` turns the selected category id into a name, and an id that isn't in it is shown as a
  // dash. The code is trimmed below because `send` trims it as well, so the user sees exactly what
  // will be sent.
  const { mappings, offered, busy } = packageImport;
  const { nome, configuracoes, resumo } = read.preview.formulario;
  const structure = [
    countText(resumo.totalSecoes, 'seção', 'seções'),
    countText(resumo.totalPerguntas, 'pergunta', 'perguntas'),
    countText(resumo.totalRegras, 'regra', 'regras'),
  ];
  return (
    <>
      <Alert severity="info">
        Será criado um novo formulário. O formulário original não será alterado.
        <br />
        Todos os identificadores internos serão gerados exclusivamente para o seu Portal.
      </Alert>
      <Paper variant="outlined" sx={{ p: 2 }}>
        <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700, mb: 1 }}>
          Resumo da Importação
        </Typography>
        <CardField label="Nome do modelo:">{nome}</CardField>
        <CardField label="Código no Portal:">{mappings.codigo.trim()}</CardField>
        <CardField label="Categoria selecionada:">
          {offered.find(({ id }) => id === mappings.categoria_id)?.nome ?? '—'}
        </CardField>
        <CardField label="Estrutura:">{structure.join(', ')}</CardField>
      </Paper>
      {configuracoes.visibilidadeTipo !== 'TODOS' && (
        <Alert severity="warning">
          <strong>Lembrete: Visibilidade Restrita</strong>
          <Box>
            Equipes e usuários específicos não foram importados. Você poderá defini-los após a criação do
            formulário.
          </Box>
        </Alert>
      )}
      {busy && (
        <Alert severity="info" role="status" icon={<CircularProgress size={20} />}>
          Criando formulário e reconstruindo regras na base de dados...
        </Alert>
      )}
    </>
  );
}
