/*
 * Tests the routes for listing, filtering, saving and deactivating targets, over HTTP against a
 * fresh test server for each test. Expected results are mostly worked out from the server's own
 * unfiltered answers, so the tests don't depend on how many targets the sample holds. Where the
 * sample lacks a case, a test changes the server's data in memory first. Checks that need certain
 * sample records throw a plain error if those are absent.
 */
import { expect, it } from 'vitest';
import {
  type ResponsibleCandidate,
  type TargetEvent,
  type TargetFilterOptions,
  type TargetRecord,
  targetRecord,
} from '../../../../src/client/records/target';
import { list, parse } from '../../../../src/text/data/schema';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * Signs a person in to the supermarket Portal and adds a get that returns just the data of an
 * answer. The cast to 'GET /' only satisfies the typed call; the path sent is the one given.
 */
async function signedInPlanner(email = 'thiago@sabia.example') {
  const server = await startTestServer();
  const as = await server.signIn(email, SUPERMARKETS);
  const get = async <T>(path: string) => (await server.call<T>(`GET ${path}` as 'GET /', { as })).data;
  return { ...server, as, get };
}

it('the pages of the target list contain each target exactly once', async () => {
  const { get } = await signedInPlanner();
  const all = await get<{ id: string }[]>('/alvos?somente_ids=true');
  const seen: TargetRecord[] = [];
  // Reads one page more than needed. With 120 targets, 120 / 50 rounds up to 3, so page 4 is asked
  // for as well and has to be empty, or the ids below would no longer match.
  for (let page = 1; page <= Math.ceil(all.length / 50) + 1; page++) {
    seen.push(...(await get<TargetRecord[]>(`/alvos?page=${page}&limit=50&sort=cidade_estado`)));
  }
  // Sorting both lists of ids leaves the order out of the comparison, but a target that is
  // repeated or missing still shows.
  expect(seen.map(({ id }) => id).sort()).toEqual(all.map(({ id }) => id).sort());
  expect(seen.find(({ nome }) => !nome)).toBeUndefined();
  // A target reads the same in the list and on its own route.
  expect(await get(`/alvos/${seen[7]?.id}`)).toEqual(seen[7]);
});

it('refuses to sort targets by an unknown column', async () => {
  const { call, as } = await signedInPlanner();
  expect(await call('GET /alvos?page=1&sort=cor', { as })).toMatchObject({ status: 422 });
});

it('finds the targets that match at least one option of each filter', async () => {
  const { get } = await signedInPlanner();
  // Parses the answer with the client's own schema, so the conditions below see the targets as the
  // client does.
  const all = parse(list(targetRecord), await get('/alvos')) ?? [];
  const options = await get<TargetFilterOptions>('/alvos/filter-options');
  const person = options.responsaveis[0]?.value ?? '';
  const people = (target: TargetRecord) => target.responsaveis.map(({ usuario_id }) => usuario_id);
  // Each query stands beside the same condition written by hand. Options within a filter are
  // alternatives, as in status=true,false, while different filters must all hold, so cities
  // combined with the state PR find nothing. The two filters about responsible users are the
  // exception: they widen each other, and only the status narrows the result. Searches ignore
  // case, accents and outer spaces.
  const cases: [query: string, matches: (target: TargetRecord) => boolean][] = [
    ['status=true', ({ ativo }) => ativo],
    ['status=true,false', () => true],
    ['busca=%20sAbiÁ%20', ({ nome }) => nome.includes('Sabiá')],
    ['busca=sabia', ({ nome }) => nome.includes('Sabiá')],
    [`responsavel_ativo_usuario_ids=${person}`, (target) => people(target).includes(person)],
    [
      `responsavel_ativo_usuario_ids=${person}&sem_responsaveis=true&status=true`,
      (target) => target.ativo && (people(target).includes(person) || people(target).length === 0),
    ],
    ['geolocalizacao_estado=sem', ({ latitude }) => latitude === null],
    ['cidades=Santos,Campinas&ufs=PR', () => false],
    ['classificacao_ids=none', () => false],
  ];
  for (const [query, matches] of cases) {
    const found = await get<TargetRecord[]>(`/alvos?${query}`);
    // Compares only the numbers of targets. The query is passed as the message, so a failure tells
    // which case broke.
    expect(found.length, query).toBe(all.filter(matches).length);
  }
});

