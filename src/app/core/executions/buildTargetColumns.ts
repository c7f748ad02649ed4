/*
 * Builds the four columns for a target's document, address, city and contact, each of which turns
 * a row into one line of text. The keys are matched by position and are all plain strings, so the
 * compiler won't notice if a caller swaps two of them.
 */
import type { TargetTexts } from '../../../form/records/executionRecords';
import { joinOrDash, textOrDash } from '../../../text/cells';
import { phrase } from '../../../text/words/agreement';
import type { GridColumn } from '../grid/columns/gridColumns';

/**
 * Columns that describe the target, for lists of executions and reviews. Each list passes its own keys, under which
 * users' column choices are stored.
 */
export function buildTargetColumns(
  target: string,
  [documentKey, addressKey, cityKey, contactKey]: [string, string, string, string],
): GridColumn<TargetTexts, never>[] {
  const ofTheTarget = phrase('da', target);
  return [
    {
      key: documentKey,
      label: `Documento ${ofTheTarget}`,
      minWidth: 160,
      text: (row) => textOrDash(row.alvo_cadastro_cpf_cnpj),
    },
    { key: addressKey, label: `Endereço ${ofTheTarget}`, minWidth: 260, text: formatTargetAddress },
    {
      key: cityKey,
      label: `Cidade/UF ${ofTheTarget}`,
      minWidth: 170,
      text: (row) => joinOrDash([row.alvo_cadastro_cidade, row.alvo_cadastro_estado], ' / '),
    },
    {
      key: contactKey,
      label: `Contato ${ofTheTarget}`,
      minWidth: 220,
      text: (row) => joinOrDash([row.alvo_cadastro_contato_nome, row.alvo_cadastro_contato_telefone], ' · '),
    },
  ];
}

function formatTargetAddress(row: TargetTexts): string {
  // Dropping empty parts avoids a stray comma: "Rua A" and "12" give "Rua A, 12", while a missing
  // number gives "Rua A". If both are missing, `street` is an empty string.
  const street = [row.alvo_cadastro_endereco, row.alvo_cadastro_numero].filter(Boolean).join(', ');
  const { alvo_cadastro_complemento, alvo_cadastro_bairro, alvo_cadastro_cep } = row;
  return joinOrDash([street, alvo_cadastro_complemento, alvo_cadastro_bairro, alvo_cadastro_cep], ' · ');
}
