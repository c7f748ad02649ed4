import type { FormQuestion } from '../../../form/records/formRecords';

export const questionFieldName = ({ id }: FormQuestion, field: string) => `execucao-${id}-${field}`;

/** Id of the question's heading, which labels its fields. */
export const questionTitleId = (question: FormQuestion) => questionFieldName(question, 'titulo');
