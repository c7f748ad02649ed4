/*
 * Turns a target into labelled lines of text for its card. One table says which columns a line
 * stands for and how its text is made. A line is picked if one of its columns is selected, then
 * formatted, and dropped if its text is empty, so the order of the table is the order on the card.
 */
import type { TargetListColumnKey } from '../../../client/records/portal';
import type { TargetRecord } from '../../../client/records/target';
import { asText } from '../../../text/cells';
import { cityStateText } from '../targetRecord';

interface CardLine {
  label: string;
  /** The line is shown if any of these columns is selected. */
  columns: TargetListColumnKey[];
  text: (target: TargetRecord) => string;
}

/**
 * Trims, so that a text of mere spaces becomes '' and its line is dropped.
 */
const createColumnFormatter = (column: keyof TargetRecord) => (target: TargetRecord) =>
  asText(target[column]).trim();

/** Card lines that combine columns, or format them differently from the table. */
const LINES: CardLine[] = [
  { label: 'Cidade/UF', columns: ['cidade_estado', 'cidade', 'estado'], text: cityStateText },
  {
    label: 'Endereço',
    columns: ['endereco', 'numero', 'bairro'],
    // An empty part becomes [], which `flatMap` removes, so no stray comma is left: 'Rua A', no
    // number and 'Centro' give 'Rua A, Centro'.
    text: ({ endereco, numero, bairro }) =>
      [endereco, numero, bairro].flatMap((part) => asText(part).trim() || []).join(', '),
  },
  { label: 'Contato', columns: ['contato_nome'], text: createColumnFormatter('contato_nome') },
  { label: 'Telefone', columns: ['contato_telefone'], text: createColumnFormatter('contato_telefone') },
  { label: 'CPF/CNPJ', columns: ['cpf_cnpj'], text: createColumnFormatter('cpf_cnpj') },
  {
    label: 'Raio de tolerância',
    columns: ['raio_tolerancia_metros'],
    // Tests the text and not the number, as 0 is falsy but '0' is not: 0 gives '0 m', an empty
    // value gives ''.
    text: (target) =>
      createColumnFormatter('raio_tolerancia_metros')(target) && `${target.raio_tolerancia_metros} m`,
  },
  { label: 'Observações', columns: ['descricao'], text: createColumnFormatter('descricao') },
];

/**
 * Derived from the table, so the columns of a new line get into the card's `tells` without a
 * second edit.
 */
export const CARD_LINE_COLUMNS = LINES.flatMap(({ columns }) => columns);

/** Returns the lines for the selected columns, without empty ones. */
export const targetCardLines = (target: TargetRecord, visible: string[]) =>
  LINES.filter(({ columns }) => columns.some((column) => visible.includes(column)))
    .map(({ label, text }) => ({ label, value: text(target) }))
    .filter(({ value }) => value !== '');
