/*
 * Draws step 1 of a creation page: a searchable select of forms, with a notice below it if they
 * couldn't be loaded. The component holds no state: the query, the chosen id and the error come in
 * as props, and onChange hands the new form id back. The texts are built from words, so that
 * articles and endings agree with the portal's term for a form.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import type { FormChoice } from '../../../form/records/planningRecords';
import { inflect, phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../core/widgets/forms/fields/SearchableSelect';
import { OptionsLoadFailure } from '../OptionsLoadFailure';
import { toFormOption } from './choiceLabels';
import { StepHeader } from './StepHeader';

interface FormChoiceStepProps {
  words: PortalWords;
  forms: UseQueryResult<readonly FormChoice[]>;
  placeholder: string;
  value: string;
  error?: string;
  onChange: (formId: string) => void;
}

/** The first step when executions are created, as all others depend on the form. */
export function FormChoiceStep({ words, forms, placeholder, value, error, onChange }: FormChoiceStepProps) {
  const { Form, form } = words;
  // Without an answer there is no data, so the select gets an empty list and relies on its loading
  // flag meanwhile.
  const { data: offered = [] } = forms;
  return (
    <StepHeader
      step="1"
      title={Form}
      tooltip={`Defina ${phrase('a', form)} a ser ${inflect('executada', form)}`}
      active
    >
      <SearchableSelect
        required
        name="formId"
        label={Form}
        placeholder={placeholder}
        emptyText={`${phrase('Nenhuma', form)} disponível.`}
        loading={forms.isLoading}
        options={offered.map(toFormOption)}
        value={value}
        error={error}
        onChange={onChange}
      />
      <OptionsLoadFailure query={forms} />
    </StepHeader>
  );
}
