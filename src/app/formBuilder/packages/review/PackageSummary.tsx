/*
 * Displays what the server has read from a package: name and description, chips with the format
 * version and the counts, and below them the blocking problems and the warnings. All of it comes
 * from the preview, and nothing here can be edited. Both lists of notices share one component,
 * which differs only in severity, title and texts.
 */
import { Alert, Chip, Paper, Typography } from '@mui/material';
import type { PackagePreview } from '../../../../form/authoring/formPackage';
import { countText } from '../../../../text/numbers';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';

export function PackageSummary({ preview }: { preview: PackagePreview }) {
  const { formulario, pacote, bloqueios, avisos } = preview;
  const { resumo } = formulario;
  // The labels are also the React keys of the chips, so they must differ; their nouns ensure this
  // even if two counts are equal. Images are mentioned only if there are some: with `totalAssets`
  // 0 an empty list is spread, with 2 the label "2 imagem(ns) ilustrativa(s)" is added.
  const counts = [
    `${resumo.totalSecoes} seção(ões)`,
    `${resumo.totalPerguntas} pergunta(s)`,
    countText(resumo.totalOpcoes, 'opção', 'opções'),
    `${resumo.totalRegras} regra(s)`,
    `${resumo.totalAutomacoes} automação(ões)`,
    ...(resumo.totalAssets > 0 ? [`${resumo.totalAssets} imagem(ns) ilustrativa(s)`] : []),
  ];
  return (
    <>
      <Paper variant="outlined" sx={{ p: 2 }}>
        <Typography variant="caption">Modelo no Pacote</Typography>
        <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>{formulario.nome}</Typography>
        {formulario.descricao && (
          <Typography variant="body2" sx={{ overflowWrap: 'anywhere' }}>
            {formulario.descricao}
          </Typography>
        )}
        <ChipRow sx={{ mt: 1 }}>
          <Chip size="small" color="success" label="Assinatura válida" />
          {pacote.versaoFormato && <Chip size="small" label={`Versão ${pacote.versaoFormato}`} />}
          {counts.map((label) => (
            <Chip key={label} size="small" variant="outlined" label={label} />
          ))}
        </ChipRow>
      </Paper>
      <PackageNotices severity="error" title="Bloqueios para importação:" texts={bloqueios} />
      <PackageNotices severity="warning" title="Avisos importantes:" texts={avisos} />
    </>
  );
}

interface RemarksProps {
  severity: 'error' | 'warning';
  title: string;
  texts: string[];
}

function PackageNotices({ severity, title, texts }: RemarksProps) {
  // Without this, a package without problems would show an alert that consists of a title only.
  if (texts.length === 0) return null;
  return (
    <Alert severity={severity}>
      <strong>{title}</strong>
      <ul style={{ margin: 0, paddingLeft: 20 }}>
        {texts.map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    </Alert>
  );
}
