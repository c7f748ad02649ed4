/*
 * Checks the texts of a target's detail fields and which of them the Portal's settings remove.
 * Both tests start from one partly filled target, parsed by the same schema as real records.
 */
import { expect, test } from 'vitest';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { type TargetRecord, targetRecord } from '../../../client/records/target';
import { parse } from '../../../text/data/schema';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { visibleTargetDetailFields } from './mainData';

/**
 * The spaces around `endereco` and the empty `numero` are deliberate: the expected address is
 * trimmed and has no gap between its commas.
 */
const target = parse(targetRecord, {
  id: 'a',
  raio_tolerancia_metros: 0,
  endereco: ' Rua das Flores ',
  numero: '',
  complemento: 'Fundos',
  bairro: 'Centro',
  cidade: 'Recife',
  latitude: -8.05,
  longitude: -34.9,
}) as TargetRecord;

test('shows a dash for empty fields of a target, but “0 m” for a tolerance of 0', () => {
  const fields = visibleTargetDetailFields(target, DEFAULT_VOCABULARY);
  expect(fields.map(({ text }) => text)).toEqual([
    '—',
    '—',
    '—',
    '0 m',
    'Rua das Flores, Fundos, Centro',
    'Recife',
    '-8.050000, -34.900000',
    '—',
    '—',
  ]);
});

test('hides fields of a target if the Portal’s settings hide them or all empty ones', () => {
  const detalheAlvo = { ocultarSemValor: true, campos: { geolocalizacao: false } };
  const words = parse(portalVocabulary, { detalheAlvo }) as PortalVocabulary;
  // `geolocalizacao` is already switched off in `campos`, so it stays hidden whatever its text is.
  const shown = visibleTargetDetailFields({ ...target, longitude: null }, words);
  // A tolerance of 0 counts as a value, so it survives `ocultarSemValor`.
  expect(shown.map(({ key }) => key)).toEqual(['raio_tolerancia', 'endereco', 'cidade_uf']);
});
