/*
 * Draws one branch of the team hierarchy as a card and, by rendering itself for each subteam,
 * everything expanded below it. The handlers pass unchanged down the recursion, so all levels
 * share one expansion state and the same permissions. The buttons on a card report the team to the
 * page, which opens the dialogs. The style constants at the end draw the connecting lines purely
 * from how the lists are nested, so the markup and the selectors must change together.
 */
import AddIcon from '@mui/icons-material/Add';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Box, Card, Chip, Stack, Tooltip, Typography } from '@mui/material';
import { useId } from 'react';
import type { TeamRecord } from '../../../client/records/people/team';
import { formatNumberPtBr } from '../../../text/numbers';
import { ActionButton } from '../../core/widgets/ActionButton';
import { activeStatusChip } from '../../core/widgets/chips/activeStatus';
import type { TeamTreeNode } from '../shared/teamTree';
import { teamName } from './teamOptions';
import type { useExpandedTeams } from './useExpandedTeams';

export interface TeamTreeHandlers {
  /**
   * One instance serves the whole tree. Each item looks up its own id in it and toggles that id.
   */
  expandedTeams: ReturnType<typeof useExpandedTeams>;
  /**
   * Required, unlike the handlers below, so the chip with the user count is clickable on every
   * card.
   */
  onShowMembers: (team: TeamRecord) => void;
  /** Undefined if the user lacks the permission, like `onEdit` and `onRemove`. */
  onAdd?: (parent: TeamRecord) => void;
  onEdit?: (team: TeamRecord) => void;
  onRemove?: (team: TeamRecord) => void;
}

/** A team and, while expanded, its subteams. */
export function TeamTreeItem({ branch, ...handlers }: TeamTreeHandlers & { branch: TeamTreeNode }) {
  const { team, level, subteams } = branch;
  const { expandedTeams } = handlers;
  // Ties the card's group role to the visible team name, so that assistive technology can tell
  // apart the identical buttons of different cards.
  const nameId = useId();
  // An id can remain in the expanded set after the team has lost its last subteam. Checking the
  // length as well keeps such a team from showing an open arrow on a disabled button and rendering
  // an empty list.
  const isOpen = expandedTeams.has(team.id) && subteams.length > 0;

  // Subteams are mounted only while the branch is open. The nested `li` and `ul` elements are also
  // what the selectors in `ITEM` and `BRANCH` match.
  return (
    <Box component="li" sx={ITEM}>
      <Card
        variant="outlined"
        role="group"
        aria-labelledby={nameId}
        sx={{ ...CARD, bgcolor: team.ativo ? undefined : 'grey.200' }}
      >
        <ActionButton
          label={isOpen ? 'Recolher nó' : 'Expandir nó'}
          aria-expanded={isOpen}
          disabled={subteams.length === 0}
          onClick={() => expandedTeams.toggle(team.id)}
        >
          {isOpen ? <ExpandMoreIcon /> : <ChevronRightIcon />}
        </ActionButton>
        <Box sx={{ flex: { xs: '1 1 calc(100% - 56px)', sm: 1 }, minWidth: 0, py: 0.5 }}>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
            <Typography id={nameId} sx={{ fontWeight: 700, overflowWrap: 'anywhere', mr: 0.5 }}>
              {teamName(team)}
            </Typography>
            {level === 0 && <Chip size="small" color="primary" variant="outlined" label="Raiz" />}
            {activeStatusChip(team.ativo)}
            <Chip
              size="small"
              variant={subteams.length > 0 ? 'filled' : 'outlined'}
              label={`${subteams.length} subnó(s)`}
            />
          </Stack>
          {team.descricao && (
            <Typography variant="body2" color="textSecondary" sx={{ mt: 0.5, overflowWrap: 'anywhere' }}>
              {team.descricao}
            </Typography>
          )}
        </Box>
        <TeamActionButtons {...{ branch, handlers }} />
      </Card>
      {isOpen && (
        <Box component="ul" sx={BRANCH}>
          {subteams.map((next) => (
            <TeamTreeItem key={next.team.id} branch={next} {...handlers} />
          ))}
        </Box>
      )}
    </Box>
  );
}

