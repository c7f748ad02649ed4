import CloseIcon from '@mui/icons-material/Close';
import { Box, Drawer, Stack, Typography } from '@mui/material';
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useId } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type {
  GlobalIdentityDetail,
  IdentityPortalOption,
} from '../../../../client/records/people/globalIdentity';
import { cacheKeys } from '../../../core/cacheKeys';
import { APP_BAR_HEIGHT } from '../../../core/layout/frameSizes';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { useFocusAfterDialog } from '../../../core/widgets/focus/focusPlace';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import type { IdentityChanges } from '../useIdentityChanges';
import { IdentityAccount } from './IdentityAccount';
import { IdentityPortals } from './IdentityPortals';

interface IdentityDrawerProps {
  id: string;
  isOpen: boolean;
  portals: UseQueryResult<IdentityPortalOption[]>;
  /** Without them somebody only reads. */
  changes: IdentityChanges | undefined;
  onClose: () => void;
}

/** One person in full: the account that counts everywhere, and what it means in each Portal. */
export function IdentityDrawer({ id, isOpen, portals, changes, onClose }: IdentityDrawerProps) {
  const titleId = useId();
  useFocusAfterDialog(isOpen);
  const query = useQuery({
    queryKey: [...cacheKeys.identities, id],
    queryFn: ({ signal }) =>
      dataOf<GlobalIdentityDetail>(ApiClient.get(apiPath`/identidades-globais/${id}`, { signal })),
    enabled: isOpen,
  });
  return (
    <Drawer
      anchor="right"
      open={isOpen}
      onClose={onClose}
      sx={{ zIndex: 'modal' }}
      slotProps={{ paper: { role: 'dialog', 'aria-labelledby': titleId, sx: PAPER } }}
    >
      <Stack direction="row" sx={{ alignItems: 'flex-start', mb: 2 }}>
        <Box sx={{ flex: 1 }}>
          <Typography id={titleId} component="h2" variant="h6">
            Detalhe da identidade
          </Typography>
          <Typography variant="body2" color="textSecondary">
            Dados globais e vínculos locais por Portal.
          </Typography>
        </Box>
        <ActionButton label="Fechar detalhe" tooltip="Fechar" onClick={onClose}>
          <CloseIcon />
        </ActionButton>
      </Stack>
      <QueryContent query={query} loadingText="Carregando identidade...">
        {(identity) => (
          <Stack spacing={2}>
            <IdentityAccount identity={identity} changes={changes} />
            <IdentityPortals identity={identity} portals={portals} changes={changes} />
          </Stack>
        )}
      </QueryContent>
    </Drawer>
  );
}

const PAPER = { width: { xs: 1, sm: 520 }, top: APP_BAR_HEIGHT, bottom: 0, height: 'auto', p: 2 };
