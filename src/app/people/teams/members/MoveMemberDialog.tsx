/*
 * Asks for the destination of one member and hands the move to the caller. The chosen id is the
 * dialog's entire state; the destination record is derived from it for the help text and for
 * enabling the save button. The dialog closes itself after a successful move.
 */
import { Typography } from '@mui/material';
import { useState } from 'react';
import type { TeamMember, TeamRecord } from '../../../../client/records/people/team';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { teamOptions, teamPathText } from '../teamOptions';

interface MoveMemberDialogProps {
  member: TeamMember;
  team: TeamRecord;
  teams: TeamRecord[];
  onClose: () => void;
  onMove: (member: TeamMember, destinationId: string) => Promise<void>;
}

export function MoveMemberDialog({ member, team, teams, onClose, onMove }: MoveMemberDialogProps) {
  // An empty string means that nothing has been chosen yet.
  const [chosenId, setChosenId] = useState('');
  const isShown = useIsMounted();
  // Looked up on every render, so saving is disabled again if the chosen team disappears from the
  // list.
  const destination = teams.find(({ id }) => id === chosenId);
  return (
    <EditorDialog
      title="Mover para outra equipe"
      canSave={destination !== undefined}
      saveText="Confirmar"
      busyText="Movendo..."
      onSave={async () => {
        // If the move is rejected, the next line isn't reached and the dialog stays open with the
        // choice intact.
        await onMove(member, chosenId);
        // The dialog may have been closed during the request. Calling `onClose` then could shut
        // one that has since been opened for another member.
        if (isShown()) onClose();
      }}
      onClose={onClose}
    >
      <Typography sx={{ overflowWrap: 'anywhere' }}>
        Selecione a equipe de destino para mover <strong data-subject>{member.nome}</strong> (origem:{' '}
        {teamPathText(teams, team)}).
      </Typography>
      <SearchableSelect
        label="Equipe de destino"
        options={teamOptions(teams, (id) => id !== team.id)}
        value={chosenId}
        onChange={setChosenId}
        emptyText="Nenhuma outra equipe ativa."
        helperText={
          destination &&
          `Em ${teamPathText(teams, destination)}, quem lidera passa a acompanhar o trabalho deste usuário. Quem lidera na origem deixa de acompanhá-lo.`
        }
      />
    </EditorDialog>
  );
}
