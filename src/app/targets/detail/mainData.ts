/** Formats the fields of a target that the Portal's settings make visible. */
import type { PortalVocabulary } from '../../../client/records/portal';
import type { TargetRecord } from '../../../client/records/target';
import { targetRegisteredCoordinates } from '../../../form/positions/distances';
import { joinOrDash, textOrDash } from '../../../text/cells';
import { cityStateText, classificationNamesText } from '../targetRecord';

/**
 * `key` must match a name in the `campos` settings, as a field whose key has no true entry there
 * is filtered out.
 */
export interface DetailField {
  key: string;
  label: string;
  text: string;
}

/**
 * Taken from `textOrDash` so that the filter compares with exactly the text that empty fields get.
 */
const NO_VALUE = textOrDash('');

/**
 * Builds all fields first and then filters them, so emptiness is judged by the displayed text. A
 * helper that wrote anything but this dash for a missing value would keep its field visible.
 */
export function visibleTargetDetailFields(target: TargetRecord, vocabulary: PortalVocabulary): DetailField[] {
  const { campos, ocultarSemValor } = vocabulary.detalheAlvo;
  return buildTargetDetailFields(target, vocabulary).filter(
    ({ key, text }) => campos[key] && !(ocultarSemValor && text === NO_VALUE),
  );
}

/**
 * The order of this list is the order of display, as the filter only removes entries.
 */
function buildTargetDetailFields(
  target: TargetRecord,
  { classificacaoAlvo }: PortalVocabulary,
): DetailField[] {
  // The radius is compared with null and not tested for truth, since 0 is a valid tolerance and
  // has to give “0 m”.
  const { raio_tolerancia_metros: radius, endereco, numero, complemento, bairro, cep } = target;
  const field = (key: string, label: string, text: string) => ({ key, label, text });
  return [
    field('cpf_cnpj', 'CPF/CNPJ', textOrDash(target.cpf_cnpj)),
    field('contato', 'Contato', textOrDash(target.contato_nome)),
    field('telefone', 'Telefone', textOrDash(target.contato_telefone)),
    field('raio_tolerancia', 'Raio de tolerância', radius === null ? NO_VALUE : `${radius} m`),
    field('endereco', 'Endereço', joinOrDash([endereco, numero, complemento, bairro, cep], ', ')),
    field('cidade_uf', 'Cidade/UF', cityStateText(target)),
    field('geolocalizacao', 'Geolocalização', coordinatesText(target)),
    field('observacoes', 'Observações', textOrDash(target.descricao)),
    field('classificacoes', classificacaoAlvo.plural, classificationNamesText(target)),
  ];
}

/**
 * Six fixed decimals pad short values: -8.05 becomes “-8.050000”. Without a position the dash is
 * returned, so the field can be hidden as empty.
 */
function coordinatesText(target: TargetRecord): string {
  const position = targetRegisteredCoordinates(target);
  return position ? `${position.latitude.toFixed(6)}, ${position.longitude.toFixed(6)}` : NO_VALUE;
}
