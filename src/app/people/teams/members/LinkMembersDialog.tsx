/*
 * Lets an administrator pick users from a filtered, server-paged list and link them to a team in
 * one request to the caller. Filters feed the list, the list feeds the table, and the table
 * reports ticks to the row selection, whose ids go to `onLink`. Users who can't be linked remain
 * visible with the reason, which comes from the same texts the columns use. The dialog stays open
 * after linking, so that more users can be added.
 */
import { Chip, Stack, Typography } from '@mui/material';
import { apiPath } from '../../../../client/apiPath';
import { type TeamCandidate, type TeamRecord, teamCandidate } from '../../../../client/records/people/team';
import { textOrDash } from '../../../../text/cells';
import { countText } from '../../../../text/numbers';
import { cacheKeys } from '../../../core/cacheKeys';
import { createTextColumn, type GridColumn } from '../../../core/grid/columns/gridColumns';
import type { ChoiceFilter } from '../../../core/grid/filters/filterDefinitions';
import { ToolbarFilters } from '../../../core/grid/filters/ToolbarFilters';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ListDialog } from '../../../core/grid/ListDialog';
import { useServerPagedList } from '../../../core/grid/lists/useServerPagedList';
import { RecordTableOrCards } from '../../../core/grid/RecordTableOrCards';
import { useRowSelection } from '../../../core/grid/table/useRowSelection';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import {
  currentTeamText,
  memberLinkRefusalText,
  memberRoleLabel,
  memberStatusChipProps,
} from './memberTexts';

interface LinkMembersDialogProps {
  team: TeamRecord;
  /**
   * The team's path as display text. The caller builds it, as this dialog doesn't receive the full
   * list of teams.
   */
  place: string;
  onClose: () => void;
  /**
   * Receives all selected ids at once. The promise has to settle only when linking is finished,
   * since the busy state lasts as long as it does.
   */
  onLink: (userIds: string[]) => Promise<void>;
}

/** Adds users to the team, selected on any number of pages. */
export function LinkMembersDialog({ team, place, onClose, onLink }: LinkMembersDialogProps) {
  const filters = useGridFilters(FILTERS);
  // The key starts with the shared teams key, so invalidating the teams also refreshes the
  // candidates. The team's id keeps the lists of different teams apart in the cache.
  const list = useServerPagedList({
    endpoint: apiPath`/equipes/${team.id}/usuarios-disponiveis`,
    row: teamCandidate,
    queryKey: [...cacheKeys.teams, team.id, 'usuarios-disponiveis'],
    filters,
    // the server may not know other sizes
    pageSizes: [20],
  });
  // `refusalOf` returns a text for a user who can't be linked and null for one who can, for
  // example a text for anyone who is already in a team.
  const selection = useRowSelection<TeamCandidate>({
    labelOf: ({ nome }) => `Selecionar ${nome}`,
    pageLabel: 'Selecionar todos os usuários da página',
    refusalOf: memberLinkRefusalText,
  });
  // The same `busy` flag goes to the dialog and to its confirm button, so both reflect a running
  // request.
  const { busy, run } = useBusyAction();
  // The count of ids drives the button's label and disabled state, the footer and the chip. With 3
  // ids the button reads "Vincular selecionados (3)", and with none it is disabled.
  const { ids, clear } = selection;

  return (
    <ListDialog
      title="Vincular usuário"
      maxWidth="lg"
      closeText="Fechar"
      list={{ ...list, pagerWords: PAGER_WORDS }}
      busy={busy}
      confirmation={{
        label: ids.length > 0 ? `Vincular selecionados (${ids.length})` : 'Vincular selecionados',
        disabled: ids.length === 0,
        loading: busy,
        busyText: 'Vinculando...',
        // Clears the selection only if `run` resolves to a truthy value. After a falsy result the
        // ticks remain, so the user can try again without searching for the same people once more.
        onClick: async () => (await run(() => onLink(ids))) && clear(),
      }}
      footer={
        ids.length > 0 && (
          <Typography variant="body2" sx={{ flex: { xs: '1 1 100%', sm: 1 }, mb: { xs: 1, sm: 0 } }}>
            {ids.length} usuário(s) selecionado(s)
          </Typography>
        )
      }
      onClose={onClose}
    >
      <Typography sx={{ mb: 1.5, overflowWrap: 'anywhere' }}>
        Busque um usuário já cadastrado para vincular ao nó “<span data-subject>{place}</span>”.
      </Typography>
      <GridToolbar
        filters={filters}
        field={{ label: 'Busca' }}
        placeholder="Buscar por Código, nome, e-mail ou estrutura..."
      >
        <ToolbarFilters filters={filters} />
      </GridToolbar>
      <QueryContent query={list.query} loadingText="Carregando usuários...">
        {() => (
          <>
            <Stack direction="row" useFlexGap spacing={1.5} sx={COUNT_ROW}>
              <Typography variant="body2" role="status">
                {countText(list.total, 'usuário encontrado', 'usuários encontrados')}
              </Typography>
              {ids.length > 0 && (
                <Chip color="primary" label={`${ids.length} selecionado(s)`} onDelete={clear} />
              )}
              {list.query.isFetching && <Typography variant="caption">Atualizando...</Typography>}
            </Stack>
            <RecordTableOrCards
              label="Usuários do Portal"
              list={list}
              columns={{ visible: COLUMNS }}
              titleKey="nome"
              rowKey={({ id }) => id}
              selection={selection}
              selectsOnPress
              emptyText="Nenhum usuário encontrado para os filtros atuais."
            />
          </>
        )}
      </QueryContent>
    </ListDialog>
  );
}

