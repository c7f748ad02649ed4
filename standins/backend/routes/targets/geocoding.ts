/**
 * Where an address lies. The real server asks a map service; here the streets and cities of the sample data
 * are the whole world, so that nothing leaves the machine. "sem posição" in an address is never found.
 */
import type { GeocodingResponse } from '../../../../src/client/records/target';
import { foldTextPtBr } from '../../../../src/text/foldText';
import { holdsAny } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { SAMPLE_STREETS, type Street } from '../../sample/targets/places';

const ADDRESS_FIELDS = ['endereco', 'numero', 'bairro', 'cidade', 'estado', 'cep'] as const;

type Address = Record<(typeof ADDRESS_FIELDS)[number], string>;

export function geocodingRoutes(api: Api): void {
  api.guarded('POST /alvos/geocodificacao', holdsAny('LOCAIS_'), (_caller, request) => {
    const body = new Body(request.body);
    const address = Object.fromEntries(
      ADDRESS_FIELDS.map((field) => [field, foldTextPtBr(body.optionalText(field))]),
    ) as Address;
    if (!address.cep && !(address.cidade && (address.endereco || address.estado))) {
      throw refusedValue('Endereço insuficiente para geocodificação.');
    }
    return { data: locate(address) };
  });
}

function locate(address: Address): GeocodingResponse | null {
  const isUnknown = Object.values(address).join(' ').includes('sem posicao');
  const street = isUnknown ? undefined : bestStreet(address);
  if (!street) return null;
  const { latitude, longitude } = street;
  return { found: true, point: { latitude, longitude }, attribution: 'Dados de exemplo' };
}

/** The street itself where it is known, else any of the same city. */
function bestStreet({ endereco, cidade, cep }: Address): Street | undefined {
  const inCity = SAMPLE_STREETS.filter((street) => foldTextPtBr(street.cidade) === cidade);
  return (
    inCity.find((street) => foldTextPtBr(street.endereco) === endereco) ??
    SAMPLE_STREETS.find((street) => digitsOf(street.cep) === digitsOf(cep)) ??
    inCity[0]
  );
}

const digitsOf = (text: string) => text.replace(/\D/g, '');
