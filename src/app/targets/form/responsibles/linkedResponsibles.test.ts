/*
 * Checks which linked users may be removed or made principal, which label they get, and who is
 * offered for adding. All tests share four candidates, of whom only caio can't be selected, and
 * the outcome depends on whether he is linked and in which role.
 */
import { expect, it } from 'vitest';
import type { ResponsibleCandidate, TargetRecord } from '../../../../client/records/target';
import type { ResponsibleChoice } from '../../targetResponsibles';
import { listAddableResponsibles, listLinkedResponsibles } from './linkedResponsibles';

/**
 * With neither a label nor a code, the displayed text falls back to the name, such as 'BIA' for
 * 'bia'.
 */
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

/**
 * Writes each user's rights as one string in the order of the list, so the tests also check that
 * the principal comes first.
 */
function rights(links: ResponsibleChoice[]) {
  return listLinkedResponsibles(links, candidates, null).map(
    ({ id, canBeRemoved, canTogglePrincipal }) =>
      `${id}${canBeRemoved ? ' remove' : ''}${canTogglePrincipal ? ' principal' : ''}`,
  );
}

it('a user can remove only those responsible users of a target whom they may also select', () => {
  expect(rights([link('ana'), link('caio'), link('bia', 'PRINCIPAL')])).toEqual([
    'bia remove principal',
    'ana remove principal',
    'caio',
  ]);
});

it('a user can’t replace a target’s principal responsible user whom they may not select', () => {
  // Ana may be removed but not made principal, as that would displace caio.
  expect(rights([link('ana'), link('caio', 'PRINCIPAL')])).toEqual(['caio', 'ana remove']);
});

it('shows the stored name of a responsible user if the server no longer offers that user', () => {
  // Eva is not among the candidates, so her name can only come from the record.
  const record = { responsaveis: [{ usuario_id: 'eva', nome: 'Eva', codigo_identificacao: null }] };
  const [eva] = listLinkedResponsibles([link('eva')], candidates, record as TargetRecord);
  expect(eva).toMatchObject({ label: 'Eva', canBeRemoved: false });
});

it('offers users as responsible for a target only if they aren’t responsible for it yet', () => {
  // Any role counts as linked, even APOIO. Caio is missing because he can't be selected.
  const offered = listAddableResponsibles([link('ana', 'APOIO')], candidates);
  expect(offered).toEqual([
    { value: 'bia', label: 'BIA' },
    { value: 'davi', label: 'DAVI' },
  ]);
});
