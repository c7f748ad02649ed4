import { Chip } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { createTextColumn, type GridColumn } from '../../../core/grid/columns/gridColumns';
import { activeStatusChip, activeStatusText } from '../../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { blockChip, platformAccessChips } from '../identityChips';
import { blockText, platformAccessText } from '../identityTexts';

type Column = GridColumn<GlobalIdentity>;

const sortable = (column: Column): Column => ({ ...column, sortKey: column.key });

const count = (key: string, label: string, countIn: (identity: GlobalIdentity) => number) =>
  sortable({
    key,
    label,
    minWidth: 172,
    align: 'right',
    text: (identity) => String(countIn(identity)),
    sortNames: [`${label} (menor primeiro)`, `${label} (maior primeiro)`],
  });

const instant = (key: string, label: string, instantIn: (identity: GlobalIdentity) => string | null) =>
  sortable({
    key,
    label,
    minWidth: 150,
    text: (identity) => formatCellValue(instantIn(identity), 'datetime'),
    sortText: (identity) => instantIn(identity) ?? '',
    sortNames: [`${label} (mais antigo primeiro)`, `${label} (mais recente primeiro)`],
  });

const name = sortable({
  ...createTextColumn('nome', 'Nome global', 220),
  cell: ({ nome }) => <strong>{nome}</strong>,
});
const email = sortable(createTextColumn('email', 'E-mail', 240));
const lastVisit = instant('ultimoAcesso', 'Último acesso', ({ ultimo_login_em }) => ultimo_login_em);
const status = sortable({
  key: 'status',
  label: 'Bloqueio',
  minWidth: 190,
  text: blockText,
  sortText: ({ ativo }) => activeStatusText(ativo),
  cell: blockChip,
});

/** Columns while no Portal is selected. Stored column preferences refer to their keys. */
export const IDENTITY_COLUMNS: Column[] = [
  name,
  email,
  status,
  sortable({
    key: 'platformAccess',
    label: 'Acessos da plataforma',
    minWidth: 200,
    text: platformAccessText,
    cell: platformAccessChips,
  }),
  count('portaisVinculados', 'Portais vinculados', ({ portais_vinculados }) => portais_vinculados),
  count('portaisAtivos', 'Portais ativos', ({ portais_ativos }) => portais_ativos),
  lastVisit,
  instant('criadoEm', 'Criado em', ({ created_at }) => created_at),
  instant('atualizadoEm', 'Atualizado em', ({ updated_at }) => updated_at),
];

/** Columns while the list is filtered by a Portal. */
export const PORTAL_COLUMNS: Column[] = [
  name,
  email,
  status,
  sortable({
    key: 'situacaoLocal',
    label: 'Situação no Portal',
    minWidth: 160,
    text: ({ vinculo_portal: link }) => activeStatusText(link?.ativo === true),
    cell: ({ vinculo_portal: link }) => activeStatusChip(link?.ativo === true),
  }),
  sortable({
    key: 'codigo',
    label: 'Código',
    minWidth: 130,
    text: ({ vinculo_portal: link }) => textOrDash(link?.codigo_identificacao),
  }),
  sortable({
    key: 'perfis',
    label: 'Perfis no Portal',
    minWidth: 220,
    text: (identity) => profileTexts(identity).join(', ') || '—',
    cell: profileChips,
  }),
  sortable({
    key: 'origem',
    label: 'Origem do vínculo',
    minWidth: 160,
    text: ({ vinculo_portal: link }) => textOrDash(link?.origem),
  }),
  lastVisit,
];

/** Tells the list that the card already shows all columns. */
export const ALL_KEYS = [...IDENTITY_COLUMNS, ...PORTAL_COLUMNS].map(({ key }) => key);

const profileText = ({ nome, ativo }: { nome: string; ativo: boolean }) =>
  ativo ? nome : `${nome} (inativo)`;
const profileTexts = ({ vinculo_portal: link }: GlobalIdentity) => link?.perfis.map(profileText) ?? [];

export function profileChips({ vinculo_portal: link }: GlobalIdentity) {
  if (!link?.perfis.length) return '—';
  return (
    <ChipRow>
      {link.perfis.map((profile) => (
        <Chip
          key={profile.id}
          size="small"
          label={profileText(profile)}
          {...(profile.ativo && { variant: 'outlined', color: 'primary' })}
        />
      ))}
    </ChipRow>
  );
}
