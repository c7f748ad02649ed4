import type { VocabularyForm } from './vocabularyForm';

/** What each tab of the form is given. */
export interface FormPartProps {
  form: VocabularyForm;
  change: (changed: Partial<VocabularyForm>) => void;
}
