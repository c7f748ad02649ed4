/*
 * Defines the table columns for users in two sets, one for the whole platform and one for a
 * selected Portal. Small factories fill in what similar columns share, and name, email, status and
 * last access are defined once and used in both sets. A column has a text form and may add a cell
 * for richer display and a sortText where the order shouldn't follow the visible text. The Portal
 * columns read vinculo_portal, which may be absent.
 */
import { Chip } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { createTextColumn, type GridColumn } from '../../../core/grid/columns/gridColumns';
import { activeStatusChip, activeStatusText } from '../../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { blockedStatusChip, platformAccessChips } from '../identityChips';
import { blockedStatusText, platformAccessText } from '../identityTexts';

type Column = GridColumn<GlobalIdentity>;

/**
 * Uses the column's key as its sortKey as well, so renaming a key also changes what the list is
 * sorted by.
 */
const toSortableColumn = (column: Column): Column => ({ ...column, sortKey: column.key });

/**
 * The two sortNames are given in ascending, then descending order; dateTimeColumn follows the same
 * order.
 */
const countColumn = (key: string, label: string, getCount: (identity: GlobalIdentity) => number) =>
  toSortableColumn({
    key,
    label,
    minWidth: 172,
    align: 'right',
    text: (identity) => String(getCount(identity)),
    sortNames: [`${label} (menor primeiro)`, `${label} (maior primeiro)`],
  });

const dateTimeColumn = (key: string, label: string, getDate: (identity: GlobalIdentity) => string | null) =>
  toSortableColumn({
    key,
    label,
    minWidth: 150,
    text: (identity) => formatCellValue(getDate(identity), 'datetime'),
    // Sorting uses the date as received, not the formatted text, and a missing date becomes an
    // empty string.
    sortText: (identity) => getDate(identity) ?? '',
    sortNames: [`${label} (mais antigo primeiro)`, `${label} (mais recente primeiro)`],
  });

const name = toSortableColumn({
  ...createTextColumn('nome', 'Nome global', 220),
  // Replaces the display alone; the text form of createTextColumn stays in place.
  cell: ({ nome }) => <strong>{nome}</strong>,
});
const email = toSortableColumn(createTextColumn('email', 'E-mail', 240));
const lastAccess = dateTimeColumn('ultimoAcesso', 'Último acesso', ({ ultimo_login_em }) => ultimo_login_em);
const status = toSortableColumn({
  key: 'status',
  label: 'Bloqueio',
  minWidth: 190,
  text: blockedStatusText,
  // Sorts by the active or inactive wording although the column displays the block wording.
  sortText: ({ ativo }) => activeStatusText(ativo),
  cell: blockedStatusChip,
});

/** Columns while no Portal is selected. Stored column preferences refer to their keys. */
export const IDENTITY_COLUMNS: Column[] = [
  name,
  email,
  status,
  toSortableColumn({
    key: 'platformAccess',
    label: 'Acessos da plataforma',
    minWidth: 200,
    text: platformAccessText,
    cell: platformAccessChips,
  }),
  countColumn('portaisVinculados', 'Portais vinculados', ({ portais_vinculados }) => portais_vinculados),
  countColumn('portaisAtivos', 'Portais ativos', ({ portais_ativos }) => portais_ativos),
  lastAccess,
  dateTimeColumn('criadoEm', 'Criado em', ({ created_at }) => created_at),
  dateTimeColumn('atualizadoEm', 'Atualizado em', ({ updated_at }) => updated_at),
];

/** Columns while the list is filtered by a Portal. */
export const PORTAL_COLUMNS: Column[] = [
  name,
  email,
  status,
  toSortableColumn({
    key: 'situacaoLocal',
    label: 'Situação no Portal',
    minWidth: 160,
    // A missing link counts as inactive, because undefined === true is false. The chip below
    // applies the same test, so text and display can't disagree.
    text: ({ vinculo_portal: link }) => activeStatusText(link?.ativo === true),
    cell: ({ vinculo_portal: link }) => activeStatusChip(link?.ativo === true),
  }),
  toSortableColumn({
    key: 'codigo',
    label: 'Código',
    minWidth: 130,
    text: ({ vinculo_portal: link }) => textOrDash(link?.codigo_identificacao),
  }),
  toSortableColumn({
    key: 'perfis',
    label: 'Perfis no Portal',
    minWidth: 220,
    // An empty list joins to an empty string, which the dash then replaces; profileChips shows the
    // same dash.
    text: (identity) => profileLabels(identity).join(', ') || '—',
    cell: profileChips,
  }),
  toSortableColumn({
    key: 'origem',
    label: 'Origem do vínculo',
    minWidth: 160,
    text: ({ vinculo_portal: link }) => textOrDash(link?.origem),
  }),
  lastAccess,
];

/** Tells the list that the card already shows all columns. */
export const ALL_COLUMN_KEYS = [...IDENTITY_COLUMNS, ...PORTAL_COLUMNS].map(({ key }) => key);

/**
 * An inactive profile named Gestor becomes 'Gestor (inativo)', so its state is visible in plain
 * text too.
 */
const profileLabel = ({ nome, ativo }: { nome: string; ativo: boolean }) =>
  ativo ? nome : `${nome} (inativo)`;
const profileLabels = ({ vinculo_portal: link }: GlobalIdentity) => link?.perfis.map(profileLabel) ?? [];

/**
 * Has to stay a function declaration: PORTAL_COLUMNS refers to it while the module is still
 * loading, and a const defined down here wouldn't be initialised by then. The label helpers above
 * may be constants because they are called later.
 */
export function profileChips({ vinculo_portal: link }: GlobalIdentity) {
  // Covers both a missing link and a link without profiles.
  if (!link?.perfis.length) return '—';
  return (
    <ChipRow>
      {link.perfis.map((profile) => (
        <Chip
          key={profile.id}
          size="small"
          label={profileLabel(profile)}
          {...(profile.ativo && { variant: 'outlined', color: 'primary' })}
        />
      ))}
    </ChipRow>
  );
}
