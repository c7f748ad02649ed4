/*
 * Renders a floating bar for the selected stage with a switch between its direct neighbours and
 * its whole path, and a button that clears the selection. The mode is a setting owned by the
 * parent and outlasts a single selection here; the bar only reports changes through `change`. It
 * exists only while a stage is selected.
 */
import { Button, Chip, Paper, ToggleButton, ToggleButtonGroup, Tooltip, Typography } from '@mui/material';
import type { ChangeSettings } from '../view/flowSettings';
import type { FlowView } from '../view/useFlowDiagram';

interface PathHighlightBarProps {
  view: FlowView;
  isWholePath: boolean;
  change: ChangeSettings;
}

/** Selects whether the whole path through a stage is highlighted, or only the stages next to it. */
export function PathHighlightBar({ view: { selected, act }, isWholePath, change }: PathHighlightBarProps) {
  // This test also narrows the type, so that `selected.item` below is known to be a stage.
  if (selected?.kind !== 'stage') return null;
  // Code and name are joined without a stray dash if one of them is empty.
  const { codigo, nome } = selected.item;
  const name = [codigo, nome].filter(Boolean).join(' — ');
  // An exclusive toggle group reports null if the pressed button is clicked again. That is
  // ignored, so one of the two modes stays selected. The test has to be against null, because
  // `false` is a real value here: it stands for the neighbours only.
  return (
    <Paper
      id="bar-flutuante-explorar-caminho"
      elevation={3}
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        minWidth: 0,
        mx: 'auto',
        px: 1.5,
        py: 0.75,
        whiteSpace: 'nowrap',
        // hidden if it would cover the selected stage: the details panel has the same buttons
        '@container (max-width: 680px)': { display: 'none' },
      }}
    >
      <Chip size="small" label="Explorar Caminho" />
      <Typography
        variant="body2"
        noWrap
        title={name}
        sx={{ maxWidth: { sm: 420, md: 560 }, fontWeight: 700 }}
      >
        {name}
      </Typography>
      <ToggleButtonGroup
        exclusive
        size="small"
        color="primary"
        aria-label="Explorar caminho"
        value={isWholePath}
        onChange={(_, value: boolean | null) => value !== null && change({ isWholePath: value })}
      >
        <ToggleButton id="btn-foco-modo-causal" value={false} sx={{ py: 0.25 }}>
          <Tooltip
            describeChild
            title="Exibe apenas as etapas diretamente ligadas (1 nível de entrada e saída)"
          >
            <span>Etapas conectadas</span>
          </Tooltip>
        </ToggleButton>
        <ToggleButton value sx={{ py: 0.25 }}>
          <Tooltip
            describeChild
            title="Exibe o caminho completo (todas as etapas conectadas do início ao fim do processo)"
          >
            <span>Caminho completo</span>
          </Tooltip>
        </ToggleButton>
      </ToggleButtonGroup>
      <Tooltip describeChild title="Retornar à visão do processo completo">
        <Button size="small" onClick={act.clear}>
          Limpar foco
        </Button>
      </Tooltip>
    </Paper>
  );
}
