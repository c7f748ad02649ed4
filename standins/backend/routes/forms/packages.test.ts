/*
 * Runs form packages through the real routes: a form is exported from one Portal of a test server,
 * previewed and imported into another, and the stored records of both are compared. One user is
 * signed in to both Portals, and the requests run in that order because the import needs the
 * exported bytes. The tests also reach into the backend's data directly, to prepare a form before
 * its export and to look at the copy afterwards. A server started anew has its own sample data and
 * its own seal.
 */
import { expect, it } from 'vitest';
import type { PackageMappings, PackagePreview } from '../../../../src/form/authoring/formPackage';
import { getAccountByEmail, getPortalByName, type Portal } from '../../data/backendData';
import { questionsIn } from '../../forms/parts';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * Looks the form up in the stored records, so that tests can change it before an export. A missing
 * code throws, which points at the sample data and not at the route under test.
 */
const formOf = (portal: Portal, code: string) => {
  const form = [...portal.formularios.values()].find(({ codigo }) => codigo === code);
  if (!form) throw new Error(`There is no form ${code}.`);
  return form;
};

/** Signs in a user who may export forms from one Portal and import them into another. */
async function startWithTwoPortals() {
  const server = await startTestServer();
  const { backend, call, signIn } = server;
  const [from, to] = [getPortalByName(backend.data, SUPERMARKETS), getPortalByName(backend.data, BUILDINGS)];
  // The two sign-ins are of the same user but for different Portals: exports run with the first,
  // previews and imports with the second.
  const here = await signIn('fernanda@sabia.example', SUPERMARKETS);
  const there = await signIn('fernanda@sabia.example', BUILDINGS);
  const exported = (id: string, format = 'html') =>
    call<Buffer>(`GET /formularios/${id}/exportar?formato=${format}`, { as: here });
  // Builds the upload anew for each request. Without mappings the field is left out entirely,
  // which is what a preview sends.
  const bodyWith = (file: Buffer, mappings?: object) => {
    const body = new FormData();
    body.set('arquivo', new Blob([new Uint8Array(file)]), 'formulario.html');
    if (mappings) body.set('mapeamentos', JSON.stringify(mappings));
    return body;
  };
  const preview = (file: Buffer) =>
    call<PackagePreview>('POST /formularios/importar/preview', { as: there, body: bodyWith(file) });
  const take = (file: Buffer, mappings: Partial<PackageMappings>) =>
    call<{ formulario: { id: string; codigo: string } }>('POST /formularios/importar', {
      as: there,
      body: bodyWith(file, mappings),
    });
  // The category is taken from the receiving Portal, as the copy is filed there. The code differs
  // from the sample's codes, so that a first import meets no conflict.
  const [categoria_id = ''] = to.categorias_formularios.keys();
  const mappings = { codigo: 'VINDO-DE-FORA', categoria_id, classificacoes: {}, automacoes: [] };
  return { ...server, from, to, exported, preview, take, mappings };
}

