/** Forms that are built from field descriptions: their fields, validation and saved values. */

export interface FieldOption {
  value: string;
  label: string;
}

/** Endpoint that lists more options, and the members of its rows that hold value and label. */
export interface OptionSource {
  endpoint: string;
  valueKey?: string;
  labelKey?: string;
}

export interface FormFieldDescriptor {
  name: string;
  label: string;
  /** `text` by default. Types without a control of their own, such as `email`, are passed to the text input. */
  type?: 'text' | 'number' | 'date' | 'textarea' | 'boolean' | 'select' | 'multiselect' | 'email' | 'tel';
  required?: boolean;
  requiredMessage?: string;
  pattern?: RegExp;
  patternMessage?: string;
  helperText?: string;
  disabled?: boolean;
  /** The field is only shown for new records. */
  createOnly?: boolean;
  defaultValue?: unknown;
  options?: FieldOption[];
  source?: OptionSource;
}

export type FormValues = Record<string, unknown>;

export function visibleFormFields(fields: FormFieldDescriptor[], isNew: boolean): FormFieldDescriptor[] {
  return isNew ? fields : fields.filter((field) => !field.createOnly);
}

function emptyFieldValue({ name, type }: FormFieldDescriptor): unknown {
  if (type === 'boolean') return name === 'ativo' || name === 'ativa';
  return type === 'multiselect' ? [] : '';
}

export function initialFormValues(fields: FormFieldDescriptor[], record: FormValues | null): FormValues {
  return Object.fromEntries(
    fields.map((field) => [field.name, record?.[field.name] ?? field.defaultValue ?? emptyFieldValue(field)]),
  );
}

export function isBlankFieldValue({ type }: FormFieldDescriptor, value: unknown): boolean {
  if (type === 'multiselect') return !Array.isArray(value) || value.length === 0;
  return value === '' || value === null || value === undefined;
}

/**
 * Returns the value of a field after the user has typed. If it was empty at first and is emptied again, that is no
 * edit.
 */
export function parseTypedFieldValue(field: FormFieldDescriptor, text: string, initial: unknown): unknown {
  if (text === '' && isBlankFieldValue(field, initial)) return initial;
  return field.type === 'number' ? Number(text) : text || null;
}

function getFieldError(field: FormFieldDescriptor, value: unknown): string | null {
  if (isBlankFieldValue(field, value)) {
    return field.required ? (field.requiredMessage ?? 'Obrigatório') : null;
  }
  if (field.pattern && !field.pattern.test(String(value))) return field.patternMessage ?? 'Formato inválido';
  return null;
}

/** Returns an error message for each invalid field. */
export function validateFormValues(
  fields: FormFieldDescriptor[],
  values: FormValues,
): Record<string, string> {
  const errors: Record<string, string> = {};
  for (const field of fields) {
    const error = getFieldError(field, values[field.name]);
    if (error) errors[field.name] = error;
  }
  return errors;
}

/**
 * Returns the values to send. Fields that were never filled are omitted; null means that the user has emptied a field.
 */
export function toSavedFormValues(fields: FormFieldDescriptor[], values: FormValues): FormValues {
  const saved: FormValues = {};
  for (const { name, type } of fields) {
    const value = values[name];
    if (value === '' || value === undefined) continue;
    saved[name] = type === 'number' && value !== null ? Number(value) : value;
  }
  return saved;
}
