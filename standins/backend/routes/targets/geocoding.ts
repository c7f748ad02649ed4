/**
 * Finds the position of an address. Unlike a real server, it asks no map service and knows only the streets of the
 * sample data. An address with "sem posição" is never found.
 */
import type { GeocodingResponse } from '../../../../src/client/records/target';
import { foldTextPtBr } from '../../../../src/text/foldText';
import { hasPermissionFor } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { SAMPLE_STREETS, type Street } from '../../sample/targets/places';

const ADDRESS_FIELDS = ['endereco', 'numero', 'bairro', 'cidade', 'estado', 'cep'] as const;

type Address = Record<(typeof ADDRESS_FIELDS)[number], string>;

export function addGeocodingRoutes(api: Api): void {
  api.guarded('POST /alvos/geocodificacao', hasPermissionFor('LOCAIS_'), (_caller, request) => {
    const body = new Body(request.body);
    const address = Object.fromEntries(
      ADDRESS_FIELDS.map((field) => [field, foldTextPtBr(body.optionalText(field))]),
    ) as Address;
    if (!address.cep && !(address.cidade && (address.endereco || address.estado))) {
      throw refusedValue('Endereço insuficiente para geocodificação.');
    }
    return { data: geocode(address) };
  });
}

function geocode(address: Address): GeocodingResponse | null {
  const isUnknown = Object.values(address).join(' ').includes('sem posicao');
  const street = isUnknown ? undefined : findBestStreet(address);
  if (!street) return null;
  const { latitude, longitude } = street;
  return { found: true, point: { latitude, longitude }, attribution: 'Dados de exemplo' };
}

/** Finds the street itself, else one with the same postcode, else any in the city. */
function findBestStreet({ endereco, cidade, cep }: Address): Street | undefined {
  const inCity = SAMPLE_STREETS.filter((street) => foldTextPtBr(street.cidade) === cidade);
  return (
    inCity.find((street) => foldTextPtBr(street.endereco) === endereco) ??
    SAMPLE_STREETS.find((street) => digitsOf(street.cep) === digitsOf(cep)) ??
    inCity[0]
  );
}

const digitsOf = (text: string) => text.replace(/\D/g, '');
