import AddIcon from '@mui/icons-material/Add';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { Button, Chip, Paper, Stack, Typography } from '@mui/material';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { geolocationMode } from '../../../../form/records/formRecords';
import { parse } from '../../../../text/data/schema';
import { countText } from '../../../../text/numbers';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { activeStatusChip } from '../../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import type { StructureAction } from '../actions/useFormStructureActions';
import type { BuilderItem } from '../builderItems';
import { cardElementId, cardFrameStyle, NameButton } from './cards';

interface FormCardProps {
  data: FormBuilderData;
  isSelected: boolean;
  isReadOnly: boolean;
  isBusy: boolean;
  onAction: (action: StructureAction) => void;
}

export function FormCard({ data, isSelected, isReadOnly, isBusy, onAction }: FormCardProps) {
  const { Form } = usePortalWords();
  const { form, sections } = data;
  const item: BuilderItem = { kind: 'form', id: form.id };
  const questionCount = sections.reduce((count, { questions }) => count + questions.length, 0);
  const counts = [
    countText(sections.length, 'seção', 'seções'),
    countText(questionCount, 'pergunta', 'perguntas'),
    ...(parse(geolocationMode, form.geolocalizacao_modo) === 'NAO_EXIGE' ? [] : ['Geolocalização ativa']),
  ];
  return (
    <Paper
      id={cardElementId(item)}
      variant="outlined"
      onClick={() => onAction({ type: 'choose', item })}
      aria-current={isSelected}
      tabIndex={-1}
      sx={[{ p: 2, cursor: 'pointer' }, cardFrameStyle(isSelected)]}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Typography variant="overline">{Form.toLocaleUpperCase('pt-BR')}</Typography>
        {activeStatusChip(form.ativo)}
        <Typography
          variant="caption"
          color="textSecondary"
          sx={{ display: { xs: 'none', sm: 'block' }, flex: 1, textAlign: 'right' }}
        >
          Clique para editar propriedades gerais
        </Typography>
      </Stack>
      <Typography component="h3" variant="h6">
        <NameButton type="button">{form.nome}</NameButton>
      </Typography>
      <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
        {form.descricao || 'Sem descrição'}
      </Typography>
      <ChipRow sx={{ my: 1 }}>
        {counts.map((text) => (
          <Chip key={text} size="small" variant="outlined" label={text} />
        ))}
      </ChipRow>
      <Stack direction="row" spacing={1} onClick={(event) => event.stopPropagation()}>
        <Button
          size="small"
          variant="outlined"
          startIcon={<VisibilityIcon />}
          disabled={isBusy}
          onClick={() => onAction({ type: 'preview' })}
        >
          Pré-visualizar
        </Button>
        {!isReadOnly && (
          <Button
            size="small"
            variant="contained"
            startIcon={<AddIcon />}
            disabled={isBusy}
            onClick={() => onAction({ type: 'addSection' })}
          >
            Seção
          </Button>
        )}
      </Stack>
    </Paper>
  );
}
