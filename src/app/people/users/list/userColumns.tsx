/*
 * Defines the columns of the user list. Each column has a plain text, and some add a cell that
 * shows the same facts as chips or styled text. Text and cell functions share their helpers, so
 * that a change to the wording reaches both. The column keys double as sort keys.
 */
import { Chip, Typography } from '@mui/material';
import type { PortalUser, UserSortKey } from '../../../../client/records/people/user';
import { textOrDash } from '../../../../text/cells';
import { createTextColumn, type GridColumn } from '../../../core/grid/columns/gridColumns';
import { activeStatusChip, activeStatusText } from '../../../core/widgets/chips/activeStatus';
import { teamPath } from '../../shared/teamPath';
import { getUserBlockDetails, isBlockedOnPlatform } from '../portalUser';

/**
 * The total can exceed the number of links in the summary, which replaces it if it is missing. A
 * total of 3 gives '3 vínculos', 1 gives the team's name, and 0 or a single link without a name
 * gives a dash.
 */
function teamsText(user: PortalUser): string {
  const links = user.vinculos_operacionais_resumo;
  const total = user.vinculos_operacionais_total ?? links.length;
  return total > 1 ? `${total} vínculos` : (total === 1 && links[0]?.nome) || '—';
}

/**
 * The chip has room for a number or one name, so the hint lists the path of each linked team on
 * its own line.
 */
function teamsCell(user: PortalUser) {
  const { vinculos_operacionais_resumo: links } = user;
  const text = teamsText(user);
  const paths = links.map((link) => teamPath(links, link)).join('\n');
  return (
    <Chip
      size="small"
      variant="outlined"
      label={text}
      data-hint={paths || 'Sem vínculo operacional ativo.'}
    />
  );
}

/**
 * A user can be active in the portal and still be blocked on the platform, so the text names both
 * states and says which one concerns the portal.
 */
function userStatusText(user: PortalUser): string {
  const text = activeStatusText(user.portal_ativo);
  return isBlockedOnPlatform(user) ? `${text} no portal - Bloqueado` : text;
}

function userStatusCell(user: PortalUser) {
  const isActive = user.portal_ativo;
  if (!isBlockedOnPlatform(user)) return activeStatusChip(isActive);
  return (
    <>
      {activeStatusChip(isActive, `${activeStatusText(isActive)} no portal`)}{' '}
      {blockedUserChip(user, 'Usuário bloqueado na plataforma.')}
    </>
  );
}

/**
 * `unexplained` is the hint for a block of which neither reason nor time is known.
 */
function blockedUserChip(user: PortalUser, unexplained: string) {
  const details = getUserBlockDetails(user).map(([label, text]) => `${label}: ${text}`);
  return <Chip size="small" color="error" label="Bloqueado" data-hint={details.join('\n') || unexplained} />;
}

const blockedStatusText = (user: PortalUser) => (isBlockedOnPlatform(user) ? 'Bloqueado' : 'Não bloqueado');

function blockedStatusCell(user: PortalUser) {
  if (isBlockedOnPlatform(user)) {
    return blockedUserChip(
      user,
      'Este usuário está bloqueado na plataforma e não consegue acessar o sistema.',
    );
  }
  return (
    <Typography component="span" variant="body2" color="textSecondary">
      {blockedStatusText(user)}
    </Typography>
  );
}

/**
 * Narrows the key so that a column that can't be sorted by fails to compile. `USER_COLUMNS` relies
 * on this when it copies `key` to `sortKey`.
 */
interface UserColumn extends GridColumn<PortalUser> {
  key: UserSortKey;
}

const COLUMNS: UserColumn[] = [
  {
    key: 'codigo_identificacao',
    label: 'Código',
    minWidth: 94,
    text: (user) => textOrDash(user.codigo_identificacao_local),
  },
  { ...createTextColumn('nome', 'Nome', 180), cell: ({ nome }) => <strong>{nome}</strong> },
  createTextColumn('email', 'E-mail', 200),
  createTextColumn('telefone', 'Telefone', 140),
  { key: 'estrutura', label: 'Estrutura', minWidth: 130, text: teamsText, cell: teamsCell },
  {
    key: 'ativo',
    label: 'Status no portal',
    minWidth: 156,
    text: userStatusText,
    cell: userStatusCell,
    wraps: true,
  },
  { key: 'bloqueio', label: 'Bloqueio', minWidth: 130, text: blockedStatusText, cell: blockedStatusCell },
];

export const USER_COLUMNS = COLUMNS.map((column) => ({ ...column, sortKey: column.key }));
