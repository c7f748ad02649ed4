import type { UseQueryResult } from '@tanstack/react-query';
import type { CachedForm } from '../../../offline/creation/creationRecords';
import { SearchableSelect } from '../../core/widgets/forms/SearchableSelect';
import { ChoiceFailure } from '../ChoiceFailure';
import type { CreationWords } from './creationWords';
import { formIdOf } from './individual/choices';
import { StepHeader } from './StepHeader';

interface FormStepProps {
  words: CreationWords;
  forms: UseQueryResult<readonly CachedForm[]>;
  value: string;
  error?: string;
  onChange: (formId: string) => void;
}

/** Every creation begins here: what follows depends on the form. */
export function FormStep({ words, forms, value, error, onChange }: FormStepProps) {
  const options = (forms.data ?? []).map((form) => ({
    value: formIdOf(form),
    label: form.nome.trim() || '-',
  }));
  return (
    <StepHeader step="1" title={words.Form} tooltip={`Defina ${words.theForm} a ser executado`} active>
      <div data-form-field="formId">
        <SearchableSelect
          required
          label={words.Form}
          placeholder={`Pesquise pelo nome ${words.ofTheForm}`}
          emptyText={`${words.noForm} disponível.`}
          loading={forms.isLoading}
          options={options}
          value={value}
          error={Boolean(error)}
          helperText={error}
          onChange={onChange}
        />
      </div>
      <ChoiceFailure query={forms} />
    </StepHeader>
  );
}
