/*
 * Renders the fields of one action, from its type down to its condition. The chosen type decides
 * what stands between them: fields for a new execution, a classification, or a sentence about what
 * happens to the target. All values come from the action in the props, and each edit goes back
 * through onChange as a new action object.
 */
import { Typography } from '@mui/material';
import { inflect, phrase } from '../../../../../text/words/agreement';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { isAboutClassification, withKind } from '../rules/actionDraft';
import { kindTexts } from '../rules/actionTexts';
import { ChoiceField } from './ChoiceField';
import { ConditionFields } from './ConditionFields';
import type { ActionFieldsProps } from './fieldsProps';
import { NewExecutionFields } from './NewExecutionFields';

export function ActionFields(props: ActionFieldsProps) {
  // The props are also passed on whole to the nested field groups, so these edit the same action
  // and report through the same onChange.
  const { action, references, words, errors, onChange } = props;
  // The nouns vary, so articles and participles are formed by phrase and inflect to agree with
  // them in Portuguese. For INATIVAR_ALVO the sentence ends with the form of "inativada" that fits
  // the target.
  const { Classification, classification, target, execution } = words;
  return (
    <>
      <ChoiceField
        name="tipo"
        label="Tipo de ação"
        choices={kindTexts(words)}
        value={action.tipo}
        placeholder="Selecione a ação"
        error={errors.tipo}
        onChange={(kind) => onChange(withKind(action, kind))}
      />
      {action.tipo === 'CRIAR_EXECUCAO' && <NewExecutionFields {...props} />}
      {isAboutClassification(action) && (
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
      <ConditionFields {...props} />
    </>
  );
}
