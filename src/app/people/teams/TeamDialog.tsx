/*
 * Creates and edits teams in a single dialog, which works in three modes: editing when `team` is
 * set, adding below a fixed `parent`, and creating a root when both are absent. The record form
 * holds the values and errors, and its save callback turns the values into the `TeamSave` handed
 * to `onSave`. A new root also mounts a field that loads the users who can become its first
 * leader. The team list supplies the parent options and the path in the help text.
 */
import { TextField } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import type { ComponentProps } from 'react';
import { ApiClient } from '../../../client/apiClient';
import type { TeamRecord, TeamSave } from '../../../client/records/people/team';
import { userChoice } from '../../../client/records/people/user';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { cacheKeys } from '../../core/cacheKeys';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { SearchableSelect } from '../../core/widgets/forms/fields/SearchableSelect';
import { SwitchWithHelp } from '../../core/widgets/forms/fields/SwitchWithHelp';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { parentTeamOptions, teamPathText } from './teamOptions';
import type { TeamForm } from './useTeamActions';

interface TeamDialogProps extends TeamForm {
  teams: TeamRecord[];
  onClose: () => void;
  /**
   * Its result goes back through the form's save callback, so a promise returned here reaches the
   * form.
   */
  onSave: (values: TeamSave) => unknown;
}

export function TeamDialog({ team, parent, teams, onClose, onSave }: TeamDialogProps) {
  // A subteam or an existing team needs no first leader. This flag both makes `usuario_inicial_id`
  // compulsory and renders its field, so the two have to stay tied together, or the form would
  // demand a value that nobody can enter.
  const needsFirstLeader = !team && !parent;
  // The first argument holds the initial values, the second maps values to errors, with undefined
  // for a valid field. Missing texts and ids start as '' so that the inputs stay controlled. A
  // name of spaces counts as empty, as it is trimmed here and again on saving.
  const form = useRecordForm(
    {
      nome: team?.nome ?? '',
      descricao: team?.descricao ?? '',
      equipe_pai_id: parent?.id ?? team?.equipe_pai_id ?? '',
      ativo: team?.ativo ?? true,
      usuario_inicial_id: '',
    },
    ({ nome, usuario_inicial_id }) => ({
      nome: nome.trim() ? undefined : 'Obrigatório',
      usuario_inicial_id: needsFirstLeader && !usuario_inicial_id ? 'Obrigatório' : undefined,
    }),
  );
  const { equipe_pai_id, ativo } = form.values;
  // With a fixed parent, the select is disabled and needs just this one option to show its label.
  const parents = parent
    ? [{ value: parent.id, label: parent.nome || 'Nó pai' }]
    : parentTeamOptions(teams, team);

  function parentHelp() {
    const present = teams.find(({ id }) => id === team?.equipe_pai_id);
    // Applies if the current parent is in the list but the field's value matches no option, for
    // example after the field was cleared. The save callback then falls back to
    // `team.equipe_pai_id`, so an empty field doesn't turn a subteam into a root.
    if (present && !parents.some(({ value }) => value === equipe_pai_id)) {
      return `Sem outra escolha, o nó continua em “${teamPathText(teams, present)}”.`;
    }
    // A root has a null parent, which the form holds as ''. Without the same conversion here, an
    // unchanged root would show the warning about moving.
    if (!team || equipe_pai_id === (team.equipe_pai_id ?? '')) return undefined;
    return 'O nó muda de lugar com os seus subnós e usuários. Quem lidera acima do novo lugar passa a acompanhar o trabalho deles.';
  }

  // An empty description is saved as null. An empty `usuario_inicial_id` spreads nothing, so the
  // key is left out of the saved values altogether.
  return (
    <EditorDialog
      title={team ? 'Editar nó' : parent ? 'Novo subnó' : 'Novo nó raiz'}
      {...form.editor(({ nome, descricao, usuario_inicial_id, ...values }) =>
        onSave({
          nome: nome.trim(),
          descricao: descricao || null,
          ativo: values.ativo,
          equipe_pai_id: values.equipe_pai_id || team?.equipe_pai_id || null,
          ...(usuario_inicial_id && { usuario_inicial_id }),
        }),
      )}
      onClose={onClose}
    >
      <TextField {...form.field('nome')} fullWidth required label="Nome do nó" />
      <TextField {...form.field('descricao')} fullWidth multiline minRows={2} label="Descrição" />
      <SearchableSelect
        {...form.choice('equipe_pai_id', parentHelp())}
        label="Nó pai"
        options={parents}
        required={parent !== null}
        disabled={parent !== null}
      />
      <SwitchWithHelp
        {...form.flag('ativo')}
        label="Ativo"
        caption={
          ativo
            ? undefined
            : 'Um nó inativo não recebe novos usuários. Os que já estão nele continuam vinculados.'
        }
      />
      {needsFirstLeader && (
        <FirstTeamLeaderField
          {...form.choice('usuario_inicial_id', 'Quem você escolher passa a liderar o nó.')}
        />
      )}
    </EditorDialog>
  );
}

type Choice = Pick<
  ComponentProps<typeof SearchableSelect>,
  'name' | 'value' | 'error' | 'helperText' | 'onChange'
>;

/**
 * A component of its own, so that the users are requested when a root is being created and not for
 * the dialog's other modes.
 */
function FirstTeamLeaderField(choice: Choice) {
  // Extends the shared users key, so invalidating `cacheKeys.users` also refreshes this list.
  const people = useQuery({
    queryKey: [...cacheKeys.users, 'escolha'],
    queryFn: ({ signal }) => responseData(ApiClient.get('/usuarios', { signal }), list(userChoice)),
  });
  // A person is offered only if all three flags are true. Until the data arrives, or if loading
  // fails without earlier data, the options are empty and `QueryFailure` above the field can show
  // the error.
  return (
    <div>
      <QueryFailure query={people} sx={{ mb: 2 }} />
      <SearchableSelect
        {...choice}
        required
        // a click on the save button would save a leader whom the administrator hasn't seen yet
        choosesWhenLeft={false}
        clearsWhenLeft
        label="Usuário inicial (obrigatório para nó raiz)"
        placeholder="Selecione um usuário ativo..."
        loading={people.isLoading}
        options={(people.data ?? [])
          .filter(({ ativo, portal_ativo, usuario_ativo }) => ativo && portal_ativo && usuario_ativo)
          .map(({ id, nome, email }) => ({ value: id, label: `${nome} (${email})` }))}
      />
    </div>
  );
}
