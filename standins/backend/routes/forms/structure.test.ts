/*
 * Edits sample forms through the routes for sections, questions, options and rules, and checks
 * what the answers and the stored records then contain. A shared start signs in an editor and
 * gives the tests helpers bound to one form: one sends a change, another reads the structure anew.
 * Besides the values, the tests check which `updated_at` a change may touch, which settings and
 * rules are refused, and that executions keep what they froze. Some tests compare with the
 * backend's own objects, which the routes change in place.
 */
import { expect, it } from 'vitest';
import type { FormRecord, QuestionTypeRecord } from '../../../../src/form/authoring/records';
import type {
  FormOption,
  FormQuestion,
  FormRule,
  FormSection,
} from '../../../../src/form/records/formRecords';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * A small picture that the upload accepts and that is served back as image/png.
 */
const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

async function startWithForm(code = 'PADRAO-LOJA') {
  const server = await startTestServer();
  const as = await server.signIn('thiago@sabia.example');
  const portal = getPortalByName(server.backend.data, SUPERMARKETS);
  const form = [...portal.formularios.values()].find(({ codigo }) => codigo === code);
  if (!form) throw new Error(`There is no form ${code}.`);
  // The constant type keeps the literal start of the path, so the routes built from it still fit
  // the type of `call`.
  const path = `/formularios/${form.id}` as const;
  const send = <T>(method: 'POST' | 'PUT' | 'DELETE', part: string, body?: unknown) =>
    server.call<T>(`${method} ${path}/${part}`, { as, body });
  // Asks the server on each call. A result therefore shows the state at that moment and must be
  // fetched again after a change.
  const structure = async () => (await server.call<FormSection[]>(`GET ${path}/estrutura`, { as })).data;
  const types = (await server.call<QuestionTypeRecord[]>('GET /formularios/tipos-pergunta', { as })).data;
  const typeId = (wanted: string) => types.find(({ codigo }) => codigo === wanted)?.id;
  return { ...server, as, portal, form, path, send, structure, types, typeId };
}

it('adding questions, options and rules doesn’t change the version of the form or of its section', async () => {
  const { send, structure, typeId, call, as, path, types, backend } = await startWithForm();
  expect(types).toEqual(backend.data.questionTypes);
  // The form's version is read before and after the additions; both reads must give the same time.
  const formVersion = async () => (await call<FormRecord>(`GET ${path}`, { as })).data.updated_at;
  const before = await formVersion();
  const { data: section } = await send<FormSection>('POST', 'secoes', { nome: 'Estoque', ordem: 9 });
  const asked = {
    secao_id: section.id,
    tipo_pergunta_id: typeId('SIM_NAO'),
    titulo: 'Está cheio?',
    ordem: 1,
  };
  const { data: question } = await send<FormQuestion>('POST', 'perguntas', asked);
  const { data: other } = await send<FormQuestion>('POST', 'perguntas', {
    ...asked,
    titulo: 'Por quê?',
    ordem: 2,
  });
  const own = `perguntas/${question.id}`;
  const options = await Promise.all(
    ['Sim', 'Não'].map((descricao, ordem) => send<FormOption>('POST', `${own}/opcoes`, { descricao, ordem })),
  );
  // The comparison value is sent on purpose although the condition is about an option: the answer
  // must hold null instead of 3. The section target, which isn't sent, must come back as null too.
  const rule = {
    tipo_condicao: 'OPCAO',
    opcao_origem_id: options[0]?.data.id,
    valor_comparacao: 3,
    tipo_acao: 'MOSTRAR_PERGUNTA',
    pergunta_destino_id: other.id,
  };
  const { data: made } = await send<FormRule>('POST', `${own}/regras`, rule);
  expect(made).toMatchObject({ ...rule, valor_comparacao: null, secao_destino_id: null, ativa: true });

  const built = (await structure()).find(({ id }) => id === section.id);
  // The section was given two questions since its creation, yet its time must be the one from the
  // first answer. Otherwise an editor who has the section open would be told of a change to it
  // that nobody made.
  expect(built?.updated_at).toBe(section.updated_at);
  // The question likewise keeps its time, though options and a rule were added to it.
  expect(built?.questions[0]).toMatchObject({
    updated_at: question.updated_at,
    tipo_pergunta_codigo: 'SIM_NAO',
    exibir_no_pdf: true,
    options: [{ descricao: 'Sim' }, { descricao: 'Não' }],
    rules: [{ id: made.id }],
  });
  // A setting of another question type must be absent altogether, not merely null.
  expect(built?.questions[0]).not.toHaveProperty('nota_modo_entrada');
  expect(await formVersion()).toBe(before);

  // Only the order is sent. The title must stay, and this time the question's own version must
  // change.
  const moved = await send<FormQuestion>('PUT', own, { ordem: 7 });
  expect(moved.data).toMatchObject({ ordem: 7, titulo: 'Está cheio?' });
  expect(moved.data.updated_at).not.toBe(question.updated_at);
});

