import type { FormQuestion } from '../../../form/records/formRecords';

export const fieldName = ({ id }: FormQuestion, field: string) => `execucao-${id}-${field}`;

/** Of the heading that names the question's fields. */
export const titleId = (question: FormQuestion) => fieldName(question, 'titulo');
