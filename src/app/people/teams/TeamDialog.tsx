import { TextField } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { TeamRecord, TeamSave } from '../../../client/records/people/team';
import type { UserChoice } from '../../../client/records/people/user';
import { cacheKeys } from '../../core/cacheKeys';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { FormFieldControl } from '../../core/widgets/forms/FormFieldControl';
import { SearchableSelect } from '../../core/widgets/forms/SearchableSelect';
import { useRecordForm } from '../../core/widgets/forms/useRecordForm';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { offeredParents, placeText } from './teamPlaces';
import type { TeamForm } from './useTeamChanges';

interface TeamDialogProps extends TeamForm {
  teams: TeamRecord[];
  onClose: () => void;
  onSave: (values: TeamSave) => unknown;
}

export function TeamDialog({ team, parent, teams, onClose, onSave }: TeamDialogProps) {
  const needsFirstPerson = !team && !parent;
  const form = useRecordForm(
    {
      nome: team?.nome ?? '',
      descricao: team?.descricao ?? '',
      equipe_pai_id: parent?.id ?? team?.equipe_pai_id ?? '',
      ativo: team?.ativo !== false,
      usuario_inicial_id: '',
    },
    ({ nome, usuario_inicial_id }) => ({
      nome: nome.trim() ? undefined : 'Obrigatório',
      usuario_inicial_id: needsFirstPerson && !usuario_inicial_id ? 'Obrigatório' : undefined,
    }),
  );
  const { equipe_pai_id, ativo } = form.values;
  const parents = parent
    ? [{ value: parent.id, label: parent.nome || 'Nó pai' }]
    : offeredParents(teams, team);

  function parentHelp() {
    const present = teams.find(({ id }) => id === team?.equipe_pai_id);
    if (present && !parents.some(({ value }) => value === equipe_pai_id)) {
      return `Sem outra escolha, o nó continua em “${placeText(teams, present)}”.`;
    }
    if (!team || equipe_pai_id === (team.equipe_pai_id ?? '')) return undefined;
    return 'O nó muda de lugar com os seus subnós e usuários. Quem lidera acima do novo lugar passa a acompanhar o trabalho deles.';
  }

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
      <div data-form-field="equipe_pai_id">
        <SearchableSelect
          label="Nó pai"
          options={parents}
          value={equipe_pai_id}
          onChange={(chosen) => form.change({ equipe_pai_id: chosen })}
          required={parent !== null}
          disabled={parent !== null}
          error={Boolean(form.errors.equipe_pai_id)}
          helperText={form.errors.equipe_pai_id || parentHelp()}
        />
      </div>
      <FormFieldControl
        field={{
          name: 'ativo',
          label: 'Ativo',
          type: 'boolean',
          helperText: ativo
            ? undefined
            : 'Um nó inativo não recebe novos usuários. Os que já estão nele continuam vinculados.',
        }}
        value={ativo}
        onChange={(value) => form.change({ ativo: value === true })}
      />
      {needsFirstPerson && (
        <FirstPersonField
          value={form.values.usuario_inicial_id}
          error={form.errors.usuario_inicial_id}
          onChange={(chosen) => form.change({ usuario_inicial_id: chosen })}
        />
      )}
    </EditorDialog>
  );
}

interface FirstPersonFieldProps {
  value: string;
  error?: string;
  onChange: (userId: string) => void;
}

function FirstPersonField({ value, error, onChange }: FirstPersonFieldProps) {
  const people = useQuery({
    queryKey: [...cacheKeys.users, 'escolha'],
    queryFn: ({ signal }) => dataOf<UserChoice[]>(ApiClient.get('/usuarios', { signal })),
  });
  return (
    <div data-form-field="usuario_inicial_id">
      <QueryFailure query={people} sx={{ mb: 2 }} />
      <SearchableSelect
        required
        label="Usuário inicial (obrigatório para nó raiz)"
        placeholder="Selecione um usuário ativo..."
        loading={people.isLoading}
        options={(people.data ?? [])
          .filter((person) => person.ativo && person.portal_ativo && person.usuario_ativo)
          .map(({ id, nome, email }) => ({ value: id, label: `${nome} (${email})` }))}
        value={value}
        onChange={onChange}
        error={Boolean(error)}
        helperText={error || 'Quem você escolher passa a liderar o nó.'}
      />
    </div>
  );
}
