/*
 * Tests the plain functions behind the result screen without rendering anything: the next step,
 * the back link, merging of unsent answers, the polling interval, recorded positions and linked
 * answers. Each case builds only the fields its function needs, often through a cast, so the
 * records here aren't complete examples of real ones.
 */
import { AxiosError } from 'axios';
import { expect, it, test } from 'vitest';
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import type { ExecutionRecord, ExecutionStatus, MediaItem } from '../../../form/records/executionRecords';
import type { FormSection } from '../../../form/records/formRecords';
import { question, section } from '../../../form/testForm';
import type { LocalExecutionProgress } from '../../../offline/routine/localProgress';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { buildExecutionReport } from '../answers/reportContent';
import { buildBackLink } from './head/buildBackLink';
import { findNextExecutionStep } from './head/nextStep';
import { findLinkedAnswer, findLinkedEvidence } from './linkedAnswer';
import { mergePendingAnswers } from './pendingAnswers';
import { getPollingInterval } from './pollingInterval';
import { readStartAndFinishPositions } from './recordedPositions';

/**
 * Holds all three rights; a row of the table below takes away just the ones it names.
 */
const worker = { canStart: true, canRespond: true, canFinalize: true };
/**
 * Started on the phone with answers still unsent and the start not yet confirmed. Rows override
 * single fields to move it to a later state.
 */
const startedOnPhone: LocalExecutionProgress = {
  started: true,
  confirmedStart: false,
  pendingAnswers: true,
  conflict: false,
  localFirstState: 'EM_PREENCHIMENTO_LOCAL',
};

// Columns are the server's status, changes to the rights, the phone's progress and the expected
// button label, where undefined means that no step is offered. The same status can give different
// labels: EM_ANDAMENTO continues while the phone is still filling in, but only follows once the
// phone is waiting to synchronize.
test.each<[ExecutionStatus, Partial<typeof worker>, LocalExecutionProgress | null, string | undefined]>([
  ['PENDENTE', {}, null, 'Iniciar Visita'],
  ['PENDENTE', {}, startedOnPhone, 'Acompanhar'],
  ['PENDENTE', {}, { ...startedOnPhone, localFirstState: 'AGUARDANDO_SINCRONIZACAO' }, 'Acompanhar'],
  ['EM_ANDAMENTO', {}, null, 'Continuar Visita'],
  // offline, the status comes from the phone's copy
  ['EM_ANDAMENTO', {}, startedOnPhone, 'Continuar Visita'],
  ['EM_ANDAMENTO', {}, { ...startedOnPhone, localFirstState: 'AGUARDANDO_SINCRONIZACAO' }, 'Acompanhar'],
  ['EM_ANDAMENTO', { canRespond: false }, null, 'Finalizar'],
  // the phone still holds the state of the first submission
  [
    'CORRECAO_SOLICITADA',
    {},
    {
      ...startedOnPhone,
      localFirstState: 'CONFIRMADA_SERVIDOR',
      localFirstServerStatus: 'AGUARDANDO_REVISAO',
    },
    'Corrigir',
  ],
  ['CORRECAO_SOLICITADA', { canRespond: false }, null, undefined],
  ['FINALIZADA', {}, null, undefined],
])('an execution with status %s, rights %o, phone state %o offers %s', (status, rights, progress, label) => {
  expect(findNextExecutionStep(status, { ...worker, ...rights }, progress, 'Visita').step?.label).toBe(label);
});

it('the back link leads to the previous screen, but never to another site or the same execution', () => {
  const words = toPortalWords(DEFAULT_VOCABULARY);
  const back = (state: object, query = '') => buildBackLink('e1', state, new URLSearchParams(query), words);
  // Both sources name a destination here, and the navigation state wins over the query.
  expect(back({ returnTo: '/minha-rotina?tab=execucoes' }, 'returnTo=/bi')).toEqual({
    path: '/minha-rotina?tab=execucoes',
    label: 'Voltar para Meu Trabalho',
  });
  expect(back({}, 'from=revisoes')).toEqual({ path: '/execucoes/revisoes', label: 'Voltar para revisões' });
  // A path that starts with two slashes is read by browsers as another host, so checking for a
  // single leading slash wouldn't be enough.
  expect(back({}, 'returnTo=//example.com').path).toBe('/execucoes');
  // The address points back into execution e1 itself, so the link skips it and uses the `returnTo`
  // nested inside, /alvos/a1.
  expect(back({}, `returnTo=${encodeURIComponent('/execucoes/e1/executar?returnTo=/alvos/a1')}`).path).toBe(
    '/alvos/a1',
  );
});

it('shows the phone’s unsent answers instead of the server’s older ones', () => {
  const stored = [
    { id: 'r1', pergunta_id: 'a', valor_texto: 'antes' },
    { id: 'r2', pergunta_id: 'b', valor_texto: 'b' },
  ];
  const pending = [
    { id: 'local-a', pergunta_id: 'a', valor_texto: 'depois' },
    { id: 'local-c', pergunta_id: 'c', valor_texto: 'c' },
  ];
  // One case for each outcome: `a` keeps the server's id r1 but takes the phone's text, `b` keeps
  // its text and is only marked as pending, and `c`, unknown to the server, is added at the end
  // under its local id.
  expect(mergePendingAnswers(stored, pending, [{ question: 'b' }])).toEqual([
    { id: 'r1', pergunta_id: 'a', valor_texto: 'depois' },
    // a photo for this answer waits to be uploaded
    { ...stored[1], _outbox_state: 'PENDING' },
    pending[1],
  ]);
});

