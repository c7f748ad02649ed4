import { expect, it } from 'vitest';
import type { ResponsibleCandidate, TargetRecord } from '../../../../client/records/target';
import type { ResponsibleChoice } from '../../targetResponsibles';
import { listAddableResponsibles, listLinkedResponsibles } from './linkedResponsibles';

const candidate = (id: string, selecionavel = true): ResponsibleCandidate => ({
  id,
  nome: id.toUpperCase(),
  codigo_identificacao: null,
  identificacao_label: '',
  selecionavel,
});
const candidates = [candidate('ana'), candidate('bia'), candidate('caio', false), candidate('davi')];
const link = (usuario_id: string, papel: ResponsibleChoice['papel'] = 'CORRESPONSAVEL') => ({
  usuario_id,
  papel,
});

function rights(links: ResponsibleChoice[]) {
  return listLinkedResponsibles(links, candidates, null).map(
    ({ id, canBeRemoved, canTogglePrincipal }) =>
      `${id}${canBeRemoved ? ' remove' : ''}${canTogglePrincipal ? ' principal' : ''}`,
  );
}

it('lets people within reach be removed and made the principal', () => {
  expect(rights([link('ana'), link('caio'), link('bia', 'PRINCIPAL')])).toEqual([
    'bia remove principal',
    'ana remove principal',
    'caio',
  ]);
});

it('gives nobody the place of a principal out of reach', () => {
  expect(rights([link('ana'), link('caio', 'PRINCIPAL')])).toEqual(['caio', 'ana remove']);
});

it('keeps somebody whom the server doesn’t offer, by the name that the target holds', () => {
  const record = { responsaveis: [{ usuario_id: 'eva', nome: 'Eva', codigo_identificacao: null }] };
  const [eva] = listLinkedResponsibles([link('eva')], candidates, record as TargetRecord);
  expect(eva).toMatchObject({ label: 'Eva', canBeRemoved: false });
});

it('offers whoever is within reach and not linked yet, in whatever role', () => {
  const offered = listAddableResponsibles([link('ana', 'APOIO')], candidates);
  expect(offered).toEqual([
    { value: 'bia', label: 'BIA' },
    { value: 'davi', label: 'DAVI' },
  ]);
});
