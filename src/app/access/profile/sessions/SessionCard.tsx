/*
 * Presents one session with its device, state, Portal, last activity and origin. The card keeps no
 * state and sends no requests: its buttons pass the whole item to the callbacks, and the parent
 * decides what follows. Which buttons appear depends on the session's status and on the callbacks
 * given, so the same card serves lists with and without the right to end sessions.
 */
import BusinessIcon from '@mui/icons-material/Business';
import ScheduleIcon from '@mui/icons-material/Schedule';
import { Box, Button, Chip, Paper, Stack, Tooltip, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import type { UserSessionItem } from '../../../../client/records/account';
import { DeviceIcon } from '../../../core/session/openSessions/DeviceIcon';
import {
  formatSessionTimestamp,
  sessionActivityAgo,
} from '../../../core/session/openSessions/sessionDescription';

interface SessionCardProps {
  item: UserSessionItem;
  /** Shows the user's name, for lists with sessions of several users. */
  showUser?: boolean;
  /**
   * Without this callback the card has no buttons at all, even if `onEndUser` is given. With both,
   * the button for ending all of the user's sessions is still left out on the current session.
   */
  onEnd?: (item: UserSessionItem) => void;
  /** Ends all sessions of this user. */
  onEndUser?: (item: UserSessionItem) => void;
}

/**
 * The user's name and email need `showUser`; an empty email or initial IP is left out together
 * with its separator, so no stray dot remains.
 */
export function SessionCard({ item, showUser = false, onEnd, onEndUser }: SessionCardProps) {
  // Links the “Encerrar” button to the device name through `aria-describedby`. The button reads
  // the same on each card, so screen readers need this to tell them apart, and `useId` keeps the
  // ids distinct within the page.
  const deviceId = useId();
  // Any status other than 'ATIVA' is shown as “Encerrada” and gets no buttons: 'REVOGADA', for
  // example, makes this false, whatever callbacks were passed.
  const isOpen = item.status === 'ATIVA';
  // The text asks for 340 pixels and grows into free space, so the buttons wrap below once both no
  // longer fit in a row. The `minWidth` of 0 lets it become narrower than its content, without
  // which a long device name would overflow instead of breaking.
  return (
    <Paper
      variant="outlined"
      sx={{
        display: 'flex',
        // moves the buttons below the text where there is no room beside it
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'flex-end',
        gap: 2,
        p: 2,
      }}
    >
      <Stack direction="row" spacing={2} sx={{ flex: '1 1 340px', minWidth: 0 }}>
        <DeviceIcon device={item.dispositivo} />
        <Stack spacing={0.75} sx={{ minWidth: 0 }}>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
            <Typography id={deviceId} sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
              {item.dispositivo}
            </Typography>
            {item.is_current && <Chip size="small" color="primary" label="Esta sessão" />}
            <Chip
              size="small"
              variant="outlined"
              color={isOpen ? 'success' : 'default'}
              label={isOpen ? 'Ativa' : 'Encerrada'}
            />
          </Stack>
          {showUser && (
            <Typography variant="body2" sx={{ overflowWrap: 'anywhere' }}>
              <strong>{item.usuario_nome}</strong>
              {item.usuario_email && ` · ${item.usuario_email}`}
            </Typography>
          )}
          <Box sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 2.5, rowGap: 0.5 }}>
            <SessionDetailLine icon={<BusinessIcon />}>{item.portal_nome}</SessionDetailLine>
            <SessionDetailLine icon={<ScheduleIcon />}>
              <Tooltip title={formatSessionTimestamp(item.ultima_atividade_em)} describeChild>
                <span>Última atividade {sessionActivityAgo(item.ultima_atividade_em)}</span>
              </Tooltip>
            </SessionDetailLine>
          </Box>
          <Typography variant="caption" color="textSecondary">
            Criada em {formatSessionTimestamp(item.criada_em)}
            {item.ip_inicial && ` · IP inicial ${item.ip_inicial}`}
          </Typography>
        </Stack>
      </Stack>
      {isOpen && onEnd && (
        <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', justifyContent: 'flex-end' }}>
          {onEndUser && !item.is_current && (
            <Button color="inherit" size="small" onClick={() => onEndUser(item)}>
              Encerrar todas deste usuário
            </Button>
          )}
          <Button
            variant="outlined"
            color="error"
            size="small"
            aria-describedby={deviceId}
            onClick={() => onEnd(item)}
          >
            Encerrar
          </Button>
        </Stack>
      )}
    </Paper>
  );
}

/**
 * Sets size and colour for any SVG inside, so callers can pass plain icons. It renders a `div`
 * because the paragraph that `body2` uses by default couldn't hold block elements among its
 * children.
 */
function SessionDetailLine({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <Typography
      variant="body2"
      component="div"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 0.75,
        '& svg': { fontSize: 18, color: 'action.active' },
      }}
    >
      {icon}
      {children}
    </Typography>
  );
}
