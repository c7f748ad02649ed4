/*
 * Builds the columns of the Portal table from the Portals and the storage query. Sizes are looked
 * up by Portal id whenever a text is needed, so the table can be shown before they arrive. Columns
 * with a richer cell also have a plain text with the same information. The links column separates
 * the number of users, which leads to the filtered user list, from the other reasons against
 * removal.
 */
import { Chip, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { Link } from 'react-router';
import type { PlatformPortal, StorageUsage } from '../../../../client/records/people/platform';
import { formatCnpj } from '../../../../text/cnpj';
import { formatNumberPtBr } from '../../../../text/numbers';
import type { GridColumn } from '../../../core/grid/columns/gridColumns';
import { activeStatusColumn } from '../../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { formatByteSize } from './byteSize';

/**
 * An empty nome_fantasia falls back to nome as well, which ?? wouldn't do.
 */
export const portalDisplayName = ({ nome, nome_fantasia }: PlatformPortal) => nome_fantasia || nome;

/**
 * Reasons against removing a Portal are hidden if they contain this text, as a chip already shows the number of users.
 */
const USER_COUNT_TEXT = 'usuário(s) vinculado(s)';

export function portalColumns(
  usage: UseQueryResult<StorageUsage>,
  onShowUsers: () => void,
): GridColumn<PlatformPortal>[] {
  // The key is both the column's key and the field read from the Portal's usage entry, so it must
  // be a field of that entry.
  const size = (
    key: 'total_bytes' | 'media_bytes' | 'attachment_bytes',
    label: string,
    minWidth: number,
  ) => ({
    key,
    label,
    minWidth,
    wraps: true,
    // An ellipsis means that the sizes are loading, a dash that the query failed or has no entry
    // for this Portal. The entry is tested, not the number, so a Portal with 0 bytes shows “0 B”.
    text({ id }: PlatformPortal) {
      if (usage.isPending) return '…';
      const used = usage.data?.portals.find(({ empresa_id }) => empresa_id === id);
      return used ? formatByteSize(used[key]) : '—';
    },
  });
  return [
    {
      key: 'nome',
      label: 'Nome',
      minWidth: 130,
      wraps: true,
      // Holds both names even if they are equal, while the cell drops the second when it would
      // repeat the first.
      text: (portal) => `${portalDisplayName(portal)}\n${portal.nome}`,
      cell: (portal) => (
        <>
          <strong>{portalDisplayName(portal)}</strong>
          {portalDisplayName(portal) !== portal.nome && (
            <Typography component="div" variant="caption" color="textSecondary">
              {portal.nome}
            </Typography>
          )}
        </>
      ),
    },
    { key: 'cnpj', label: 'CNPJ', minWidth: 152, text: ({ cnpj }) => formatCnpj(cnpj) },
    activeStatusColumn(72),
    size('total_bytes', 'Armazenamento total', 128),
    size('media_bytes', 'Mídias / evidências', 92),
    size('attachment_bytes', 'Arquivos anexados', 88),
    {
      key: 'vinculos',
      label: 'Vínculos',
      minWidth: 230,
      wraps: true,
      text: (portal) => [userCountText(portal), ...otherReasonsAgainstRemoval(portal)].join(', '),
      // The link's empresa_id is the parameter that parseGlobalUserFilters reads, so the user list
      // opens filtered by this Portal.
      cell: (portal) => (
        <ChipRow>
          <Chip
            size="small"
            color="primary"
            variant="outlined"
            label={userCountText(portal)}
            component={Link}
            to={`/plataforma/identidades-globais?${new URLSearchParams({ empresa_id: portal.id })}`}
            clickable
            onClick={onShowUsers}
          />
          {otherReasonsAgainstRemoval(portal).map((reason) => (
            <Chip key={reason} size="small" label={reason} />
          ))}
        </ChipRow>
      ),
    },
  ];
}

const userCountText = ({ usuarios_vinculados_count: count }: PlatformPortal) =>
  `${formatNumberPtBr(count)} ${USER_COUNT_TEXT}`;

/**
 * Of “3 usuário(s) vinculado(s)” and “2 alvos” only the second remains. This relies on the server
 * using exactly the wording of USER_COUNT_TEXT, including upper and lower case; with another
 * wording the number of users would appear twice.
 */
const otherReasonsAgainstRemoval = ({ bloqueios_exclusao }: PlatformPortal) =>
  bloqueios_exclusao.filter((reason) => !reason.includes(USER_COUNT_TEXT));
