/*
 * Tests the paged loading of links and their grouping by process against a simulated server. Short
 * names such as 'a1' describe the pages, and `read` turns them into responses while it records the
 * requested offsets. The failure cases change either the pages or the announced totals.
 */
import { expect, it } from 'vitest';
import type { FormProcessLink } from '../../../form/records/processRecords';
import { groupLinksByProcess, loadAllFormProcessLinks } from './processLinks';

/** Link to a stage such as "a1" in the process "a". */
const link = (name: string): FormProcessLink => ({
  processo: { id: name.charAt(0), nome: `Processo ${name.charAt(0)}`, situacao: 'ATIVO' },
  revisao: { id: 'r' },
  etapa: { id: name },
});

/** Simulates a server that sends two links per page. */
function read(pages: string[], totals: number[] = [pages.join('').split(' ').length]) {
  // Filled while loading runs, so tests must await `links` before they check it.
  const asked: number[] = [];
  const links = loadAllFormProcessLinks(
    async (_, offset) => {
      // `push` returns the new length, so the first request gets page 0. Pages follow the order of
      // requests, not the offset.
      const page = asked.push(offset) - 1;
      // A single total holds for all pages; [3, 4] announces another one on the second.
      const total = totals[page] ?? totals[0] ?? 0;
      // Splitting an empty text gives one empty name, which the filter removes to make an empty
      // page.
      const itens = (pages[page] ?? '').split(' ').filter(Boolean).map(link);
      return { pagina: { total }, totais: { processos: 1, etapas: total }, itens };
    },
    2,
    3,
  );
  return { links, asked };
}

it('loads all processes that use a form, page by page, and groups their stages by process', async () => {
  const { links, asked } = read(['a1 b1', 'a2 c1', 'a3'], [5]);
  const whole = await links;
  expect(asked).toEqual([0, 2, 4]);
  // The server announces one process per page, but the loader counts three in the links and keeps
  // the larger number.
  expect(whole.totais).toEqual({ processos: 3, etapas: 5 });
  expect(groupLinksByProcess(whole)).toMatchObject([
    { id: 'a', nome: 'Processo a', stageCount: 3 },
    { id: 'b', stageCount: 1 },
    { id: 'c', stageCount: 1 },
  ]);
  expect((await read([''], [0]).links).itens).toEqual([]);
});

// `pagina` has no total here, so the expected number of links comes from `totais.etapas`.
it('doesn’t treat two stages without an id as duplicates in the list of a form’s processes', async () => {
  const itens = [link('a'), link('a')].map((each) => ({ ...each, etapa: { id: '' } }));
  const page = { pagina: {}, totais: { processos: 0, etapas: 2 }, itens };
  expect(groupLinksByProcess(await loadAllFormProcessLinks(async () => page))).toMatchObject([
    { id: 'a', stageCount: 2 },
  ]);
});

// With two links per page and at most three pages, the limit is six links. The last column is a
// part of the message, as `toThrow` looks for a substring.
it.each<[string, string[], number[], string]>([
  ['a page that isn’t full', ['a1 a2', 'a3'], [5], 'Página intermediária incompleta'],
  ['an empty page', ['a1 a2', ''], [3], 'Página de dependências incompleta'],
  ['more links than announced', ['a1 a2', 'a3 a4'], [3], 'excedeu o total esperado (3)'],
  ['links although it announced none', ['a1'], [0], 'quando total esperado era 0'],
  [
    'another total on the second page',
    ['a1 a2', 'a3'],
    [3, 4],
    'divergiu entre páginas (inicial: 3, página 2: 4)',
  ],
  [
    'the same stage twice',
    ['a1 a2', 'a1'],
    [3],
    '1 duplicidade(s) canônica(s) Processo/Revisão/Etapa (a:r:a1)',
  ],
  [
    'more links than the limit',
    ['a1 a2', 'a3 a4', 'a5 a6', 'a7'],
    [7],
    'Limite operacional de paginação excedido (6 vínculos)',
  ],
])('refuses the list of a form’s processes if the server sends %s', async (_, pages, totals, sentence) => {
  await expect(read(pages, totals).links).rejects.toThrow(sentence);
});
