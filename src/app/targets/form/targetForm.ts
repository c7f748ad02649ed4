import type { ResponsibleRole, TargetRecord, TargetSave } from '../../../client/records/target';
import { asText } from '../../../text/cells';
import { withPlainSpaces } from '../../../text/foldText';
import { parseTypedDecimal, parseTypedNumber, parseTypedWholeNumber } from '../../../text/numbers';
import { isFormDirty, mergeEdits } from '../../core/saving/edits/edits';
import { mergeResponsibles, type ResponsibleChoice } from '../targetResponsibles';

const REQUIRED_TEXTS = ['nome', 'codigo_externo'] as const;
const OPTIONAL_TEXTS = [
  'descricao',
  'cpf_cnpj',
  'contato_nome',
  'contato_telefone',
  'endereco',
  'numero',
  'complemento',
  'bairro',
  'cidade',
  'estado',
  'cep',
] as const;
const COORDINATES = ['latitude', 'longitude'] as const;
const TYPED = [...REQUIRED_TEXTS, ...OPTIONAL_TEXTS, ...COORDINATES, 'raio_tolerancia_metros'] as const;

export interface TargetFormValues extends Record<(typeof TYPED)[number], string> {
  ativo: boolean;
  classificacao_ids: string[];
  /** Classification that is selected in the menu, but not added yet. Saving also adds it. */
  chosenClassification: string;
  responsaveis: ResponsibleChoice[];
}

const DEFAULT_RADIUS_METERS = 100;

/** Returns the form's values. For null, returns those of a new target. */
export function targetFormValues(record: TargetRecord | TargetSave | null): TargetFormValues {
  return {
    ...buildFieldValues(TYPED, (field) => asText(record?.[field])),
    // decimal comma, as a point would be read as a thousands separator
    raio_tolerancia_metros: asText(record?.raio_tolerancia_metros ?? DEFAULT_RADIUS_METERS).replace('.', ','),
    ativo: record?.ativo ?? true,
    classificacao_ids: record?.classificacao_ids ?? [],
    chosenClassification: '',
    responsaveis: record?.responsaveis.map(({ usuario_id, papel }) => ({ usuario_id, papel })) ?? [],
  };
}

function buildFieldValues<Field extends string, Text>(
  fields: readonly Field[],
  read: (field: Field) => Text,
) {
  return Object.fromEntries(fields.map((field) => [field, read(field)])) as Record<Field, Text>;
}

/** Ignores the order of users and classifications, as removing one and adding it again is no edit. */
export function isTargetEdited(start: TargetFormValues, values: TargetFormValues): boolean {
  return isFormDirty(
    withSortedClassificationsAndResponsibles(start),
    withSortedClassificationsAndResponsibles(values),
  );
}

function withSortedClassificationsAndResponsibles(values: TargetFormValues) {
  return {
    ...values,
    classificacao_ids: values.classificacao_ids.toSorted(),
    responsaveis: values.responsaveis.map(({ usuario_id, papel }) => `${usuario_id}:${papel}`).toSorted(),
  };
}

const parseCoordinate = (text: string) => (text.trim() ? parseTypedDecimal(text) : null);

function parseRadius(text: string): number {
  if (!text.trim()) return DEFAULT_RADIUS_METERS;
  const whole = parseTypedWholeNumber(text);
  return Number.isNaN(whole) ? parseTypedNumber(text) : whole;
}

export function validateTargetForm(values: TargetFormValues, start: TargetFormValues, targetWord: string) {
  const errors: Partial<Record<(typeof TYPED)[number], string>> = {};
  if (!values.nome.trim()) errors.nome = 'Informe o nome/descrição';
  if (!values.codigo_externo.trim()) {
    errors.codigo_externo = `Informe o código de identificação (${targetWord})`;
  }
  for (const field of COORDINATES) {
    if (Number.isNaN(parseCoordinate(values[field]))) errors[field] = 'Informe um número';
  }
  const { raio_tolerancia_metros: radius } = values;
  // allows stored decimals, from imports or earlier versions, until the radius is edited
  if (!Number.isInteger(parseRadius(radius)) && radius !== start.raio_tolerancia_metros) {
    errors.raio_tolerancia_metros = 'Informe um número inteiro';
  }
  return errors;
}

export function toTargetSaveRequest(values: TargetFormValues): TargetSave {
  return {
    ...buildFieldValues(REQUIRED_TEXTS, (field) => withPlainSpaces(values[field]).trim()),
    ...buildFieldValues(OPTIONAL_TEXTS, (field) => values[field] || null),
    estado: values.estado.toLocaleUpperCase('pt-BR') || null,
    latitude: parseCoordinate(values.latitude),
    longitude: parseCoordinate(values.longitude),
    raio_tolerancia_metros: parseRadius(values.raio_tolerancia_metros),
    ativo: values.ativo,
    classificacao_ids: [...values.classificacao_ids, values.chosenClassification].filter(Boolean),
    ...toResponsibleRequestFields(values.responsaveis),
  };
}

/** Adds single fields for the principal and the support user, as older servers don't read the list. */
function toResponsibleRequestFields(responsaveis: ResponsibleChoice[]) {
  const personWith = (role: ResponsibleRole) =>
    responsaveis.find(({ papel }) => papel === role)?.usuario_id ?? null;
  return {
    responsaveis,
    responsavel_usuario_id: personWith('PRINCIPAL'),
    responsavel_apoio_usuario_id: personWith('APOIO'),
  };
}

/** Three-way merge: applies the edits since `before` to the stored target. */
export function mergeTargetEdits(now: TargetSave, before: TargetSave, values: TargetSave): TargetSave {
  const people = mergeResponsibles(now.responsaveis, before.responsaveis, values.responsaveis);
  return { ...mergeEdits(now, before, values), ...toResponsibleRequestFields(people) };
}