it.each(['html', 'xml'])('imports all of a form from another Portal’s %s file', async (format) => {
  const { from, to, exported, preview, take, mappings } = await startWithTwoPortals();
  const original = formOf(from, 'PADRAO-LOJA');
  const [team = ''] = from.equipes.keys();
  // Changes the stored form itself, so the export contains a team that exists only in the sending
  // Portal.
  original.visibilidade = { tipo: 'ESTRUTURAS_ESPECIFICAS', equipe_ids: [team], usuario_ids: [] };
  const { data: file, headers } = await exported(original.id, format);
  expect(headers.get('content-disposition')).toContain(`tovalin-formulario-PADRAO-LOJA.${format}`);

  const questions = questionsIn(original);
  // The suggested code equals the original one here, as the receiving Portal has no form with that
  // code yet.
  expect((await preview(file)).data).toMatchObject({
    codigoOrigem: 'PADRAO-LOJA',
    codigoNovoSugerido: 'PADRAO-LOJA',
    formulario: {
      configuracoes: { visibilidadeTipo: 'ESTRUTURAS_ESPECIFICAS' },
      resumo: { totalPerguntas: questions.length, totalAssets: 1 },
    },
  });
  const { data } = await take(file, mappings);
  const copy = formOf(to, 'VINDO-DE-FORA');
  expect(data.formulario).toEqual({ id: copy.id, nome: original.nome, codigo: copy.codigo });
  // The kind of visibility survives, but the team is dropped because its id means nothing in the
  // receiving Portal. The copy therefore names no team until somebody chooses one.
  expect(copy.visibilidade).toEqual({ tipo: 'ESTRUTURAS_ESPECIFICAS', equipe_ids: [], usuario_ids: [] });
  const copied = questionsIn(copy);
  expect(copied.map(({ titulo }) => titulo)).toEqual(questions.map(({ titulo }) => titulo));
  // No question may keep its id: the filter collects copied questions whose id also occurs in the
  // original, and must find none.
  expect(copied.filter(({ id }) => questions.some((question) => question.id === id))).toEqual([]);
  // Follows each question's picture path into the given Portal's own store. Comparing bytes
  // instead of paths shows that the pictures themselves were copied, whatever path they got.
  // Questions without a picture add nothing to the list.
  const bytesOf = (portal: Portal, list: typeof questions) =>
    list.flatMap(({ imagem_ilustrativa_caminho: path }) =>
      path ? portal.imagens_perguntas.get(path)?.bytes : [],
    );
  expect(bytesOf(to, copied)).toEqual(bytesOf(from, questions));

  // Repeating the import with the same code is a conflict. The error's details carry a free code,
  // which the next request uses to import the same file successfully.
  const again = await take(file, mappings);
  expect(again).toMatchObject({ status: 409, code: 'FORM_CODE_EXISTS' });
  const { codigoNovoSugerido: codigo } = again.details as { codigoNovoSugerido: string };
  expect(await take(file, { ...mappings, codigo })).toMatchObject({ status: 201 });
  // The code is new here, so the empty category is the reason for the refusal.
  expect(await take(file, { ...mappings, codigo: 'X', categoria_id: '' })).toMatchObject({
    code: 'CATEGORY_MAPPING_REQUIRED',
  });
});

it('refuses to import a form from a file that was changed after its export', async () => {
  const { from, exported, preview } = await startWithTwoPortals();
  const form = formOf(from, 'PADRAO-LOJA');
  // The name contains markup, quotes and an ampersand. The file must hold it escaped, while the
  // preview must give back exactly the same text.
  form.nome = '<script>alert(1)</script> "Ronda" & cia';
  const { data: file } = await exported(form.id);
  const text = file.toString();
  expect(text).not.toContain('<script');
  expect((await preview(file)).data.formulario.nome).toBe(form.nome);

  // A second server exports the same sample form. Its file is unaltered but was sealed by another
  // seal, so the first server must refuse it too.
  const stranger = await startWithTwoPortals();
  const other = await stranger.exported(formOf(stranger.from, 'PADRAO-LOJA').id);
  // The signature stands in the last HTML comment of the file. Cutting the text there removes it
  // as a whole, which is reported as missing, not as invalid.
  const signature = text.lastIndexOf('<!--');
  // The invalid cases change a word inside the content, append text after the signature, cut off
  // the end of the signature, and use another server's file. The XML with an external entity has
  // no signature, so it is refused for that and its entity is never answered with content. The
  // last text is neither HTML nor XML.
  const refused: [string, string | Buffer][] = [
    ['SIGNATURE_INVALID', text.replace('Hortifrúti</h2>', 'Padaria</h2>')],
    ['SIGNATURE_INVALID', `${text}<p>Mais uma linha</p>`],
    ['SIGNATURE_INVALID', text.slice(0, -20)],
    ['SIGNATURE_INVALID', other.data],
    ['SIGNATURE_MISSING', text.slice(0, signature)],
    [
      'SIGNATURE_MISSING',
      '<?xml version="1.0"?><!DOCTYPE a [<!ENTITY b SYSTEM "file:///etc/passwd">]><a>&b;</a>',
    ],
    ['INVALID_FILE_TYPE', 'PK\u0003\u0004'],
  ];
  for (const [code, changed] of refused) {
    // Several cases expect the same code, so the end of the file's text is given as the message
    // that tells them apart.
    expect(await preview(Buffer.from(changed)), String(changed).slice(-60)).toMatchObject({
      status: 422,
      code,
    });
  }
});