/**
 * Replaces the pager's wording, for example "Página 2 de 7".
 */
const PAGER_WORDS = { place: (page: number, pages: number) => `Página ${page} de ${pages}` };

/** Reserves the height of the chip for selected users, so that the list doesn't move. */
const COUNT_ROW = { flexWrap: 'wrap', alignItems: 'center', minHeight: { xs: 44, md: 32 }, mb: 1 };

/**
 * The list starts with active users, whether linked or not, so a search also finds people who are
 * already in a team and shows where. `satisfies` checks each filter against its type but keeps the
 * literal types, which a plain annotation would widen.
 */
const FILTERS = {
  situacao: {
    type: 'choice',
    label: 'Situação',
    initial: 'ATIVOS',
    options: [
      { value: 'ATIVOS', label: 'Ativos' },
      { value: 'INATIVOS', label: 'Inativos' },
      { value: 'BLOQUEADOS', label: 'Bloqueados' },
      { value: 'TODOS', label: 'Todos' },
    ],
  } satisfies ChoiceFilter,
  vinculo: {
    type: 'choice',
    label: 'Vínculo',
    initial: 'TODOS',
    options: [
      { value: 'TODOS', label: 'Todos' },
      { value: 'DISPONIVEIS', label: 'Disponíveis para vincular' },
      { value: 'ASSOCIADOS', label: 'Já associados' },
    ],
  } satisfies ChoiceFilter,
};

/** Cuts off long texts in the table. Cards wrap them. */
const ELLIPSIS = { overflow: 'hidden', textOverflow: 'ellipsis' };

/**
 * Where a column has both, `text` is the plain string and `cell` the formatted version. They draw
 * on the same helpers and should change together, so that they don't tell different things about a
 * user.
 */
const COLUMNS: GridColumn<TeamCandidate>[] = [
  {
    key: 'codigo',
    label: 'Código',
    minWidth: 90,
    text: (person) => textOrDash(person.codigo_identificacao_local),
  },
  {
    key: 'nome',
    label: 'Nome',
    minWidth: 400,
    // `currentTeamText` returns '' for a user in no team. The filter drops it, so that the text
    // has no trailing line break. A linked user gets a second line such as "Associado a Loja 2".
    text: (person) => [person.nome, currentTeamText(person)].filter(Boolean).join('\n'),
    cell: (person) => (
      <>
        <strong>{person.nome}</strong>
        <Typography component="div" variant="caption" color="textSecondary" sx={ELLIPSIS}>
          {currentTeamText(person)}
        </Typography>
      </>
    ),
  },
  createTextColumn('email', 'E-mail', 220),
  { key: 'tipo', label: 'Tipo', minWidth: 110, text: memberRoleLabel },
  {
    key: 'situacao',
    label: 'Situação',
    minWidth: 200,
    // Takes the label from the chip's own props, so a label sent by the server shows up here as
    // well.
    text: (person) => memberStatusChipProps(person).label,
    // The second chip doesn't depend on the status: an active user can carry it too. Its condition
    // is the one by which `memberLinkRefusalText` refuses users who are already in a team.
    cell: (person) => (
      <>
        <Chip size="small" {...memberStatusChipProps(person)} />{' '}
        {person.vinculos_operacionais_total > 0 && <Chip size="small" color="warning" label="Já associado" />}
      </>
    ),
  },
];