it('moving a question keeps its rules, and deleting a section also deletes its questions', async () => {
  const { send, structure, form } = await startWithForm();
  const [first, second] = await structure();
  const question = first?.questions.find(({ rules }) => rules.length > 0);
  if (!first || !second || !question) throw new Error('The sample form has changed.');
  const { tipo_pergunta_id, ...rest } = question;
  // Sends the question as an editor holds it, with another section's id. The move happens through
  // this one field; the rest is unchanged.
  await send('PUT', `perguntas/${question.id}`, { ...rest, tipo_pergunta_id, secao_id: second.id });
  const moved = await structure();
  expect(moved[0]?.questions.map(({ id }) => id)).not.toContain(question.id);
  // A moved question goes to the end of its new section and keeps its id and its rules.
  expect(moved[1]?.questions.at(-1)).toMatchObject({ id: question.id, rules: question.rules });
  await send('DELETE', `secoes/${second.id}`);
  // Looks at the stored form itself, so a question that had merely been hidden from the answer
  // would still be found.
  const left = form.secoes.flatMap(({ questions }) => questions.map(({ id }) => id));
  expect(left).not.toContain(question.id);
  expect(await send('PUT', `perguntas/${question.id}`, { ordem: 1 })).toMatchObject({ status: 404 });
});

it('accepts every question of the sample forms if it is saved unchanged', async () => {
  const { portal, call, as } = await startWithForm();
  for (const form of portal.formularios.values()) {
    for (const question of form.secoes.flatMap(({ questions }) => questions)) {
      // The route writes into the stored question, which is the object of this loop. Without the
      // clone, the comparison below would compare the saved question with itself and prove little.
      const given = structuredClone(question);
      const saved = await call(`PUT /formularios/${form.id}/perguntas/${question.id}`, { as, body: given });
      // The time is the one field that a save renews even if nothing else changes, so any text is
      // accepted for it.
      expect(saved.data, question.titulo).toMatchObject({ ...given, updated_at: expect.any(String) });
    }
  }
});

it('refuses an invalid setting of a question only if the question’s type uses that setting', async () => {
  const { send, structure, typeId } = await startWithForm();
  const question = (await structure())[0]?.questions[0];
  // Each call saves the same question under the given type, so one question passes through all the
  // types of the table.
  const save = (type: string, settings: object) =>
    send('PUT', `perguntas/${question?.id}`, { tipo_pergunta_id: typeId(type), ...settings });
  // Each row has a type, settings it refuses and the change that makes them acceptable. The limits
  // are inclusive: a top grade of 10 passes and 11 doesn't, and a minimum of 5 goes with a maximum
  // of 5 but not 4. For photos, a maximum of 0 doesn't conflict with a minimum of 3.
  const refused: [string, object, object][] = [
    ['NOTA', { nota_modo_entrada: 'ESTRELAS', nota_maxima: 11 }, { nota_maxima: 10 }],
    ['NUMERO', { valor_minimo: 5, valor_maximo: 4 }, { valor_maximo: 5 }],
    ['FOTO', { minimo_fotos: 3, maximo_fotos: 2 }, { maximo_fotos: 0 }],
    ['ARQUIVO', { maximo_arquivos: 21 }, { maximo_arquivos: 20 }],
    ['ARQUIVO', { tipos_permitidos: ['EXE'] }, { tipos_permitidos: ['EXE', 'PDF'] }],
  ];
  for (const [type, bad, good] of refused) {
    expect(await save(type, bad), type).toMatchObject({ status: 422 });
    // A short text question has none of these settings, so the very values refused above must not
    // prevent saving it.
    expect(await save('TEXTO_CURTO', bad), type).toMatchObject({ status: 200 });
    // The corrected values are spread last and replace the bad ones: for the number, 5 and 4
    // become 5 and 5.
    expect(await save(type, { ...bad, ...good }), type).toMatchObject({ status: 200 });
  }
});

