/** What a form made of field descriptions holds, refuses and saves. */

export interface FieldOption {
  value: string;
  label: string;
}

/** Where the server lists more options, and which members of its rows make one. */
export interface OptionSource {
  endpoint: string;
  valueKey?: string;
  labelKey?: string;
}

export interface FormFieldDescriptor {
  name: string;
  label: string;
  /** `text` when absent; a type that is not listed goes to the text input as it is. */
  type?: 'text' | 'number' | 'date' | 'textarea' | 'boolean' | 'select' | 'multiselect' | 'email' | 'tel';
  required?: boolean;
  requiredMessage?: string;
  pattern?: RegExp;
  patternMessage?: string;
  helperText?: string;
  disabled?: boolean;
  /** The field exists only while the record is new. */
  createOnly?: boolean;
  defaultValue?: unknown;
  options?: FieldOption[];
  source?: OptionSource;
}

export type FormValues = Record<string, unknown>;

export function visibleFormFields(fields: FormFieldDescriptor[], isNew: boolean): FormFieldDescriptor[] {
  return isNew ? fields : fields.filter((field) => !field.createOnly);
}

function emptyValue({ name, type }: FormFieldDescriptor): unknown {
  if (type === 'boolean') return name === 'ativo' || name === 'ativa';
  return type === 'multiselect' ? [] : '';
}

export function initialFormValues(fields: FormFieldDescriptor[], record: FormValues | null): FormValues {
  return Object.fromEntries(
    fields.map((field) => [field.name, record?.[field.name] ?? field.defaultValue ?? emptyValue(field)]),
  );
}

export function isBlankFieldValue({ type }: FormFieldDescriptor, value: unknown): boolean {
  if (type === 'multiselect') return !Array.isArray(value) || value.length === 0;
  return value === '' || value === null || value === undefined;
}

/** What a field holds once somebody has typed: emptied again, one that began empty is as it was. */
export function typedFieldValue(field: FormFieldDescriptor, text: string, initial: unknown): unknown {
  if (text === '' && isBlankFieldValue(field, initial)) return initial;
  return field.type === 'number' ? Number(text) : text || null;
}

function fieldError(field: FormFieldDescriptor, value: unknown): string | null {
  if (isBlankFieldValue(field, value)) {
    return field.required ? (field.requiredMessage ?? 'Obrigatório') : null;
  }
  if (field.pattern && !field.pattern.test(String(value))) return field.patternMessage ?? 'Formato inválido';
  return null;
}

/** The message of each field that is refused; empty when the form can be saved. */
export function formErrors(fields: FormFieldDescriptor[], values: FormValues): Record<string, string> {
  const errors: Record<string, string> = {};
  for (const field of fields) {
    const error = fieldError(field, values[field.name]);
    if (error) errors[field.name] = error;
  }
  return errors;
}

/** An untouched empty text is not sent at all; null says that somebody emptied the field. */
export function savedFormValues(fields: FormFieldDescriptor[], values: FormValues): FormValues {
  const saved: FormValues = {};
  for (const { name, type } of fields) {
    const value = values[name];
    if (value === '' || value === undefined) continue;
    saved[name] = type === 'number' && value !== null ? Number(value) : value;
  }
  return saved;
}
