/*
 * Shows the members of a team and starts moving, unlinking and linking them. The rows come from a
 * query of their own, and the changes go through `useTeamMemberActions`, which also supplies the
 * confirmation rendered at the end. Local state decides whether the move or the link dialog lies
 * on top. Permissions decide which actions exist at all, while refusals disable an action for a
 * particular member and explain why.
 */
import LinkOffIcon from '@mui/icons-material/LinkOff';
import PersonAddIcon from '@mui/icons-material/PersonAdd';
import SwapHorizIcon from '@mui/icons-material/SwapHoriz';
import { Button, DialogActions, DialogContent, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { TeamMember, TeamRecord } from '../../../../client/records/people/team';
import { textOrDash } from '../../../../text/cells';
import { createTextColumn, type GridColumn } from '../../../core/grid/columns/gridColumns';
import { RecordTableOrCards } from '../../../core/grid/RecordTableOrCards';
import type { RowAction } from '../../../core/grid/table/RowActions';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { useAuth } from '../../../core/session/authContext';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { activeStatusColumn } from '../../../core/widgets/chips/activeStatus';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { teamPathText } from '../teamOptions';
import { LinkMembersDialog } from './LinkMembersDialog';
import { MoveMemberDialog } from './MoveMemberDialog';
import { memberRemovalRefusalText, memberRoleLabel, OWN_MEMBERSHIP_REFUSAL } from './memberTexts';
import { loadTeamMembers, teamMembersQueryKey, useTeamMemberActions } from './useTeamMemberActions';

interface TeamMembersDialogProps {
  team: TeamRecord;
  /**
   * All teams of the hierarchy, needed to spell out the path of this team and to offer
   * destinations for a move.
   */
  teams: TeamRecord[];
  onClose: () => void;
}

export function TeamMembersDialog({ team, teams, onClose }: TeamMembersDialogProps) {
  const { session, hasPermission } = useAuth();
  const words = usePortalWords();
  const isPhone = useIsPhoneWidth();
  // The key contains the team's id, so every team has its own cached list. The key and the loader
  // come from the module of the member actions, which keeps reading and changing the list in one
  // place.
  const members = useQuery({
    queryKey: teamMembersQueryKey(team.id),
    queryFn: ({ signal }) => loadTeamMembers(team.id, signal),
  });
  const actions = useTeamMemberActions(team);
  // The member being moved, which also serves as the flag for the open dialog: null means closed.
  const [moving, setMoving] = useState<TeamMember | null>(null);
  const [isLinking, setIsLinking] = useState(false);
  // Covers moving as well as linking. Someone who may only unlink sees neither "Mover" nor the
  // button for adding users.
  const mayLink = hasPermission('EQUIPES_VINCULAR_USUARIOS');
  const mayUnlink = hasPermission('EQUIPES_DESVINCULAR_USUARIOS');

  // Builds the buttons of one row, with false in place of an action the user has no permission
  // for. Being responsible for targets blocks unlinking but not moving, as a moved member still
  // has a team.
  function actionsOn(member: TeamMember): (RowAction | false)[] {
    // Users can neither move nor unlink themselves, so this refusal goes to both actions.
    const own = member.id === session?.user.id ? OWN_MEMBERSHIP_REFUSAL : null;
    // The own-membership reason wins, and the check for targets runs only for other members. For a
    // colleague who holds 3 targets, `own` is null and `held` has the text: "Mover" works and
    // "Desvincular" is disabled.
    const held = own ?? memberRemovalRefusalText(member, words);
    // The label carries the reason or the member's name, so that the button makes sense when read
    // out alone. `word` stays the same in both cases.
    return [
      mayLink && {
        label: own ? `Mover indisponível. ${own}` : `Mover ${member.nome}`,
        word: 'Mover',
        refusal: own,
        icon: SwapHorizIcon,
        onClick: () => setMoving(member),
      },
      mayUnlink && {
        label: held ? `Desvincular indisponível. ${held}` : `Desvincular ${member.nome}`,
        word: 'Desvincular',
        refusal: held,
        icon: LinkOffIcon,
        color: 'warning',
        onClick: () => actions.unlink(member),
      },
    ];
  }

  // The move and link dialogs are siblings of the members dialog, not its children. It remains
  // open beneath them, and closing one returns the user to the list. If both permissions are
  // missing, `rowActions` is undefined instead of a function that yields nothing but false.
  return (
    <>
      <BaseDialog open fullWidth maxWidth="lg" fullScreen={isPhone} onClose={onClose}>
        <DialogTitleWithClose onClose={onClose}>Usuários vinculados</DialogTitleWithClose>
        <DialogContent>
          <Typography color="textSecondary" sx={{ mb: 2, overflowWrap: 'anywhere' }}>
            {teamPathText(teams, team)}
          </Typography>
          <QueryContent query={members} loadingText="Carregando usuários...">
            {(rows) => (
              <RecordTableOrCards
                label="Usuários vinculados"
                list={{ rows }}
                columns={{ visible: COLUMNS }}
                titleKey="nome"
                rowKey={({ id }) => id}
                rowActions={mayLink || mayUnlink ? actionsOn : undefined}
                actionsLast
                actionsInWords
                actionsWidth={232}
                maxHeight="55dvh"
                emptyText="Nenhum usuário vinculado a este nó."
              />
            )}
          </QueryContent>
        </DialogContent>
        <DialogActions>
          {mayLink && (
            <Button startIcon={<PersonAddIcon />} onClick={() => setIsLinking(true)}>
              Vincular usuário
            </Button>
          )}
          <Button onClick={onClose}>Fechar</Button>
        </DialogActions>
      </BaseDialog>
      {moving && (
        <MoveMemberDialog
          member={moving}
          team={team}
          teams={teams}
          onClose={() => setMoving(null)}
          onMove={actions.move}
        />
      )}
      {isLinking && (
        <LinkMembersDialog
          team={team}
          place={teamPathText(teams, team)}
          onClose={() => setIsLinking(false)}
          onLink={actions.link}
        />
      )}
      {actions.confirmation}
    </>
  );
}

/**
 * Defined outside the component, so the table receives the same array on each render.
 */
const COLUMNS: GridColumn<TeamMember>[] = [
  {
    key: 'codigo',
    label: 'Código no portal',
    minWidth: 140,
    text: (member) => textOrDash(member.codigo_identificacao_local),
  },
  createTextColumn('nome', 'Nome', 220),
  createTextColumn('email', 'E-mail', 240),
  { key: 'tipo', label: 'Tipo', minWidth: 130, text: memberRoleLabel },
  activeStatusColumn(100),
];
