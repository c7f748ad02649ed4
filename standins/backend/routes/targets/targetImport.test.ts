/*
 * Tests the spreadsheet import of targets from end to end, over HTTP against a test server. Rows
 * written as plain objects are turned into a real workbook under the headings of the server's own
 * template, then sent to the preview or the confirming step. The tests compare the answers with
 * the Portal's data in memory, which the server shares with them. Each test starts a server of its
 * own, and the order of its steps matters, since every confirmed import builds on the one before.
 */
import readSheets from 'read-excel-file/node';
import { expect, it } from 'vitest';
import writeSheet from 'write-excel-file/node';
import type { TargetImportPreview } from '../../../../src/client/records/targetImport';
import { getPortalByName } from '../../data/backendData';
import { currentResponsibleLinks } from '../../data/targets';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

type Row = Partial<Record<string, string>>;

/**
 * Signs in, downloads the template and returns the two import steps as functions, along with the
 * Portal whose data they change.
 */
async function startImport() {
  const { backend, call, signIn, url } = await startTestServer();
  const as = await signIn('thiago@sabia.example');
  const { data: template } = await call<Buffer>('GET /alvos/importacao/modelo', { as });
  const headings = (await readSheets(template))[0]?.data[0]?.map(String) ?? [];

  /** Columns that a row doesn't name stay blank. */
  async function send(step: 'preview' | 'confirmar', rows: Row[], mode = 'ADICIONAR') {
    // Cells follow the order of the template's headings, not that of the row's keys. A key that
    // matches no heading is silently left out, so a typo in a test row shows up as a blank cell.
    const cells = rows.map((row) => headings.map((heading) => row[heading] ?? null));
    const sheet = await writeSheet([headings, ...cells]).toBuffer();
    const body = new FormData();
    body.append('arquivo', new File([new Uint8Array(sheet)], 'lojas.xlsx'));
    body.append('modo_classificacoes', mode);
    body.append('modo_responsaveis', mode);
    const headers = { authorization: `Bearer ${as.access_token}` };
    const response = await fetch(`${url}/alvos/importacao/${step}`, { method: 'POST', body, headers });
    return response.text();
  }
  const preview = async (rows: Row[]): Promise<TargetImportPreview> =>
    JSON.parse(await send('preview', rows)).data;
  // Without a mode the import runs as ADICIONAR, for classifications and responsible users alike.
  const confirm = (rows: Row[], mode?: string) => send('confirmar', rows, mode);
  return { portal: getPortalByName(backend.data, SUPERMARKETS), preview, confirm };
}

const code = 'Código de identificação';
const name = 'Nome/descrição';

it('imports targets as the preview showed, and changes nothing when the file is sent again', async () => {
  const { portal, preview, confirm } = await startImport();
  const [known, other] = [...portal.alvos.values()];
  if (!known || !other) throw new Error('The sample has targets.');
  // One row for each outcome, in the order of the actions expected below. The first creates, the
  // second updates, and the third names only a code and so changes nothing. The other five fail: a
  // new target without a name, an unknown classification, a latitude that is no number, and two
  // rows that share the code NOVA-5, both of which are refused.
  const rows: Row[] = [
    { [code]: 'NOVA-1', [name]: 'Sabiá Nova', Latitude: '-23,5' },
    { [code]: known.codigo_externo, Bairro: 'Vila Nova', Observações: ' [limpar] ' },
    { [code]: other.codigo_externo },
    { [code]: 'NOVA-2' },
    { [code]: 'NOVA-3', [name]: 'Uma', Classificações: 'Desconhecida' },
    { [code]: 'NOVA-4', [name]: 'Uma', Latitude: 'norte' },
    { [code]: 'NOVA-5', [name]: 'Uma' },
    { [code]: 'NOVA-5', [name]: 'Outra' },
  ];
  const before = portal.alvos.size;
  const { summary, rows: previews } = await preview(rows);
  expect(previews.map(({ acao }) => acao)).toEqual([
    ...['CRIAR', 'ATUALIZAR', 'SEM_ALTERACAO'],
    ...Array(5).fill('ERRO'),
  ]);
  expect(summary).toMatchObject({ totalLinhas: 8, linhasValidas: 3, linhasComErro: 5 });
  expect(previews[3]).toMatchObject({ linha: 5, erros: [`${name}: Preencha este campo.`] });
  expect(portal.alvos.size).toBe(before);

  // The confirming step answers with lines of JSON, and here a single result line is the entire
  // answer. Comparing the exact text also fixes the order of the counts.
  const result = (counts: object) => `${JSON.stringify({ type: 'result', data: { summary: counts } })}\n`;
  expect(await confirm(rows)).toBe(result({ criadas: 1, atualizadas: 1, semAlteracao: 1, ignoradas: 5 }));
  // NOVA-1 exists by now and the known target already has its new values, so all three valid rows
  // count as unchanged. The five faulty rows are skipped again without stopping the others.
  expect(await confirm(rows)).toBe(result({ criadas: 0, atualizadas: 0, semAlteracao: 3, ignoradas: 5 }));
  // A Map keeps the order of insertion, so the last target is the one just created. Its latitude
  // was written with a decimal comma, '-23,5'.
  expect([...portal.alvos.values()].at(-1)).toMatchObject({
    nome: 'Sabiá Nova',
    latitude: -23.5,
    ativo: true,
  });
  // The word [limpar] empties a field, whatever its case and the spaces around it. A blank cell
  // would have left the old text alone.
  expect(known).toMatchObject({ bairro: 'Vila Nova', descricao: null });
});

it('an import can add responsible users to a target, or replace all of them', async () => {
  const { portal, preview, confirm } = await startImport();
  const target = [...portal.alvos.values()].find(
    (candidate) => currentResponsibleLinks(candidate).length === 2,
  );
  const [principal, support] = target?.responsaveis ?? [];
  if (!target || !principal || !support) throw new Error('The sample has a principal and a support.');
  const roles = () => currentResponsibleLinks(target).map(({ papel }) => papel);
  // 1014 and 1015 are the codes of two workers
  const row = { [code]: target.codigo_externo, 'Responsável principal': '1014', Responsáveis: '1014; 1015' };

  const [{ responsavelPrincipalFinal, responsaveisAdicionar } = {}] = (await preview([row])).rows;
  expect(responsavelPrincipalFinal).toMatch(/^1014 - /);
  expect(responsaveisAdicionar).toContain(responsavelPrincipalFinal);
  await confirm([row]);
  // Nobody is dropped when adding: two links and two newly named people make four. There is still
  // just one PRINCIPAL, so a previous one has to take another role.
  expect(roles().sort()).toEqual(['APOIO', 'CORRESPONSAVEL', 'CORRESPONSAVEL', 'PRINCIPAL']);
  await confirm([row], 'REDEFINIR');
  // REDEFINIR leaves only the people whom the row names. 1014 appears in both columns but gets a
  // single link.
  expect(roles().sort()).toEqual(['CORRESPONSAVEL', 'PRINCIPAL']);
  await confirm([{ [code]: target.codigo_externo, Responsáveis: '[LIMPAR]' }]);
  // Clearing the list works even in the mode that adds, and it spares the principal, who has a
  // column of their own.
  expect(roles()).toEqual(['PRINCIPAL']);
});
