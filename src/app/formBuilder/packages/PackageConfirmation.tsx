/*
 * Summarises an import before the user starts it. The name, structure and visibility come from the
 * package preview, whereas the code and category come from the user's settings in `exchange`. It
 * changes nothing itself and only reflects the `busy` state while the form is being created.
 */
import { Alert, CircularProgress, Paper, Typography } from '@mui/material';
import { countText } from '../../../text/numbers';
import { agree, phrase } from '../../../text/words/agreement';
import { CardLine } from '../../core/grid/cards/CardLine';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { PackageImport, ReadPackage } from './usePackageImport';

interface PackageConfirmationProps {
  exchange: PackageImport;
  read: ReadPackage;
  words: PortalWords;
}

/** What the import will make, before it does. */
export function PackageConfirmation({ exchange, read, words }: PackageConfirmationProps) {
  const { mappings, offered, busy } = exchange;
  const { form } = words;
  const { nome, configuracoes, resumo } = read.preview.formulario;
  // Joined below into one line: 3 sections, 12 questions and 4 rules read "3 seções, 12 perguntas,
  // 4 regras".
  const structure = [
    countText(resumo.totalSecoes, 'seção', 'seções'),
    countText(resumo.totalPerguntas, 'pergunta', 'perguntas'),
    countText(resumo.totalRegras, 'regra', 'regras'),
  ];
  return (
    <>
      <Alert severity="info">
        Será {agree('criada', form)} {phrase('uma nova', form)}. {phrase('A', form)} original não será{' '}
        {agree('alterada', form)}.
        <br />
        Todos os identificadores internos serão gerados exclusivamente para o seu Portal.
      </Alert>
      <Paper variant="outlined" sx={{ p: 2 }}>
        <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700, mb: 1 }}>
          Resumo da Importação
        </Typography>
        <CardLine label="Nome do modelo">{nome}</CardLine>
        <CardLine label="Código no Portal">{mappings.codigo.trim()}</CardLine>
        <CardLine label="Categoria selecionada">
          {offered.find(({ id }) => id === mappings.categoria_id)?.nome ?? '—'}
        </CardLine>
        <CardLine label="Estrutura">{structure.join(', ')}</CardLine>
      </Paper>
      {configuracoes.visibilidadeTipo !== 'TODOS' && (
        <Alert severity="warning">
          Lembrete: Visibilidade Restrita. Equipes e usuários específicos não foram importados. Você poderá
          defini-los após a criação {phrase('da', form)}.
        </Alert>
      )}
      {busy && (
        <Alert severity="info" role="status" icon={<CircularProgress size={20} />}>
          Criando {form} e reconstruindo regras na base de dados...
        </Alert>
      )}
    </>
  );
}