it('importing a form deactivates automatic actions for a single user, as the file names no users', async () => {
  const { backend, from, to, exported, preview, take, mappings } = await startWithTwoPortals();
  const check = formOf(from, 'CONFERENCIA');
  const [classification] = from.classificacoes.values();
  const sendBack = check.automacao?.acoes[0];
  if (!classification || !sendBack) throw new Error('The sample has changed.');
  const joao = getAccountByEmail(backend.data, 'joao@sabia.example').id;
  const asked = check.secoes[0]?.questions[0];
  // The form now has three actions: the sample's own, a copy of it assigned to one user, and one
  // that sets a classification. The preview numbers them from 1 in this order, and the mappings
  // refer to them by these numbers.
  check.automacao?.acoes.push(
    { ...sendBack, designado_regra: 'USUARIO_ESPECIFICO', designado_usuario_id: joao },
    {
      id: 'x',
      tipo: 'ASSOCIAR_CLASSIFICACAO',
      ativa: true,
      programacao_modo: 'DATA_ATUAL',
      classificacao_id: classification.id,
    },
  );
  const { data: file } = await exported(check.id, 'xml');
  // The user's id must not leave the Portal, although the action that named him is still exported
  // with its rule.
  expect(file.toString()).not.toContain(joao);
  const { data: shown } = await preview(file);
  expect(shown.dependencias.automacoes).toMatchObject([
    { ordem: 1, formularioSugerido: { codigo: 'MANUTENCAO' } },
    { ordem: 2, designadoRegra: 'USUARIO_ESPECIFICO' },
    { ordem: 3, tipo: 'ASSOCIAR_CLASSIFICACAO' },
  ]);
  expect(shown.dependencias.classificacoes).toMatchObject([{ sugerida: classification.nome }]);

  // The mappings name no counterpart for the classification, so the import is refused. The next
  // check makes sure that no form was stored before the refusal.
  expect(await take(file, mappings)).toMatchObject({ status: 422, code: 'CLASSIFICATION_NOT_FOUND' });
  expect([...to.formularios.values()].some(({ codigo }) => codigo === mappings.codigo)).toBe(false);
  const [formulario_destino_id] = to.formularios.keys();
  // An empty text as the classification's counterpart is an accepted answer, unlike leaving the
  // name out. The third action depends on it and is missing from the copy.
  await take(file, {
    ...mappings,
    classificacoes: { [classification.nome]: '' },
    automacoes: [1, 2, 3].map((ordem) => ({ ordem, confirmado: true, formulario_destino_id })),
  });
  const copy = formOf(to, mappings.codigo);
  // Arrays must match in length, so exactly two actions remain. The first stays active and its
  // condition points to the copy's own question; the second is inactive because its user is
  // unknown here.
  expect(copy.automacao?.acoes).toMatchObject([
    { ativa: true, formulario_destino_id, condicao: { pergunta_id: copy.secoes[0]?.questions[0]?.id } },
    { ativa: false, formulario_destino_id },
  ]);
  // Without this check, the condition above would also pass if the copy had simply kept the
  // original question's id.
  expect(copy.secoes[0]?.questions[0]?.id).not.toBe(asked?.id);
});

it('if a form can’t be exported, the error names the question whose picture is missing', async () => {
  const { from, exported } = await startWithTwoPortals();
  const form = formOf(from, 'PADRAO-LOJA');
  const question = questionsIn(form).find(({ imagem_ilustrativa_caminho }) => imagem_ilustrativa_caminho);
  // Empties the picture store but leaves the path in the question, so the export finds a path
  // without bytes.
  from.imagens_perguntas.clear();
  expect((await exported(form.id)).details).toEqual({
    pergunta_id: question?.id,
    pergunta_titulo: question?.titulo,
  });
});
