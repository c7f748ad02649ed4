/*
 * Lists the sessions of the Portal's users by status and search text, and lets an administrator
 * end one session or all those of a user. The server gets the status and the search text and
 * returns the whole list; paging happens here, by slicing that list. Both ways of ending sessions
 * go through `end` of useEndSessions, whose confirmation must be rendered for the question to
 * appear.
 */
import { MenuItem, Pagination, Stack, TextField } from '@mui/material';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { UserSessionItem } from '../../../client/records/account';
import { withPlainSpaces } from '../../../text/foldText';
import { SessionCard } from '../../access/profile/sessions/SessionCard';
import {
  endPortalSession,
  endUserPortalSessions,
  listPortalSessions,
  type SessionStatusFilter,
} from '../../access/profile/sessions/sessionsApi';
import { useEndSessions } from '../../access/profile/sessions/useEndSessions';
import { cacheKeys } from '../../core/cacheKeys';
import { CardList } from '../../core/grid/cards/CardList';
import { usePagingAndSort } from '../../core/grid/lists/gridList';
import { useAuth } from '../../core/session/authContext';
import { getPageRange } from '../../core/widgets/lists/pagination';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';

const PAGE_SIZE = 20;

/**
 * The keys are the filter values passed to listPortalSessions, and their order here is that of the
 * menu.
 */
const STATUSES: Record<SessionStatusFilter, string> = {
  ATIVA: 'Ativas',
  REVOGADA: 'Encerradas',
  TODAS: 'Todas',
};

/** Lists the sessions of all users of the Portal, which administrators can end. */
export function PortalSessionsPage() {
  const ownId = useAuth().session?.user.id;
  const [status, setStatus] = useState<SessionStatusFilter>('ATIVA');
  const [search, setSearch] = useState('');
  // The tidied text, not the raw input, is in the query key, so a space typed at the end causes no
  // new request.
  const searchText = withPlainSpaces(search).trim();
  const query = useQuery({
    queryKey: [...cacheKeys.portalSessions, status, searchText],
    queryFn: () => listPortalSessions(status, searchText),
    placeholderData: keepPreviousData,
  });
  const place = usePagingAndSort(`${status} ${searchText}`, '', [PAGE_SIZE]);
  const total = query.data?.length ?? 0;
  // While the previous filter's list is still shown, its length says nothing about the new one, so
  // the page is adjusted only to real data.
  if (query.data && !query.isPlaceholderData) place.clampPage(total);
  // `page` counts from 0 and the Pagination widget from 1, hence the + 1 and - 1 below. With 45
  // sessions, page 2 is the slice from 40 to 60, which holds the last 5.
  const { pages, page } = getPageRange(place.page, PAGE_SIZE, total);

  const { end, confirmation } = useEndSessions();
  // Returns to the first page, as the list may have become shorter.
  const onDone = () => place.showPage(0);
  // Only the session in use counts as the administrator's own here; ending another of their
  // sessions doesn't affect this one.
  const endSession = ({ id, is_current, usuario_nome, dispositivo }: UserSessionItem) =>
    end({
      question: {
        title: 'Encerrar sessão?',
        subject: `${usuario_nome} · ${dispositivo}`,
        message: 'O acesso desta sessão será encerrado imediatamente.',
      },
      isOwn: is_current,
      send: () => endPortalSession(id),
      onDone,
    });
  // Ends all sessions of the user to whom the card's session belongs. If that is the
  // administrator, the present session is among them, so `isOwn` compares the users instead of
  // reading `is_current`.
  const endSessionsOfUser = ({ usuario_id, usuario_nome }: UserSessionItem) =>
    end({
      question: {
        title: 'Encerrar sessões do usuário?',
        message: (
          <>
            Todas as sessões de <span data-subject>{usuario_nome}</span> neste Portal serão encerradas.
          </>
        ),
      },
      isOwn: usuario_id === ownId,
      send: () => endUserPortalSessions(usuario_id),
      onDone,
    });

  return (
    <>
      <PageHeader title="Sessões do Portal" subtitle="Consulte e encerre acessos ativos deste Portal." />
      <Stack direction={{ xs: 'column', sm: 'row' }} spacing={2} sx={{ mb: 2 }}>
        <TextField
          size="small"
          label="Buscar usuário"
          autoComplete="off"
          value={search}
          onChange={({ target: field }) => setSearch(field.value)}
          sx={{ flex: 1 }}
        />
        <TextField
          select
          size="small"
          label="Status"
          value={status}
          onChange={({ target: field }) => setStatus(field.value as SessionStatusFilter)}
          sx={{ minWidth: 160 }}
        >
          {Object.entries(STATUSES).map(([value, label]) => (
            <MenuItem key={value} value={value}>
              {label}
            </MenuItem>
          ))}
        </TextField>
      </Stack>
      <QueryContent query={query} loadingText="Carregando sessões...">
        {(items) => (
          <Stack spacing={2}>
            <CardList
              label="Sessões do Portal"
              list={{
                rows: items.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE),
                view: String(page),
                isWaiting: query.isPlaceholderData,
              }}
              rowKey={({ id }) => id}
              emptyText="Nenhuma sessão encontrada."
            >
              {(item) => (
                <SessionCard item={item} showUser onEnd={endSession} onEndUser={endSessionsOfUser} />
              )}
            </CardList>
            {pages > 1 && (
              <Pagination
                color="primary"
                count={pages}
                page={page + 1}
                onChange={(_event, chosen) => place.showPage(chosen - 1)}
                sx={{ alignSelf: 'center' }}
              />
            )}
          </Stack>
        )}
      </QueryContent>
      {confirmation}
    </>
  );
}
