/*
 * Checks the map's logic without rendering anything: grouping work by target and by user, marker
 * texts and colours, links for directions, and the selection's reducer. Work items come from
 * `item`, which fills in whatever a test doesn't mention, so the fields written out in a test are
 * those that matter to it. The reducer's tests replay lists of actions from the empty selection.
 */
import { describe, expect, it, test } from 'vitest';
import { directionsUrl } from './directions';
import { buildTargetMarkerTexts } from './markers/markerTexts';
import { mapStatusSegments, markerFill } from './markers/statusSegments';
import { assigneesByTarget, groupMapItemsByAssignee } from './work/mapAssignees';
import type { RoutineMapItem } from './work/mapItems';
import { type MapSelectionAction, mapSelectionReducer, NOTHING_SELECTED } from './work/mapSelection';
import { groupItemsByTarget, sortMapTargets, targetsSignature } from './work/mapTargets';

/**
 * The status says that coordinates are registered whatever the numbers are, so `at(95)` is a
 * location that only a check of the latitude's range can reject.
 */
const at = (latitude: number, longitude = 0) =>
  ({ status: 'COORDENADAS_CADASTRADAS', latitude, longitude, origem: 'CADASTRO' }) as const;

/**
 * `given` is spread last and wins over the defaults. Items that don't name a target share 'loja',
 * at a valid place, and have no user.
 */
const item = (given: Partial<RoutineMapItem>): RoutineMapItem => ({
  id: '1',
  kind: 'EXECUCAO',
  numero_execucao: 1,
  formulario_nome: 'Visita',
  alvo_id: 'loja',
  alvo_nome: 'Loja',
  alvo_codigo_externo: '',
  alvo_localizacao: at(-23),
  usuario_id: '',
  designado_nome: '',
  data_programada: null,
  data_programada_data: null,
  data_programada_hora: null,
  status: 'PENDENTE',
  ...given,
});

describe('targets on the map', () => {
  it('groups the executions of each target, and leaves out targets without a valid location', () => {
    const targets = groupItemsByTarget([
      item({ id: '1', alvo_id: 'b', alvo_nome: 'Loja 10' }),
      item({ id: '2', alvo_id: 'a', alvo_nome: 'Loja 2' }),
      item({ id: '3', alvo_id: 'c', alvo_nome: 'Posto' }),
      item({ id: '4', alvo_id: 'c' }),
      item({ id: '5', alvo_id: 'd', alvo_localizacao: at(95) }),
      item({ id: '6', alvo_id: 'e', alvo_localizacao: { status: 'SEM_LOCALIZACAO' } }),
    ]);
    // Each string is a target's id and its number of items, in order of first appearance. 'd'
    // drops out for latitude 95, 'e' for having no location.
    expect(targets.map(({ id, items }) => `${id}${items.length}`)).toEqual(['b1', 'a1', 'c2']);
    // 'Posto' leads with two executions against one each. The tie is settled by name with digits
    // read as numbers, so 2 comes before 10. Its name is that of item 3, though item 4 has
    // another.
    expect(sortMapTargets(targets).map(({ nome }) => nome)).toEqual(['Posto', 'Loja 2', 'Loja 10']);
    // The signature must not depend on order, because the map is fitted again when it changes.
    expect(targetsSignature(targets)).toBe(targetsSignature(targets.toReversed()));
  });

  it('removes HTML characters from the title of a map marker', () => {
    // Only the angle brackets go: the letter b stays, kept apart from 'Loja' by a space.
    expect(buildTargetMarkerTexts('<b>Loja', 2)).toEqual({
      title: 'b Loja: 2 pendências',
      name: 'b Loja, 2 pendências',
    });
  });

  it('offers directions to a target only if its coordinates are valid', () => {
    expect(directionsUrl(-23.5, -46.6)).toContain('destination=-23.5%2C-46.6&travelmode=driving');
    // NaN and a longitude just past 180 must give null rather than a link to nowhere.
    expect(directionsUrl(Number.NaN, 0)).toBeNull();
    expect(directionsUrl(0, 181)).toBeNull();
  });
});