it('polls the history every 2 seconds during an automation, and more slowly during a review', () => {
  // The cast to `never` lets these partial events pass as any type. Event and action have separate
  // statuses, so the two can be set apart.
  const automation = (status: string, action: string) =>
    [{ tipo: 'AUTOMACAO_APOS_FINALIZACAO', status, acoes: [{ status: action }] }] as never;
  const loaded = (data: ExecutionEvent[]) => ({ data, error: null });
  // The event is already CONCLUIDO, but one of its actions is still waiting, and that alone keeps
  // the polling going. Once the action is CONCLUIDO too, the result is false, which turns polling
  // off.
  expect(getPollingInterval('FINALIZADA', loaded(automation('CONCLUIDO', 'AGUARDANDO_CONVERGENCIA')))).toBe(
    2_000,
  );
  expect(getPollingInterval('FINALIZADA', loaded(automation('CONCLUIDO', 'CONCLUIDO')))).toBe(false);
  // Only the order of the two intervals is fixed, so the one for reviews can be tuned without
  // touching this test.
  expect(getPollingInterval('AGUARDANDO_REVISAO', loaded([]))).toBeGreaterThan(2_000);
});

test.each([
  ['lost response', new AxiosError('Network Error', 'ERR_NETWORK'), 5_000],
  ['refusal', new Error('Sem permissão.'), false],
  ['pending request', null, false],
])('polls the history of a finished execution only after a network error: %s', (_, error, interval) => {
  // The outcome must depend on the error alone, whether no history has ever been loaded or an
  // empty one has.
  for (const data of [undefined, []])
    expect(getPollingInterval('FINALIZADA', { data, error })).toBe(interval);
});

// The captured case uses latitude 0, a valid position on the equator, which a plain truthiness
// check would take for missing. Whether a missing position counts as not captured or merely as
// absent so far depends on `iniciado_em`.
test.each<[string, Partial<ExecutionRecord>, string | undefined]>([
  [
    'captured',
    { iniciado_em: '2026-05-04T12:00:00Z', latitude_inicio: 0, longitude_inicio: -46 },
    'Geolocalização capturada',
  ],
  ['required, but missing', { iniciado_em: '2026-05-04T12:00:00Z' }, 'Localização não capturada'],
  ['not captured yet', {}, 'Sem localização'],
  ['not required', { geolocalizacao_modo_efetivo: 'NAO_EXIGE' }, undefined],
])('a start position that is %s (%j) gets the label %s', (_, execution, label) => {
  // By default a position is required at both ends and none is recorded; the row's fields come
  // last, so they override this.
  const record = {
    geolocalizacao_modo_efetivo: 'EXIGE_INICIO_E_FINALIZACAO',
    latitude_inicio: null,
    longitude_inicio: null,
    ...execution,
  } as ExecutionRecord;
  expect(readStartAndFinishPositions(record).indicator?.label).toBe(label);
});

test('takes details of the start and finish positions from the history, or else from the execution', () => {
  const execution = {
    geolocalizacao_inicio: { status_localizacao: 'PERMISSAO_NEGADA' },
    geolocalizacao_fim: { precisao_metros: 8 },
    latitude_fim: -23,
    longitude_fim: -46,
  } as ExecutionRecord;
  // Contradicts the execution's own PERMISSAO_NEGADA on purpose, to show which source is used.
  const event = { tipo: 'EXECUCAO_INICIADA', geolocalizacao: { status: 'TIMEOUT' } } as ExecutionEvent;
  // Expected with and without the history: the only event concerns the start, so the finish comes
  // from the execution in both cases, its accuracy taken from `precisao_metros`.
  const finish = { point: { latitude: -23, longitude: -46, accuracy: 8 } };
  expect(readStartAndFinishPositions(execution, [event])).toMatchObject({
    start: { point: null, status: { status: 'TIMEOUT' } },
    finish,
  });
  // Without events, the start falls back to the status stored in the execution.
  expect(readStartAndFinishPositions(execution)).toMatchObject({
    start: { point: null, status: { status: 'PERMISSAO_NEGADA' } },
    finish,
  });
});

it('finds the same answer for a link with the answer’s id and one with its question’s id', () => {
  const media = (id: string, tipo: MediaItem['tipo']) => ({ id, tipo, resposta_id: 'r1' }) as MediaItem;
  const sections: FormSection[] = [section('s', [question('a'), question('b')])];
  // Both media belong to answer r1, which answers question `b`; question `a` stays unanswered. The
  // signature comes before the photo, so picking the first item regardless of its type would give
  // the wrong evidence below.
  const content = buildExecutionReport({
    sections,
    answers: [{ id: 'r1', pergunta_id: 'b' }],
    media: [media('m1', 'ASSINATURA'), media('m2', 'FOTO')],
    canViewMedia: true,
  });
  const linked = findLinkedAnswer(content, 'r1');
  // Fails with a clear message and narrows the type, so the checks below can use `linked` without
  // allowing for null.
  if (!linked) throw new Error('The answer was not found.');
  expect(findLinkedAnswer(content, 'b')).toEqual(linked);
  expect(findLinkedAnswer(content, 'x')).toBeNull();
  // The third element of the result is the viewer's title. With no type named in the link the
  // photo is chosen, and the signature only when asked for.
  expect(findLinkedEvidence(linked, null)?.[2]).toBe('b - evidência');
  expect(findLinkedEvidence(linked, 'assinatura')?.[2]).toBe('b - assinatura');
});
