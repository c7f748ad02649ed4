/*
 * Shows one imported action with a select for its target form, a checkbox to confirm the link and,
 * if the rule demands a specific user, a select for the assignee. The card holds no state: each
 * change builds a new mapping for `onChange`, and the parent passes it back as `mapping`. Both
 * selects build it with helpers of `packageMappings`, which withdraw a confirmation that no longer
 * fits.
 */
import { Checkbox, FormControlLabel, Paper, Stack, Typography } from '@mui/material';
import type { ReferenceOptions } from '../../../../form/authoring/automationOptions';
import type { ActionMapping, PackageAction } from '../../../../form/authoring/formPackage';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import { assigneeRuleSummaries, filterUsersAllowedForForm } from '../../assigneeRules';
import {
  assignFormToImportedAction,
  assignUserToImportedAction,
  canConfirmMapping,
} from '../packageMappings';

interface ActionMappingCardProps {
  action: PackageAction;
  mapping: ActionMapping;
  options: ReferenceOptions;
  words: PortalWords;
  /**
   * Receives the complete mapping and not just the changed fields, as the parent replaces the
   * entry with the same `ordem` by it.
   */
  onChange: (mapping: ActionMapping) => void;
}

/** Lets the user confirm the form and assignee for the executions that an imported action creates. */
export function ActionMappingCard(props: ActionMappingCardProps) {
  // The checkbox stays disabled until `canConfirmMapping` agrees: with the rule
  // USUARIO_ESPECIFICO, a form without a user is not enough, while for other rules the form
  // suffices. Leaving an action unconfirmed is allowed.
  const { action, mapping, options, words, onChange } = props;
  // Either part can be empty, so empty ones are filtered out before joining. Code F1 without a
  // name gives "F1" and no stray dash, and two empty parts give "Não especificado".
  const { codigo, nome } = action.formularioSugerido;
  // A missing form or user becomes an empty string, which the selects use for "nothing chosen". In
  // the other direction, the helpers turn an empty id back into a missing field.
  const { formulario_destino_id: formId = '', designado_usuario_id: userId = '' } = mapping;
  return (
    <Paper variant="outlined" sx={{ p: 2 }}>
      <Stack spacing={1.5}>
        <div>
          <Typography variant="overline">
            Ação #{action.ordem} — criar {words.execution}
          </Typography>
          <Typography>
            Formulário sugerido:{' '}
            <strong>{[codigo, nome].filter(Boolean).join(' — ') || 'Não especificado'}</strong>
          </Typography>
          {action.designadoRegra && <Typography>Designado: {formatAssignee(action, words)}</Typography>}
        </div>
        <SearchableSelect
          label="Formulário destino no Portal"
          placeholder="Nenhum formulário vinculado"
          options={options.formularios.map(({ id, codigo, nome }) => ({
            value: id,
            label: `${codigo} — ${nome}`,
          }))}
          value={formId}
          onChange={(id) => onChange(assignFormToImportedAction(mapping, id, options.usuarios))}
        />
        <FormControlLabel
          label="Confirmar vínculo"
          disabled={!canConfirmMapping(action, mapping)}
          control={
            <Checkbox
              checked={mapping.confirmado}
              onChange={(_event, confirmado) => onChange({ ...mapping, confirmado })}
            />
          }
        />
        {action.designadoRegra === 'USUARIO_ESPECIFICO' && (
          <SearchableSelect
            label="Usuário específico"
            placeholder="Selecione o usuário"
            options={filterUsersAllowedForForm(options.usuarios, formId).map(
              ({ id, identificacao_label, nome }) => ({
                value: id,
                label: identificacao_label || nome,
              }),
            )}
            value={userId}
            onChange={(id) => onChange(assignUserToImportedAction(mapping, id))}
          />
        )}
        {!mapping.confirmado && (
          <Typography variant="caption" color="warning">
            A automação será importada inativa até que a vinculação seja configurada manualmente.
          </Typography>
        )}
      </Stack>
    </Paper>
  );
}

/**
 * Describes the assignee by the first text that isn't empty: the summary of the rule, the label of
 * the candidate, the name of the suggested user, or else a note that no user was found.
 */
function formatAssignee(action: PackageAction, words: PortalWords): string {
  const { designadoRegra, designadoCandidato, designadoUsuarioSugerido } = action;
  // The wider type makes a lookup possibly undefined, so that a rule without a summary falls
  // through to the names instead of failing.
  const rules: Partial<Record<string, Record<'full', string>>> = assigneeRuleSummaries(words);
  return (
    rules[designadoRegra]?.full ||
    designadoCandidato.identificacao_label ||
    designadoUsuarioSugerido.nome ||
    'usuário específico não localizado'
  );
}
