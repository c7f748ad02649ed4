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

it('responsible users can be removed or made principal only if the editor may select them', () => {
  expect(rights([link('ana'), link('caio'), link('bia', 'PRINCIPAL')])).toEqual([
    'bia remove principal',
    'ana remove principal',
    'caio',
  ]);
});

it('nobody else can become principal if the editor may not select the current one', () => {
  expect(rights([link('ana'), link('caio', 'PRINCIPAL')])).toEqual(['caio', 'ana remove']);
});

it('shows a responsible user whom the server doesn’t offer by the name stored with the target', () => {
  const record = { responsaveis: [{ usuario_id: 'eva', nome: 'Eva', codigo_identificacao: null }] };
  const [eva] = listLinkedResponsibles([link('eva')], candidates, record as TargetRecord);
  expect(eva).toMatchObject({ label: 'Eva', canBeRemoved: false });
});

it('offers only selectable users who have no role at the target yet', () => {
  const offered = listAddableResponsibles([link('ana', 'APOIO')], candidates);
  expect(offered).toEqual([
    { value: 'bia', label: 'BIA' },
    { value: 'davi', label: 'DAVI' },
  ]);
});
