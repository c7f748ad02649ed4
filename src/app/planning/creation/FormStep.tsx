/*
 * Renders the form select that opens a creation page, together with the reason if the forms can't
 * be had. The parent owns the value and the query; this component only maps the offered forms to
 * options and reports a pick through onChange. Title, tooltip and empty text are fitted to the
 * portal's word for a form.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import type { CachedForm } from '../../../offline/creation/creationRecords';
import { agree, phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../core/widgets/forms/fields/SearchableSelect';
import { ChoiceFailure } from '../ChoiceFailure';
import { formIdOf } from './individual/choices';
import { StepHeader } from './StepHeader';

interface FormStepProps {
  words: PortalWords;
  forms: UseQueryResult<readonly CachedForm[]>;
  placeholder: string;
  value: string;
  error?: string;
  onChange: (formId: string) => void;
}

/** Every creation begins here: what follows depends on the form. */
export function FormStep({ words, forms, placeholder, value, error, onChange }: FormStepProps) {
  const { Form, form } = words;
  // The id from formIdOf is the one that value must match and onChange reports. A name of nothing
  // but spaces is trimmed to '' and shown as '-', as the option would otherwise look blank.
  const options = (forms.data ?? []).map((offered) => ({
    value: formIdOf(offered),
    label: offered.nome.trim() || '-',
  }));
  return (
    <StepHeader
      step="1"
      title={Form}
      tooltip={`Defina ${phrase('a', form)} a ser ${agree('executada', form)}`}
      active
    >
      <SearchableSelect
        required
        name="formId"
        label={Form}
        placeholder={placeholder}
        emptyText={`${phrase('Nenhuma', form)} disponível.`}
        loading={forms.isLoading}
        options={options}
        value={value}
        error={error}
        onChange={onChange}
      />
      <ChoiceFailure query={forms} />
    </StepHeader>
  );
}
