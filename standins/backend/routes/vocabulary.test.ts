/*
 * Tests over HTTP that a Portal's vocabulary is merged with the defaults when saved, and that
 * saving an empty object brings all defaults back.
 */
import { expect, it } from 'vitest';
import type { PortalVocabulary } from '../../../src/client/records/portal';
import { startTestServer } from '../testing/testServer';

it('saving no vocabulary for a Portal restores the default one', async () => {
  const { call, signIn } = await startTestServer();
  const as = await signIn('roberto@ipe.example');
  const save = async (body: object) =>
    (await call<PortalVocabulary>('PUT /nomenclaturas', { as, body })).data;

  const detalheAlvo = { campos: { telefone: false }, responsaveisVisivel: true, ocultarSemValor: true };
  const listaAlvo = { colunas: ['codigo_externo', 'nome', 'cidade'] };
  // Sends only the plural of one term and one field of the detail page. The members left out must
  // still come back filled with defaults.
  const changed = await save({ execucao: { plural: 'Inspeções' }, detalheAlvo, listaAlvo });
  expect(changed).toMatchObject({
    alvo: { singular: 'Alvo', plural: 'Alvos' },
    execucao: { singular: 'Execução', plural: 'Inspeções' },
    responsavelPrincipal: { label: 'Técnico titular' },
    detalheAlvo: { ocultarSemValor: true, campos: { telefone: false, endereco: true } },
    listaAlvo,
  });
  expect((await call('GET /nomenclaturas', { as })).data).toEqual(changed);
  // The empty save also drops 'Técnico titular', a label that was stored beforehand and that this
  // client never sent.
  expect(await save({})).toMatchObject({
    execucao: { plural: 'Execuções' },
    responsavelPrincipal: { label: 'Responsável principal' },
    detalheAlvo: { ocultarSemValor: false, campos: { telefone: true } },
  });
});
