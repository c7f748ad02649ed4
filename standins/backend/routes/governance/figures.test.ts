/*
 * Checks the figures of the dashboard and of the operational report against a handful of
 * executions whose totals can be worked out by hand. The setup moves the clock to a fixed moment,
 * empties a sample Portal and fills it with six executions. The tests then read the figures
 * through the server as a signed-in user, so permissions and query filters take part. Changing one
 * row of the setup changes the expected numbers in both tests.
 */
import { expect, it } from 'vitest';
import type { DashboardSummary } from '../../../../src/client/records/figures/dashboard';
import type { OperationalSummary } from '../../../../src/client/records/figures/operational';
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { NO_SCORE } from '../../../../src/form/scores/scoring';
import { getPortalByName } from '../../data/backendData';
import { startTestServer } from '../../testing/testServer';

/**
 * One execution to create: when it was created, the fields that differ from the sample, and how
 * many pieces of evidence it has, none if left out.
 */
type Work = [
  created: string,
  fields: Partial<Omit<ExecutionRecord, 'formulario_snapshot'>>,
  evidence?: number,
];

/** Starts a server on 10 March 2027, with a Portal that has only the executions below. */
async function startWithFewExecutions() {
  const server = await startTestServer();
  // The clock is moved by the difference between the wanted moment and the real time, so the tests
  // don't depend on the day they run.
  server.advanceClock(Date.parse('2027-03-10T15:00:00.000Z') - Date.now());
  const portal = getPortalByName(server.backend.data, 'Mercados Sabiá');
  // The sample lends its form snapshot and a photo to every execution below. One without a review
  // is chosen so that the copies bring no pending reviews with them.
  const sample = [...portal.execucoes.values()].find(({ midias, revisao }) => midias.length > 0 && !revisao);
  const [first, second] = [...portal.alvos.keys()];
  const photo = sample?.midias[0];
  if (!sample || !photo || !first || !second) throw new Error('The sample has evidence and targets.');
  const began = '2027-03-09T12:00:00.000Z';
  const done = { status: 'FINALIZADA', iniciado_em: began, finalizado_em: began } as const;
  const graded = (nota_normalizada_10: number) => ({ ...NO_SCORE, nota_normalizada_10 });
  const work: Work[] = [
    // still 8 March in São Paulo
    ['2027-03-09T02:30:00.000Z', { ...done, alvo_id: first, resumo_pontuacao: graded(10) }, 3],
    ['2027-03-09T12:00:00.000Z', { ...done, alvo_id: first }],
    ['2027-03-09T12:00:00.000Z', { ...done, alvo_id: second, resumo_pontuacao: graded(5) }, 1],
    ['2027-03-10T12:00:00.000Z', { status: 'EM_ANDAMENTO', alvo_id: first, iniciado_em: began }],
    ['2027-03-10T12:00:00.000Z', { status: 'PENDENTE', alvo_id: second }],
    ['2027-01-10T12:00:00.000Z', { status: 'CANCELADA', alvo_id: second }],
  ];
  // This must come after the sample and its photo are picked, because they are taken from the same
  // map.
  portal.execucoes.clear();
  for (const [index, [created_at, fields, evidence = 0]] of work.entries()) {
    // These values wipe the sample's own dates and score. They are spread after the sample's
    // record but before the row's fields, so a row that names a field still wins.
    const nothing = { iniciado_em: null, finalizado_em: null, resumo_pontuacao: NO_SCORE };
    const id = `execution-${index}`;
    portal.execucoes.set(id, {
      ...sample,
      midias: Array(evidence).fill(photo),
      record: { ...sample.record, ...nothing, ...fields, id, created_at },
    });
  }
  return { ...server, portal, first };
}

it('the dashboard counts executions by status and by day, but no reviews if the user may not see them', async () => {
  const { signIn, call, portal } = await startWithFewExecutions();
  const read = async (email: string) =>
    (await call<DashboardSummary>('GET /dashboard/resumo', { as: await signIn(email) })).data;
  const { cards, graficos } = await read('thiago@sabia.example');
  expect(cards).toEqual({
    execucoesPendentes: 1,
    execucoesEmAndamento: 1,
    execucoesFinalizadas: 3,
    revisoesPendentes: null,
    alvosAtivos: [...portal.alvos.values()].filter(({ ativo }) => ativo).length,
  });
  // Statuses without executions are kept as zeros, and the totals add up to the six executions.
  expect(graficos.execucoesPorStatus?.map(({ total }) => total)).toEqual([1, 1, 0, 0, 3, 0, 1]);
  // The days run from 4 to 10 March. The execution created at 02:30 UTC on 9 March counts for the
  // 8th, and the one from January is left out.
  expect(graficos.execucoesUltimos7Dias?.map(({ total }) => total)).toEqual([0, 0, 0, 0, 1, 2, 2]);
  expect(graficos.execucoesUltimos7Dias?.at(-1)?.data).toBe('2027-03-10');
  // Zero means that this user may see reviews and none are pending, whereas null above means that
  // the number is withheld.
  expect((await read('patricia@sabia.example')).cards).toMatchObject({ revisoesPendentes: 0 });
});

it('the operational report counts all executions, but its average score ignores those without one', async () => {
  const { signIn, call, first } = await startWithFewExecutions();
  const as = await signIn('thiago@sabia.example');
  const read = async (query: string) =>
    (await call<OperationalSummary>(`GET /bi/operacional/resumo?${query}`, { as })).data;
  const all = await read('');
  // The average is (10 + 5) / 2 = 7.5, as the third finished execution has no score. The evidence
  // is 3 + 0 + 1 = 4, and one user did everything because all rows copy the sample's user.
  expect(all.cards).toEqual({
    total_execucoes: 6,
    finalizadas: 3,
    pendentes: 1,
    em_andamento: 1,
    canceladas: 1,
    nota_media: 7.5,
    total_evidencias: 4,
    alvos_executados: 2,
    usuarios_executores: 1,
  });
  // Without dates in the query, the series covers 31 days and ends today.
  expect(all.serie_diaria).toHaveLength(31);
  // Created and finished executions are counted on their own days. All three finished on 9 March,
  // though one of them was created on the 8th.
  expect(all.serie_diaria?.slice(-3)).toEqual([
    { data: '2027-03-08', criadas: 1, finalizadas: 0, nota_media: null },
    { data: '2027-03-09', criadas: 2, finalizadas: 3, nota_media: 7.5 },
    { data: '2027-03-10', criadas: 2, finalizadas: 0, nota_media: null },
  ]);
  // The lowest score comes first. The first target keeps its 10, although it also has a finished
  // execution without a score.
  expect(all.rankings.alvos_menor_nota.map(({ nota_media }) => nota_media)).toEqual([5, 10]);

  // The period drops the graded execution, which belongs to 8 March in local time. What remains
  // for this target is one finished without a score and one in progress.
  const { cards, serie_diaria } = await read(`data_inicio=2027-03-09&data_fim=2027-03-10&alvo_id=${first}`);
  expect(cards).toMatchObject({ total_execucoes: 2, nota_media: null, total_evidencias: 0 });
  expect(serie_diaria).toHaveLength(2);
  // A period that ends before it starts gives empty figures, not an error.
  expect(await read('data_inicio=2027-03-10&data_fim=2027-03-09')).toMatchObject({
    cards: { total_execucoes: 0, nota_media: null },
    serie_diaria: [],
  });
});
