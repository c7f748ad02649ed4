/*
 * Renders the top bar of the viewer: title and badge of the process, code and name of a form, the
 * toolbar and the close button. It reads the source and view it needs from the toolbar's own props
 * and hands those props on to FlowToolbar, so both work on the same data. The graph in the view
 * decides which form is named, with the `form` prop as the last resort.
 */
import AccountTreeIcon from '@mui/icons-material/AccountTree';
import CloseIcon from '@mui/icons-material/Close';
import { Box, Chip, Typography } from '@mui/material';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { FlowToolbar, type FlowToolbarProps } from './FlowToolbar';

interface FlowHeaderProps extends FlowToolbarProps {
  /** Shown until the process is loaded. */
  form: { codigo: string; nome: string };
  onClose: () => void;
}

/**
 * Only `form` and `onClose` are taken out here. The rest reaches FlowToolbar unchanged, so a prop
 * added to FlowToolbarProps needs no change in this component.
 */
export function FlowHeader({ form, onClose, ...toolbar }: FlowHeaderProps) {
  const { source, view } = toolbar;
  // The first of the two with a code that isn't empty is used. Code and name are taken from the
  // same record, so they can't be mixed: if only the second has a code, its name is shown as well.
  const { formulario_selecionado, formulario_origem } = view.graph;
  // stages of a process have no code, so code and name of the form are shown instead
  const { codigo, nome } = [formulario_selecionado, formulario_origem].find((shown) => shown.codigo) ?? form;
  // On narrow windows the toolbar gets a second row across both columns, and the close button
  // moves up beside the title. From `md` on, all three share one row. `minWidth: 0` lets the text
  // shrink and be cut off instead of widening the grid.
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: 'minmax(0, 1fr) auto', md: 'minmax(0, 1fr) auto auto' },
        alignItems: 'center',
        gap: 1,
        py: 1,
        px: { xs: 1.5, sm: 2 },
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, minWidth: 0 }}>
        <AccountTreeIcon color="primary" sx={{ display: { xs: 'none', sm: 'block' } }} />
        <Box sx={{ minWidth: 0 }}>
          <Box
            sx={{
              display: 'flex',
              flexWrap: { xs: 'wrap', sm: 'nowrap' },
              alignItems: 'center',
              columnGap: 1,
            }}
          >
            <Typography
              id="titulo-visualizador-processo"
              component="h2"
              sx={{
                fontWeight: 700,
                lineHeight: 1.3,
                overflow: 'hidden',
                textOverflow: 'ellipsis',
                whiteSpace: { sm: 'nowrap' },
              }}
            >
              {source.title ?? 'Visualizador de Processos Automatizados'}
            </Typography>
            {source.badge && (
              <Chip
                size="small"
                label={source.badge.label}
                color={source.badge.isInForce ? 'success' : 'default'}
                variant={source.badge.isInForce ? 'filled' : 'outlined'}
              />
            )}
          </Box>
          <Typography variant="body2" color="textSecondary" noWrap>
            {[codigo, nome || view.words.Form].filter(Boolean).join(' — ')}
          </Typography>
        </Box>
      </Box>
      <Box sx={{ gridColumn: { xs: '1 / -1', md: 'auto' }, gridRow: { xs: 2, md: 'auto' }, minWidth: 0 }}>
        <FlowToolbar {...toolbar} />
      </Box>
      <ActionButton label="Fechar" onClick={onClose}>
        <CloseIcon />
      </ActionButton>
    </Box>
  );
}
