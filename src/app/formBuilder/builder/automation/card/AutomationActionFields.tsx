/*
 * Lets the user edit what an action does and when. The type is chosen first, and the fields that
 * follow depend on it, ending with the condition fields, which are shown for each type. Nothing is
 * stored here: a field takes its value from the action and hands a changed copy to onChange, and
 * the parent renders the result.
 */
import { Typography } from '@mui/material';
import { inflect, phrase } from '../../../../../text/words/agreement';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { changeActionType, isClassificationAction } from '../rules/actionDraft';
import { actionTypeLabels } from '../rules/actionTexts';
import { ActionConditionFields } from './ActionConditionFields';
import type { ActionFieldsProps } from './actionFieldsProps';
import { NewExecutionFields } from './NewExecutionFields';
import { SelectField } from './SelectField';

export function AutomationActionFields(props: ActionFieldsProps) {
  // A change of type goes through changeActionType rather than a plain spread, as the type decides
  // which other fields belong to the action. Choosing a classification just replaces
  // classificacao_id in a copy.
  const { action, references, words, errors, onChange } = props;
  // Classification serves as a label by itself, while the lowercase nouns are set into sentences.
  // There phrase and inflect adapt the words around them, as Portuguese articles and participles
  // agree with the noun.
  const { Classification, classification, target, execution } = words;
  return (
    <>
      <SelectField
        name="tipo"
        label="Tipo de ação"
        choices={actionTypeLabels(words)}
        value={action.tipo}
        placeholder="Selecione a ação"
        error={errors.tipo}
        onChange={(kind) => onChange(changeActionType(action, kind))}
      />
      {action.tipo === 'CRIAR_EXECUCAO' && <NewExecutionFields {...props} />}
      {isClassificationAction(action) && (
        <SearchableSelect
          name="classificacao_id"
          label={Classification}
          options={references.options.classificacoes.map(({ id, nome }) => ({ value: id, label: nome }))}
          value={action.classificacao_id}
          placeholder={`Selecione ${phrase('a', classification)}`}
          error={errors.classificacao_id}
          onChange={(classificacao_id) => onChange({ ...action, classificacao_id })}
        />
      )}
      {(action.tipo === 'ATIVAR_ALVO' || action.tipo === 'INATIVAR_ALVO') && (
        <Typography variant="body2">
          Ao finalizar, {phrase('a', target)} {inflect('associada', target)} {phrase('à', execution)} será{' '}
          {inflect(action.tipo === 'ATIVAR_ALVO' ? 'ativada' : 'inativada', target)}.
        </Typography>
      )}
      <ActionConditionFields {...props} />
    </>
  );
}