describe('status colours', () => {
  const statuses = (...given: string[]) => given.map((status) => item({ status }));

  // In the second case the pending item is given last but gets the first arc: arcs follow the
  // order of work, and 1 of 2 items makes 50%. 'EM_ANALISE' isn't a status of the 'execucoes' tab
  // used here, so the neutral grey remains.
  test.each([
    ['one status', statuses('PENDENTE', 'PENDENTE'), '#ed6c02'],
    [
      'two statuses',
      statuses('EM_ANDAMENTO', 'PENDENTE'),
      'conic-gradient(#ed6c02 0.00% 50.00%, #0288d1 50.00% 100.00%)',
    ],
    ['an unknown status', statuses('EM_ANALISE'), '#757575'],
  ])('colours a map marker by the statuses of its executions: %s', (_what, items, fill) => {
    expect(markerFill(mapStatusSegments(items, 'execucoes'))).toBe(fill);
  });

  it('the map uses the same names for statuses as the list', () => {
    // The first item brings its own label, which wins; the second has none and falls back to the
    // map's wording.
    const [known, unknown] = mapStatusSegments(
      [item({ status_label: 'Pronta para enviar' }), item({ status: 'EM_ANDAMENTO' })],
      'execucoes',
    );
    expect([known?.label, unknown?.label]).toEqual(['Pronta para enviar', 'Em andamento']);
  });
});

test('groups the executions on the map by user, and counts those without a location', () => {
  const items = [
    item({ id: '1', usuario_id: 'ana', designado_nome: 'Ana', alvo_localizacao: at(95) }),
    item({
      id: '2',
      usuario_id: 'ana',
      designado_nome: 'Ana',
      alvo_localizacao: { status: 'SEM_LOCALIZACAO' },
    }),
    item({ id: '3', usuario_id: 'bia', designado_nome: 'Bia', alvo_id: 'posto' }),
    item({ id: '4' }),
  ];
  // Ana's two items both lack a usable location, so she has 0 targets but 2 activities, and comes
  // last though she is first in the input. Item 4 has no user and lands under 'Sem designado'.
  const groups = groupMapItemsByAssignee(items);
  expect(
    groups.map(({ nome, targetCount, activityCount, missingLocationCount }) => [
      nome,
      targetCount,
      activityCount,
      missingLocationCount,
    ]),
  ).toEqual([
    ['Bia', 1, 1, 0],
    ['Sem designado', 1, 1, 0],
    ['Ana', 0, 2, 2],
  ]);
  // Here items count even without a valid location: items 1, 2 and 4 all belong to 'loja', two of
  // them Ana's.
  expect(assigneesByTarget(items).get('loja')).toMatchObject([
    { nome: 'Ana', count: 2 },
    { nome: 'Sem designado', count: 1 },
  ]);
});

describe('the selection on the map', () => {
  const stateAfter = (...actions: MapSelectionAction[]) =>
    actions.reduce(mapSelectionReducer, NOTHING_SELECTED);
  const pressed: MapSelectionAction = { type: 'clusterPressed', targetIds: ['a', 'b'] };
  const opened = (isFromCluster: boolean): MapSelectionAction => ({
    type: 'targetOpened',
    targetId: 'a',
    isFromCluster,
  });

  it('going back from a target on the map reopens the list of nearby targets', () => {
    // Opening a target from the list hides the list but keeps `clusterIds`, without which there
    // would be nothing to go back to.
    const target = stateAfter(pressed, { type: 'clusterStayedTogether' }, opened(true));
    expect(target).toMatchObject({ targetId: 'a', isClusterListOpen: false, clusterIds: ['a', 'b'] });
    expect(mapSelectionReducer(target, { type: 'returnedToCluster' })).toMatchObject({
      targetId: null,
      isClusterListOpen: true,
      clusterIds: ['a', 'b'],
    });
  });

  it.each<[string, MapSelectionAction]>([
    ['opened', opened(false)],
    ['closed', { type: 'detailClosed' }],
  ])('after a click on a map cluster, doesn’t list its targets if one was %s since', (_what, action) => {
    // The report that the cluster stayed together can arrive after the user has moved on. It must
    // then change nothing, or the list would cover what was opened since.
    const before = stateAfter(pressed, action);
    expect(mapSelectionReducer(before, { type: 'clusterStayedTogether' })).toEqual(before);
  });

  it('highlights a user’s executions on the map while the user’s entry is expanded', () => {
    const toggle: MapSelectionAction = { type: 'assigneeToggled', key: 'ana' };
    expect(stateAfter(toggle)).toMatchObject({ expandedKeys: ['ana'], highlightedKey: 'ana' });
    // A second toggle has to undo both the expansion and the highlight, leaving no trace.
    expect(stateAfter(toggle, toggle)).toEqual(NOTHING_SELECTED);
    const highlight: MapSelectionAction = { type: 'highlightToggled', key: 'ana', opensTargets: true };
    expect(stateAfter(highlight)).toMatchObject({ expandedKeys: ['ana'], highlightedKey: 'ana' });
    expect(stateAfter(highlight, highlight).highlightedKey).toBeNull();
  });
});
