/*
 * Uploads small text files to a target and checks what the server keeps, refuses and records in
 * the timeline. Every test gets a new server and a target that has no attachments yet, so it can
 * state exact counts and whole lists. Uploads go through one helper that fills in the form fields,
 * among them the ids by which repeated and related uploads are recognised.
 */
import { expect, it } from 'vitest';
import type { TargetAttachment, TargetEvent } from '../../../../src/client/records/target';
import { startTestServer } from '../../testing/testServer';

async function startWithTarget() {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn('thiago@sabia.example');
  const portal = backend.data.portals.get(as.user.empresa_id);
  const target = [...(portal?.alvos.values() ?? [])].find(({ anexos }) => anexos.length === 0);
  if (!portal || !target) throw new Error('The sample has targets without attachments.');
  const path = `/alvos/${target.id}` as const;

  // `upload` identifies one file, so sending it again counts as a repeat. `selection` is the same
  // for all calls by default, which makes the files count as chosen together.
  function send(name: string, content: string, upload: string, selection = 'one') {
    const body = new FormData();
    body.append('arquivo', new File([content], name));
    body.append('tipo', 'ARQUIVO');
    body.append('client_upload_id', upload);
    body.append('operacao_upload_id', selection);
    return call<TargetAttachment>(`POST ${path}/anexos`, { as, body });
  }
  const get = async <T>(rest: string) => (await call<T>(`GET ${path}${rest}`, { as })).data;
  return { as, call, get, path, portal, send };
}

it('a target accepts only as many attachments as its Portal allows', async () => {
  const { get, portal, send } = await startWithTarget();
  portal.alvo_anexo_quantidade_max = 2;
  // Sends all three at once, so the limit has to hold for uploads that overlap. Any of them may be
  // the one refused, hence the sorting.
  const responses = await Promise.all(['a', 'b', 'c'].map((file) => send(`${file}.txt`, file, file)));
  expect(responses.map(({ status }) => status).sort()).toEqual([201, 201, 409]);
  expect(await get('/anexos/limites')).toMatchObject({ quantidade_ativa: 2, quantidade_max: 2 });
  const [latest] = await get<TargetEvent[]>('/timeline');
  // The empty object matches any attachment, but the array must have exactly two: both uploads
  // share one event.
  expect(latest).toMatchObject({ tipo: 'ANEXOS_ADICIONADOS', anexos: [{ tipo: 'ARQUIVO' }, {}] });
});

it('stores a repeated upload only once, and returns the file under its original name', async () => {
  const { as, call, get, path, send } = await startWithTarget();
  const { data: sent } = await send('relatório final.csv', 'a;b', 'upload');
  expect((await send('relatório final.csv', 'a;b', 'upload')).data.id).toBe(sent.id);
  const file = await call<Buffer>(`GET ${path}/anexos/${sent.id}/download`, { as });
  // The file was created without a type, so `text/csv` doesn't come from the sender.
  expect([String(file.data), file.headers.get('content-type')]).toEqual(['a;b', 'text/csv']);
  // The plain name is reduced to ASCII for clients that don't read `filename*`, which carries the
  // accents percent-encoded.
  expect(file.headers.get('content-disposition')).toBe(
    `attachment; filename="relatorio final.csv"; filename*=UTF-8''relat%C3%B3rio%20final.csv`,
  );
  // Deletes twice, yet the timeline below, newest first, has a single removal. The repeated upload
  // left no second event either.
  for (let round = 0; round < 2; round++) await call(`DELETE ${path}/anexos/${sent.id}`, { as });
  expect(await get('/anexos')).toEqual([]);
  const history = await get<TargetEvent[]>('/timeline');
  expect(history.map(({ tipo }) => tipo)).toEqual(['ANEXO_REMOVIDO', 'ARQUIVO_ADICIONADO', 'ALVO_CRIADO']);
});

it('refuses an attachment whose content doesn’t match its file extension', async () => {
  const { send } = await startWithTarget();
  // The same text is sent under each name, and the name is passed to `expect` so that a failure
  // shows which one was accepted.
  for (const name of ['planta.pdf', 'fachada.png', 'programa.exe', 'sem extensão']) {
    expect((await send(name, 'only text', name)).status, name).toBe(422);
  }
});
