/** Formats a target's address for display and for geocoding. */
import type { TargetSave } from '../../../../client/records/target';
import { asText } from '../../../../text/cells';

/**
 * This order is also the order of the parts in `targetAddressText`, which the position cache uses
 * as its key. Reordering the fields would leave stored positions unfound.
 */
const ADDRESS_FIELDS = ['endereco', 'numero', 'complemento', 'bairro', 'cidade', 'estado', 'cep'] as const;

export type PostalAddress = Pick<TargetSave, (typeof ADDRESS_FIELDS)[number]>;

export function targetAddressText(address: PostalAddress): string {
  return ADDRESS_FIELDS.map((field) => asText(address[field]).trim())
    .filter(Boolean)
    .join(', ');
}

/**
 * A postal code is enough by itself. A city needs a street or a state with it, so 'Santos' alone
 * fails and 'Santos' with 'SP' passes.
 */
export function hasGeocodableAddress(address: PostalAddress): boolean {
  const has = (field: keyof PostalAddress) => asText(address[field]).trim() !== '';
  return has('cep') || (has('cidade') && (has('endereco') || has('estado')));
}

export function geocodeRequestBody(address: PostalAddress): Partial<Record<keyof PostalAddress, string>> {
  const body: Partial<Record<keyof PostalAddress, string>> = {};
  for (const field of ADDRESS_FIELDS) {
    // a floor or room number doesn't help to find the building
    const text = field === 'complemento' ? '' : toSingleLine(asText(address[field]));
    if (text) body[field] = text;
  }
  return body;
}

/**
 * `\s` doesn't cover all control characters, hence `\p{Cc}`.
 */
const toSingleLine = (text: string) => text.replace(/[\p{Cc}\s]+/gu, ' ').trim();
