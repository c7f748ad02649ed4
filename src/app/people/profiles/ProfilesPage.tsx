/*
 * Lists the access profiles and opens the dialogs to create, edit or inspect them. The status
 * filter is applied by the server and is part of the query key, while the text search runs in the
 * browser over the rows received. Row actions hand a profile to useProfileActions, whose state
 * decides which dialog is shown. Permissions of the signed-in user decide which buttons appear.
 */
import AddIcon from '@mui/icons-material/Add';
import EditIcon from '@mui/icons-material/Edit';
import FilterAltOffIcon from '@mui/icons-material/FilterAltOff';
import GroupIcon from '@mui/icons-material/Group';
import KeyIcon from '@mui/icons-material/Key';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { Chip, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type AccessProfile, accessProfile } from '../../../client/records/people/accessProfile';
import { responseData } from '../../../client/responses';
import { list as listOf } from '../../../text/data/schema';
import { createTextSearch } from '../../../text/textSearch';
import { cacheKeys } from '../../core/cacheKeys';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { ChoiceFilter } from '../../core/grid/filters/filterDefinitions';
import { ToolbarFilters } from '../../core/grid/filters/ToolbarFilters';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { useClientSideList } from '../../core/grid/lists/useClientSideList';
import { RecordTableOrCards } from '../../core/grid/RecordTableOrCards';
import { useAuth } from '../../core/session/authContext';
import { ActionButton } from '../../core/widgets/ActionButton';
import { activeStatusColumn } from '../../core/widgets/chips/activeStatus';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { ProfileDialog } from './ProfileDialog';
import { ProfilePermissionsDialog } from './ProfilePermissionsDialog';
import { useProfileActions } from './useProfileActions';

/** Access profiles: named sets of permissions that are assigned to users. */
export function ProfilesPage() {
  const { hasPermission } = useAuth();
  const navigate = useNavigate();
  const filters = useGridFilters(FILTERS);
  const { status } = filters.values;
  // With the status in the key, each filter choice has its own cache entry and changing it starts
  // a fetch. The shared prefix comes first, so that invalidating cacheKeys.profiles reaches all
  // statuses.
  const query = useQuery({
    queryKey: [...cacheKeys.profiles, status],
    // Passing the signal on lets the request be aborted when the query is cancelled, for example
    // because the status changed.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/perfis', { params: { status }, signal }), listOf(accessProfile)),
  });
  // Unpaged, since the response already holds all the rows that are searched and shown.
  const list = useClientSideList({ query, filters, find: findProfile, isPaged: false });
  const records = useProfileActions();
  const { permissionsDialog } = records;
  // Without it a row offers only its users. The false entries it leaves among the row actions
  // stand for actions that aren't available.
  const mayEdit = hasPermission('PERFIS_EDITAR');

  // The dialogs sit outside QueryContent, so they don't depend on whether the list is loading or
  // has failed. An edited entry whose record is null opens ProfileDialog for a new profile, so the
  // condition tests the entry and not the record.
  return (
    <GridPage>
      <PageHeader
        title="Perfis de acesso"
        subtitle="Crie perfis personalizados e defina permissões para associar aos usuários"
      />
      <GridToolbar filters={filters} placeholder="Buscar por nome ou descrição">
        {hasPermission('PERFIS_CRIAR') && (
          <ActionButton label="Novo perfil" onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        <ToolbarFilters filters={filters} />
        {filters.activeCount > 0 && (
          <ActionButton label="Limpar filtros e restaurar padrão" onClick={filters.reset}>
            <FilterAltOffIcon />
          </ActionButton>
        )}
      </GridToolbar>
      <QueryContent query={query} loadingText="Carregando perfis...">
        {() => (
          <RecordTableOrCards
            label="Perfis de acesso"
            list={list}
            columns={{ visible: COLUMNS }}
            actionsWidth={132}
            rowKey={({ id }) => id}
            rowActions={(profile) => [
              mayEdit && {
                label: `${profile.ativo ? 'Editar' : 'Consultar'} perfil de acesso`,
                word: profile.ativo ? 'Editar' : 'Consultar',
                icon: profile.ativo ? EditIcon : VisibilityIcon,
                // Used for inactive profiles too: only the label and icon change here, and
                // ProfileDialog itself locks the fields.
                onClick: () => records.edit(profile),
              },
              mayEdit && {
                label: profile.ativo ? 'Gerenciar permissões' : 'Consultar permissões',
                word: 'Permissões',
                icon: KeyIcon,
                // Also opens for inactive or protected profiles, which ProfilePermissionsDialog
                // shows read-only.
                onClick: () => records.openPermissions(profile),
              },
              {
                label: 'Gerenciar usuários vinculados',
                word: 'Usuários',
                icon: GroupIcon,
                // Goes to another page of the app, with no request sent from here. It needs no
                // edit permission.
                onClick: () => navigate(apiPath`/perfis/${profile.id}/usuarios`),
              },
            ]}
            emptyText={EMPTY_TEXTS[status] ?? EMPTY_TEXTS.TODOS}
          />
        )}
      </QueryContent>
      {records.edited && (
        <ProfileDialog
          profile={records.edited.record}
          onClose={records.close}
          onSave={records.save}
          onToggleActive={records.toggleActive}
        />
      )}
      {permissionsDialog && (
        <ProfilePermissionsDialog
          profile={permissionsDialog.profile}
          onClose={records.closePermissions}
          onSave={records.grant}
        />
      )}
      {records.confirmation}
    </GridPage>
  );
}

const FILTERS = {
  status: {
    type: 'choice',
    label: 'Status',
    initial: 'ATIVO',
    options: [
      { value: 'ATIVO', label: 'Ativo' },
      { value: 'INATIVO', label: 'Inativo' },
      { value: 'TODOS', label: 'Ativo e Inativo' },
    ],
  } satisfies ChoiceFilter,
};

const EMPTY_TEXTS: Readonly<Record<string, string>> = {
  ATIVO: 'Nenhum perfil ativo encontrado.',
  INATIVO: 'Nenhum perfil inativo encontrado.',
  TODOS: 'Nenhum perfil encontrado com os filtros aplicados.',
};

/**
 * Searches the raw description, not the placeholder that the table shows for an empty one.
 */
const findProfile = createTextSearch(({ nome, descricao }: AccessProfile) => [nome, descricao]);

/**
 * Serves both the text and the cell of the column, so the two always agree. An empty string gets
 * the placeholder as well as null.
 */
const descriptionOf = ({ descricao }: AccessProfile) => descricao || 'Sem descrição';

/**
 * For active profiles the colour is undefined, so the text keeps that of its surroundings.
 */
const greyTextIfInactive = ({ ativo }: AccessProfile, text: string) => (
  <Typography component="span" variant="inherit" color={ativo ? undefined : 'textSecondary'}>
    {text}
  </Typography>
);

const COLUMNS: GridColumn<AccessProfile>[] = [
  {
    key: 'nome',
    label: 'Nome',
    minWidth: 260,
    text: ({ nome }) => nome,
    // The chip is only in the cell: the column's text remains the bare name.
    cell: (profile) => (
      <>
        <strong>{greyTextIfInactive(profile, profile.nome)}</strong>{' '}
        {profile.protegido && <Chip size="small" variant="outlined" label="Protegido" />}
      </>
    ),
  },
  {
    key: 'descricao',
    label: 'Descrição',
    minWidth: 280,
    text: descriptionOf,
    cell: (profile) => greyTextIfInactive(profile, descriptionOf(profile)),
  },
  activeStatusColumn(110),
];