it('refuses a question’s rule if it depends on another question’s option or leads back to the question', async () => {
  const { send, structure } = await startWithForm();
  const sections = await structure();
  const questions = sections.flatMap((section) => section.questions);
  const source = questions.find(({ rules }) => rules.length > 0);
  // Has options of its own, so its first option exists in the form but belongs to the wrong
  // question.
  const stranger = questions.find((question) => question !== source && question.options.length > 0);
  const rule = source?.rules[0];
  const save = (change: object) =>
    send('PUT', `perguntas/${source?.id}/regras/${rule?.id}`, { ...rule, ...change });
  // The unchanged rule must be accepted first. Only then does a refusal below result from the one
  // field that was changed.
  expect(await save({})).toMatchObject({ status: 200 });
  // In order: an option of another question, the question itself as its target, a section's id
  // where a question's is needed, an action on a section while the rule targets a question, and a
  // numeric condition for a rule made for an option.
  for (const change of [
    { opcao_origem_id: stranger?.options[0]?.id },
    { pergunta_destino_id: source?.id },
    { pergunta_destino_id: sections[0]?.id },
    { tipo_acao: 'OCULTAR_SECAO' },
    { tipo_condicao: 'NUMERICO' },
  ]) {
    expect(await save(change), JSON.stringify(change)).toMatchObject({ status: 422 });
  }
});

it('executions keep a question’s picture after it was replaced or deleted in the form', async () => {
  const { send, structure, call, as, path, portal, form } = await startWithForm();
  const execution = [...portal.execucoes.values()].find(({ record }) => record.formulario_id === form.id);
  // A deep copy, as comparing the stored snapshot with itself would hide a change made in place.
  const frozen = structuredClone(execution?.record.formulario_snapshot);
  const question = (await structure())
    .flatMap(({ questions }) => questions)
    .find((q) => q.imagem_ilustrativa_caminho);
  if (!question?.imagem_ilustrativa_caminho) throw new Error('The sample shows a picture.');
  // Keeps the reference to the stored bytes, so the last check can demand the identical buffer.
  const oldBytes = portal.imagens_perguntas.get(question.imagem_ilustrativa_caminho)?.bytes;
  const image = `perguntas/${question.id}/imagem-ilustrativa`;
  const upload = (bytes: Buffer) => {
    const body = new FormData();
    body.set('arquivo', new Blob([new Uint8Array(bytes)]), 'foto.png');
    return send<FormQuestion>('POST', image, body);
  };
  // An SVG can carry script, and it must be refused even though the upload names the file as a
  // PNG.
  expect(await upload(Buffer.from('<svg onload="alert(1)"/>'))).toMatchObject({ status: 422 });
  const paths = [(await upload(PIXEL)).data, (await upload(PIXEL)).data].map(
    (q) => q.imagem_ilustrativa_caminho,
  );
  // The same picture is uploaded twice and must still get two paths, both different from the
  // original one. No upload may overwrite bytes under a path that an execution's snapshot may
  // still use.
  expect(new Set([...paths, question.imagem_ilustrativa_caminho]).size).toBe(3);
  const shown = await call<Buffer>(`GET ${path}/${image}`, { as });
  expect(shown.headers.get('content-type')).toBe('image/png');
  expect(shown.data.equals(PIXEL)).toBe(true);

  await send('DELETE', image);
  expect(await call(`GET ${path}/${image}`, { as })).toMatchObject({ status: 404 });
  await send('DELETE', `perguntas/${question.id}`);
  // Neither the replacement, the deletion of the picture nor that of the question may remove the
  // first picture from the store, since the snapshot still refers to its path.
  expect(portal.imagens_perguntas.get(question.imagem_ilustrativa_caminho)?.bytes).toBe(oldBytes);
  expect(execution?.record.formulario_snapshot).toEqual(frozen);
});
