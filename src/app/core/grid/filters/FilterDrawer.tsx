import CloseIcon from '@mui/icons-material/Close';
import FilterAltOffIcon from '@mui/icons-material/FilterAltOff';
import FilterListIcon from '@mui/icons-material/FilterList';
import { Badge, Box, Drawer, Stack, Typography } from '@mui/material';
import { type ReactNode, useId, useState } from 'react';
import { APP_BAR_HEIGHT } from '../../layout/frameSizes';
import { ActionButton } from '../../widgets/ActionButton';

interface FilterDrawerProps {
  /** How many filters differ from the default. */
  activeCount: number;
  description: string;
  onReset: () => void;
  /** The filters. */
  children: ReactNode;
}

/** The "Filtros" button of a grid and the drawer that it opens. */
export function FilterDrawer({ activeCount, description, onReset, children }: FilterDrawerProps) {
  const [open, setOpen] = useState(false);
  const titleId = useId();
  const close = () => setOpen(false);
  const hasActive = activeCount > 0;
  return (
    <>
      <Badge badgeContent={activeCount} color="error" overlap="circular">
        <ActionButton
          label="Filtros"
          tooltip={hasActive ? `${activeCount} filtro(s) ativo(s)` : undefined}
          aria-haspopup="dialog"
          onClick={() => setOpen(true)}
          sx={hasActive ? FILLED : undefined}
        >
          <FilterListIcon />
        </ActionButton>
      </Badge>
      <Drawer
        anchor="right"
        open={open}
        onClose={close}
        slotProps={{
          paper: {
            role: 'dialog',
            'aria-labelledby': titleId,
            sx: { width: { xs: '92%', sm: 420 }, top: APP_BAR_HEIGHT, bottom: 0, height: 'auto', p: 2 },
          },
        }}
      >
        <Stack direction="row" sx={{ alignItems: 'flex-start', mb: 2 }}>
          <Box sx={{ flex: 1 }}>
            <Typography id={titleId} component="h2" variant="h6">
              Filtros de consulta
            </Typography>
            <Typography variant="body2" color="textSecondary">
              {description}
            </Typography>
          </Box>
          <ActionButton label="Limpar filtros e restaurar padrão" onClick={onReset}>
            <FilterAltOffIcon />
          </ActionButton>
          <ActionButton label="Fechar filtros" onClick={close}>
            <CloseIcon />
          </ActionButton>
        </Stack>
        <Stack spacing={2}>{children}</Stack>
      </Drawer>
    </>
  );
}

const FILLED = {
  color: 'primary.contrastText',
  bgcolor: 'primary.main',
  '&:hover': { bgcolor: 'primary.dark' },
};
