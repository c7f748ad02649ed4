/*
 * Checks that the generated sample data is repeatable and agrees with the rules of the
 * application. Each test creates complete data for a fixed time and gathers the executions of all
 * Portals. Forms, rules and scores are evaluated with the client's own functions, so data that the
 * client would judge differently makes a test fail. Most checks compare a list of offending values
 * with an empty one, so that a failure shows the offenders.
 */
import { expect, it } from 'vitest';
import { parseFormSnapshot } from '../../../src/form/records/formRecords';
import { evaluateRulesForAnswers } from '../../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../../src/form/scores/scoring';
import { DAY } from '../clock';
import { type BackendData, getAccountByEmail } from '../data/backendData';
import { createSampleData } from './sampleData';

/**
 * Fixed, so that results don't depend on the day the tests run.
 */
const NOW = Date.parse('2025-03-05T15:00:00.000Z');

const executionsOf = (data: BackendData) =>
  [...data.portals.values()].flatMap((portal) => [...portal.execucoes.values()]);

it('sample records have unique ids, which stay the same each time the server starts', async () => {
  // Includes the ids of answers, events and media, not just those of the executions.
  const idsOf = (data: BackendData) =>
    executionsOf(data).flatMap(({ record, eventos, midias }) =>
      [record, ...record.respostas, ...eventos, ...midias].map(({ id }) => id),
    );
  const ids = idsOf(await createSampleData('normal', NOW));
  // A start 40 days later moves the dates, but must give the same ids in the same order.
  expect(idsOf(await createSampleData('normal', NOW + 40 * DAY)).join()).toBe(ids.join());
  // A set drops duplicates, so it is smaller than the list if any id occurs twice, even across
  // Portals.
  expect(new Set(ids).size).toBe(ids.length);
  const version4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
  expect(ids.filter((id) => !version4.test(id))).toEqual([]);
});

it('each finished sample execution has all answers that its form asks for, and the right score', async () => {
  const data = await createSampleData('normal', NOW);
  const executions = executionsOf(data);
  // Gathers the question types from the forms of all executions, including unfinished ones, which
  // are skipped only afterwards.
  const types = new Set<string>();
  for (const { record } of executions) {
    const form = parseFormSnapshot(record.formulario_snapshot);
    for (const question of form.secoes.flatMap(({ questions }) => questions))
      types.add(question.tipo_pergunta_codigo);
    if (!record.finalizado_em) continue;
    const answers = new Map(record.respostas.map((answer) => [answer.pergunta_id, answer]));
    // Rules can make questions apply or not depending on other answers, so the expected questions
    // have to be worked out from the answers given.
    const { applicableQuestionIds } = evaluateRulesForAnswers(form, answers);
    // Fails for a missing answer as well as for one to a question that doesn't apply. Both sides
    // are sorted, as the order doesn't matter.
    expect([...answers.keys()].sort()).toEqual([...applicableQuestionIds].sort());
    expect(record.resumo_pontuacao).toEqual(computeScoreSummary(form, record.respostas));
  }
  // Makes sure that the sample forms together use each question type the backend offers, and no
  // other.
  expect(types).toEqual(new Set(data.questionTypes.map(({ codigo }) => codigo)));
});

it('the dates in the sample data are in a possible order, such as creation before completion', async () => {
  const data = await createSampleData('normal', NOW);
  const targets = new Map([...data.portals.values()].flatMap(({ alvos }) => [...alvos]));
  // Each course lists instants in the order in which they should have happened; missing ones, such
  // as a review that hasn't taken place, are filtered out.
  const courses = [
    ...executionsOf(data).map(({ record, eventos, revisao }) => [
      targets.get(record.alvo_id)?.created_at,
      record.created_at,
      ...eventos.map(({ ocorrido_em }) => ocorrido_em),
      revisao?.revisado_em,
    ]),
    ...[...data.sessions.values()].map((session) => [
      new Date(session.criada_em).toISOString(),
      new Date(session.ultima_atividade_em).toISOString(),
    ]),
  ].map((course) => course.filter((instant) => typeof instant === 'string'));
  // ISO times in the same format sort as text in the order of time. Equal instants pass.
  // `toSorted` returns a copy, so the original order is still there to compare with.
  expect(courses.filter((course) => course.join() !== course.toSorted().join())).toEqual([]);
});

// Runs for both sizes, as additional workers and open work could change what this user gets.
it.each(['normal', 'large'] as const)(
  'the sample worker has executions in every status, and none dated in the future (data size: %s)',
  async (size) => {
    const data = await createSampleData(size, NOW);
    const { id } = getAccountByEmail(data, 'joao@sabia.example');
    const own = executionsOf(data).filter(({ record }) => record.usuario_id === id);
    // Seven different statuses have to occur among the user's own executions.
    expect(new Set(own.map(({ record }) => record.status)).size).toBe(7);
    const future = own.flatMap(({ record, eventos }) => [
      record.created_at,
      record.finalizado_em ?? '',
      ...eventos.map(({ ocorrido_em }) => ocorrido_em),
    ]);
    // An unfinished execution contributes an empty string, which sorts before any date and so
    // never counts as future.
    expect(future.filter((instant) => instant > new Date(NOW).toISOString())).toEqual([]);
  },
);
