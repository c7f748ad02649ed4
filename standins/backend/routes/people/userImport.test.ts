/*
 * Sends one spreadsheet through the whole user import: first the preview, then the confirmation
 * twice. The sheet is built from the headings of the downloaded template and holds valid and
 * faulty rows. The counts and stored accounts show that the preview writes nothing, that the
 * confirmation does what was announced, and that repeating it changes nothing more.
 */
import readSheets from 'read-excel-file/node';
import { expect, it } from 'vitest';
import writeSheet from 'write-excel-file/node';
import type { UserImportPreview } from '../../../../src/client/records/people/userImport';
import { getAccountByEmail } from '../../data/backendData';
import { startTestServer } from '../../testing/testServer';

it('imports users as the preview showed, and changes nothing when the file is sent again', async () => {
  const { backend, call, signIn, url } = await startTestServer();
  const as = await signIn('beatriz@sabia.example');
  const { data: template } = await call<Buffer>('GET /usuarios/importacao/modelo', { as });
  // The headings come from the template itself, so the sheet passes the heading check without a
  // second copy of the names here.
  const headings = (await readSheets(template))[0]?.data[0]?.map(String) ?? [];
  // The first four rows are valid and the other seven each hold an error. The two "repetida" rows
  // differ in case alone and are both rejected, so neither wins over the other.
  const rows = [
    ['N-1', 'Nívea Prates', 'Nivea@sabia.example', null, null],
    ['N-2', 'Outro nome', 'roberto@ipe.example', null, null],
    [null, null, 'luana@sabia.example', ' [limpar] ', null],
    [null, null, 'diego@sabia.example', null, 'ativo'],
    ['N-3', null, 'sem-nome@sabia.example', null, null],
    ['N-4', 'Sem e-mail', null, null, null],
    ['N-5', 'Uma', 'repetida@sabia.example', null, null],
    ['N-6', 'Outra', 'Repetida@sabia.example', null, null],
    ['1001', 'Código de outra', 'outra@sabia.example', null, null],
    [null, null, 'joao@sabia.example', null, 'Inativo'],
    [null, null, 'leandro@sabia.example', null, 'talvez'],
  ];
  const sheet = await writeSheet([headings, ...rows]).toBuffer();
  // The answer is returned as raw text, because the confirmation sends a line of JSON whose exact
  // form, with its closing line break, is compared below.
  const send = async (step: 'preview' | 'confirmar') => {
    const body = new FormData();
    body.append('arquivo', new File([new Uint8Array(sheet)], 'pessoas.xlsx'));
    const headers = { authorization: `Bearer ${as.access_token}` };
    return (await fetch(`${url}/usuarios/importacao/${step}`, { method: 'POST', body, headers })).text();
  };

  const before = backend.data.accounts.size;
  const { rows: previews, summary }: UserImportPreview = JSON.parse(await send('preview')).data;
  expect(previews.map(({ acao }) => acao)).toEqual([
    ...['CRIAR', 'CRIAR', 'ATUALIZAR', 'SEM_ALTERACAO'],
    ...Array(7).fill('ERRO'),
  ]);
  expect(summary).toMatchObject({ totalLinhas: 11, linhasValidas: 4, linhasComErro: 7 });
  expect(previews[4]?.erros).toEqual(['Nome: Preencha este campo.']);
  // Roberto already has an account, so the row creates just his link to this Portal. The one
  // notice goes with this row, whose different name is not taken over.
  expect(previews[1]?.avisos).toHaveLength(1);
  expect(backend.data.accounts.size).toBe(before);

  const result = (counts: object) => `${JSON.stringify({ type: 'result', data: { summary: counts } })}\n`;
  expect(await send('confirmar')).toBe(result({ criadas: 2, atualizadas: 1, semAlteracao: 1, ignoradas: 7 }));
  // The two created and the one updated now count as unchanged: 2 + 1 + 1 = 4. The faulty rows
  // stay at 7.
  expect(await send('confirmar')).toBe(result({ criadas: 0, atualizadas: 0, semAlteracao: 4, ignoradas: 7 }));
  // Two rows count as created but there is one new account, Nívea's, since Roberto's existed
  // before.
  expect(backend.data.accounts.size).toBe(before + 1);
  expect(getAccountByEmail(backend.data, 'roberto@ipe.example').nome).toBe('Roberto Salgado');
  expect(getAccountByEmail(backend.data, 'luana@sabia.example').telefone).toBeNull();
});