/**
 * Leaves out each button whose handler is undefined. Removal differs: with the permission but a
 * reason against it, the button stays visible, disabled, with the reason as its tooltip.
 */
function TeamActionButtons({ branch, handlers }: { branch: TeamTreeNode; handlers: TeamTreeHandlers }) {
  const { team } = branch;
  const { onShowMembers, onAdd, onEdit, onRemove } = handlers;
  const memberCount = team.usuarios_vinculados_count;
  const refusal = teamRemovalRefusalText(branch);
  return (
    // the buttons wrap, as cards deep in the hierarchy are narrow on phones
    <Stack direction="row" sx={{ ml: 'auto', alignItems: 'center', justifyContent: 'end', flexWrap: 'wrap' }}>
      <Tooltip describeChild disableInteractive title="Ver usuários vinculados">
        <Chip
          size="small"
          color={memberCount > 0 ? 'warning' : undefined}
          variant={memberCount > 0 ? 'filled' : 'outlined'}
          label={`${formatNumberPtBr(memberCount)} usuário(s)`}
          onClick={() => onShowMembers(team)}
          sx={{ mr: 1 }}
        />
      </Tooltip>
      {onAdd && (
        <ActionButton label="Adicionar subnó" onClick={() => onAdd(team)}>
          <AddIcon />
        </ActionButton>
      )}
      {onEdit && (
        <ActionButton label="Editar nó" onClick={() => onEdit(team)}>
          <EditIcon />
        </ActionButton>
      )}
      {onRemove && (
        <ActionButton
          label="Excluir nó"
          tooltip={refusal}
          color="error"
          disabled={refusal !== undefined}
          onClick={() => onRemove(team)}
        >
          <DeleteIcon />
        </ActionButton>
      )}
    </Stack>
  );
}

/**
 * Users are checked before subteams, and one reason is shown at a time. A team with 2 users and 3
 * subteams first asks for the users to be moved, and once the count is 0, for the subteams.
 * Undefined means that the team can be removed.
 */
function teamRemovalRefusalText({ team, subteams }: TeamTreeNode): string | undefined {
  if (team.usuarios_vinculados_count > 0) return 'Remova ou mova os usuários antes de excluir este nó.';
  return subteams.length > 0 ? 'Remova ou mova os subnós antes de excluir.' : undefined;
}

/**
 * `& &` matches a branch list inside another one, so the root list stays flush left and each
 * deeper level is indented once more. The page uses the same style for the root list, which the
 * nesting depends on.
 */
export const BRANCH = { listStyle: 'none', m: 0, p: 0, '& &': { pl: { xs: 2, sm: 4 } } };

/**
 * On phones the card wraps: the text takes the full width less 56px, which leaves room for the
 * toggle beside it, and the action buttons move to the next row. From `sm` up, everything stays in
 * one row.
 */
const CARD = {
  display: 'flex',
  flexWrap: { xs: 'wrap', sm: 'nowrap' },
  alignItems: 'center',
  gap: 0.5,
  p: 0.5,
};

/** Pixels from the top of a card to the line from its parent team. */
const CONNECTOR_TOP = 30;
const LINE_LOOK = '2px solid #b4bcc6';
/**
 * A pseudo-element isn't drawn without `content`. The negative offsets place the line in the
 * indentation left of the card, and match the widths of 10 and 16 in `ITEM`, so that the
 * horizontal piece ends exactly at the card's edge.
 */
const LINE = { content: '""', position: 'absolute', left: { xs: -10, sm: -16 } };

/**
 * `li > ul > &` matches items within another item, so roots get no lines. `::before` is the
 * vertical line; it spans the item's full height including the top padding, so that the lines of
 * neighbouring items join. For the last item it stops after 30px, where `::after` branches off to
 * the card. The relative position anchors both pieces to the item.
 */
const ITEM = {
  position: 'relative',
  pt: 1,
  'li > ul > &::before': { ...LINE, top: 0, bottom: 0, borderLeft: LINE_LOOK },
  'li > ul > &:last-of-type::before': { bottom: 'auto', height: CONNECTOR_TOP },
  'li > ul > &::after': { ...LINE, top: CONNECTOR_TOP, width: { xs: 10, sm: 16 }, borderTop: LINE_LOOK },
};
