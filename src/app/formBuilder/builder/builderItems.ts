/** Items that can be selected in the builder: the form, its sections and its questions. */
import type { FormBuilderData } from '../../../form/authoring/structure';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';

export interface BuilderItem {
  kind: 'form' | 'section' | 'question';
  id: string;
}

/** Item that can be moved, copied and deleted. */
export interface SectionOrQuestion extends BuilderItem {
  kind: 'section' | 'question';
  /** Shown in dialogs. */
  name: string;
}

export const isSameBuilderItem = (one: BuilderItem | null, other: BuilderItem) =>
  one?.kind === other.kind && one.id === other.id;

export const findSection = ({ sections }: FormBuilderData, id: string): FormSection | undefined =>
  sections.find((section) => section.id === id);

export const findSectionOfQuestion = ({ sections }: FormBuilderData, id: string): FormSection | undefined =>
  sections.find(({ questions }) => questions.some((question) => question.id === id));

export const findQuestion = (data: FormBuilderData, id: string): FormQuestion | undefined =>
  findSectionOfQuestion(data, id)?.questions.find((question) => question.id === id);

/** Example: Cozinha — Temperatura */
export const formatQuestionWithSection = ({ nome }: FormSection, { titulo }: FormQuestion) =>
  [nome, titulo].filter(Boolean).join(' — ');

/** Returns the item, or throws if a colleague has deleted it meanwhile. */
export function assertNotDeleted<Item>(item: Item | undefined): Item {
  if (!item) throw new Error('Este item já foi excluído.');
  return item;
}