it('a target’s history shows the old and new values of changed fields and responsible users', async () => {
  const { as, call, get } = await signedInPlanner();
  const people = await get<ResponsibleCandidate[]>('/alvos/responsaveis');
  const [first, second] = people;
  if (!first || !second) throw new Error('The sample has people.');
  // The values are untidy on purpose: spaces around the code must go and the state must become
  // upper case. A radius of 0 must survive as 0 and not be taken for a missing value.
  const body = {
    codigo_externo: ' NOVA-1 ',
    nome: 'Sabiá Nova',
    ativo: true,
    estado: 'sp',
    raio_tolerancia_metros: 0,
    classificacao_ids: [],
    responsaveis: [{ usuario_id: first.id, papel: 'PRINCIPAL' }],
  };
  const { data: created } = await call<TargetRecord>('POST /alvos', { as, body });
  expect(created).toMatchObject({
    codigo_externo: 'NOVA-1',
    estado: 'SP',
    raio_tolerancia_metros: 0,
    responsavel_usuario_id: first.id,
  });

  const path = `/alvos/${created.id}` as const;
  // the client's form sends back the whole record, with the changes
  const change = {
    ...created,
    nome: 'Sabiá Velha',
    responsaveis: [{ usuario_id: second.id, papel: 'PRINCIPAL' }],
  };
  const { data: told } = await call<TargetRecord>(`PUT ${path}`, { as, body: change });
  // The server still lists the replaced person after the new one, and the client's parser drops
  // them. Sending the raw answer back would thus not be the same as sending the parsed one.
  expect(told.responsaveis.map(({ usuario_id }) => usuario_id)).toEqual([second.id, first.id]);
  const changed = parse(targetRecord, told);
  expect(changed?.responsaveis.map(({ usuario_id }) => usuario_id)).toEqual([second.id]);
  // Neither this save, which changes nothing, nor the second DELETE may add an event.
  await call(`PUT ${path}`, { as, body: changed });
  await call(`DELETE ${path}`, { as });
  await call(`DELETE ${path}`, { as });

  const history = await get<TargetEvent[]>(`${path}/timeline`);
  // The newest event comes first: the deactivation, then the change of name and principal, then
  // the creation.
  expect(history.map(({ tipo }) => tipo)).toEqual(['ALVO_ALTERADO', 'ALVO_ALTERADO', 'ALVO_CRIADO']);
  expect(history[1]?.alteracoes).toEqual([
    { campo: 'nome', label: 'Nome/descrição', valor_anterior: 'Sabiá Nova', valor_novo: 'Sabiá Velha' },
    {
      campo: 'responsaveis.PRINCIPAL',
      label: 'Responsável principal',
      valor_anterior: first.identificacao_label,
      valor_novo: second.identificacao_label,
    },
  ]);
});

it('refuses to save a target with an invalid value or with the code of another target', async () => {
  const { as, call, get } = await signedInPlanner();
  const [one, other] = await get<TargetRecord[]>('/alvos?status=false');
  if (!one || !other) throw new Error('The sample has inactive targets.');
  // Sends the complete record with a few members replaced, so a refusal can only come from those.
  const save = (changes: object) => call(`PUT /alvos/${one.id}`, { as, body: { ...one, ...changes } });
  expect(await save({ codigo_externo: other.codigo_externo })).toMatchObject({
    status: 409,
    code: 'TARGET_EXTERNAL_CODE_CONFLICT',
  });
  // Values just outside what is allowed, sent one at a time so that each must be reported under
  // its own field. Latitude ends at -90 and longitude at 180, and a name of spaces counts as
  // empty.
  const refused = { latitude: -91, longitude: 180.5, raio_tolerancia_metros: -1, nome: ' ' };
  for (const [field, value] of Object.entries(refused)) {
    const details = { fieldErrors: { [field]: [expect.any(String)] } };
    expect(await save({ [field]: value })).toMatchObject({ status: 422, details });
  }
  // The limit itself is valid, and one coordinate may be saved without the other.
  expect(await save({ latitude: -90, longitude: null })).toMatchObject({ status: 200 });
});

it('users see only their team’s targets, and can’t remove responsible users of other teams from them', async () => {
  const { as, backend, call, get } = await signedInPlanner('patricia@sabia.example');
  const portal = backend.data.portals.get(as.user.empresa_id);
  // Every profile of the Portal gets the right to edit, so the refusal at the end can't come from
  // a missing permission.
  for (const profile of portal?.perfis.values() ?? []) profile.permissoes.push('LOCAIS_EDITAR');
  const outsider = [...backend.data.accounts.values()].find(({ email }) => email === 'fabio@sabia.example');
  const own = await get<TargetRecord[]>('/alvos?status=true');
  const [reached] = own;
  const hidden = [...(portal?.alvos.values() ?? [])].find(
    ({ id }) => !own.some((target) => target.id === id),
  );
  if (!reached || !hidden || !outsider) throw new Error('The sample has several teams.');
  // A target out of reach answers 404 rather than 403, so the answer doesn't reveal that it
  // exists.
  expect(await call(`GET /alvos/${hidden.id}`, { as })).toMatchObject({ status: 404 });

  const links = portal?.alvos.get(reached.id)?.responsaveis;
  // Written straight into the stored data, since the routes wouldn't let this user add somebody
  // from another team. The null end date makes the link a current one.
  links?.push({ usuario_id: outsider.id, papel: 'CORRESPONSAVEL', vigente_ate: null });
  const locked = await get<ResponsibleCandidate[]>(`/alvos/responsaveis?alvo_id=${reached.id}`);
  // The outsider is offered for this target, but marked as not selectable, so a form can show the
  // link without letting it be changed.
  expect(locked.filter(({ selecionavel }) => !selecionavel).map(({ id }) => id)).toEqual([outsider.id]);
  const present = await get<TargetRecord>(`/alvos/${reached.id}`);
  const save = (body: object) => call(`PUT /alvos/${reached.id}`, { as, body });
  // Sending the outsider back unchanged is accepted. Only leaving them out is refused, as the last
  // line checks.
  expect(await save({ ...present, nome: 'Sabiá da Praça' })).toMatchObject({ status: 200 });
  const without = present.responsaveis.filter(({ usuario_id }) => usuario_id !== outsider.id);
  expect(await save({ ...present, responsaveis: without })).toMatchObject({ status: 422 });
});
