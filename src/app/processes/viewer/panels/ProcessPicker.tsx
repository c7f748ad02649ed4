/*
 * Renders one card for each process that uses the form, with its name, state and number of linked
 * stages. A click on a card's button hands the process id to the parent, which decides what to
 * open; nothing is remembered here.
 */
import { Button, Card, Chip, Stack, Typography } from '@mui/material';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { FlowSource } from '../../source/useLoadFlowGraph';

interface ProcessPickerProps {
  source: FlowSource;
  words: PortalWords;
  onChoose: (id: string) => void;
}

/** Lets the user choose a process if several use the form. */
export function ProcessPicker({ source, words: { form }, onChoose }: ProcessPickerProps) {
  // The sentence at the top uses `processCount` while the cards come from `processes`, so the
  // source has to keep the two in step.
  const { processes, processCount } = source;
  // Only exactly one takes the singular: 1 gives "1 processo", 3 gives "3 processos distintos".
  // The stage count of each card follows the same rule.
  const processText = processCount === 1 ? 'processo' : 'processos distintos';
  // Cards don't shrink, so a long list scrolls inside the stack. The state is shown as it was
  // received, and just the exact value 'ATIVO' turns its chip green.
  return (
    <Stack
      id="view-selecao-processo-contextual"
      sx={{ gap: 1.5, width: '100%', maxWidth: 780, mx: 'auto', p: { xs: 2, sm: 3 }, overflowY: 'auto' }}
    >
      <Typography variant="h6" component="h3">
        Selecione o Processo para Visualização
      </Typography>
      <Typography color="textSecondary">
        {phrase('Esta', form)} está {inflect('vinculada', form)} a {processCount} {processText} neste Portal.
        Escolha qual processo deseja abrir no fluxograma:
      </Typography>
      {processes.map(({ id, nome, situacao, stageCount }) => (
        <Card
          key={id}
          variant="outlined"
          sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, p: 2, flexShrink: 0 }}
        >
          <Stack sx={{ flex: '1 1 240px', gap: 0.5, alignItems: 'flex-start' }}>
            <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>{nome}</Typography>
            <Chip size="small" label={situacao} color={situacao === 'ATIVO' ? 'success' : 'default'} />
            <Typography variant="body2" color="textSecondary">
              {stageCount} {stageCount === 1 ? 'etapa vinculada' : 'etapas vinculadas'} a{' '}
              {phrase('esta', form)}
            </Typography>
          </Stack>
          <Button variant="contained" onClick={() => onChoose(id)}>
            Visualizar processo
          </Button>
        </Card>
      ))}
    </Stack>
  );
}
