/*
 * Checks the texts of an execution's history: titles, positions, reviewer changes, rejection
 * reasons and phone submissions. Each event passes through the same schema as the client's
 * records, so the cases cover the parsed shape as well as the wording. Most cases give just the
 * fields that matter to them and rely on the schema to fill in the rest.
 */
import { describe, expect, it, test } from 'vitest';
import { type ExecutionEvent, executionEvent } from '../../../../client/records/executionEvents';
import { parse } from '../../../../text/data/schema';
import { toPortalWords } from '../../vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../vocabulary/vocabulary';
import { describeEventLocation } from './EventLocationChip';
import { getEventTitleAndColor } from './eventTitle';
import { formatComparedAnswers, summarizePhoneSubmission } from './phoneSubmissionTexts';
import { describeReviewerChange, getReviewReasonChipProps } from './reviewTexts';

/**
 * Parsing lets a case leave out fields that the formatters read without a check, such as
 * execucoes_origem, whose length is taken directly. The cast is needed because tipo is a plain
 * string here.
 */
const event = (tipo: string, change: object = {}) =>
  parse(executionEvent, { id: 'e', tipo, ...change }) as ExecutionEvent;

describe('the title of an event', () => {
  // A masculine and a feminine word replace the defaults, so the expected titles show whether the
  // participles agree: "Chamado" needs "criado" and "Enviado".
  const words = toPortalWords({
    ...DEFAULT_VOCABULARY,
    execucao: { singular: 'Chamado', plural: 'Chamados' },
    revisao: { singular: 'Conferência', plural: 'Conferências' },
  });
  // Builds an automation with a single creating action; the change is spread last and can override
  // its type or status.
  const creation = (change: object) => ({
    status: 'CONCLUIDO',
    acoes: [{ tipo: 'CRIAR_EXECUCAO', status: 'CONCLUIDO', ...change }],
  });

  // The failed case also carries aguardando_convergencia, which pins down that failure is checked
  // before waiting. Its status follows the spread, as it would otherwise be overwritten with
  // 'CONCLUIDO'.
  it.each<[string, ExecutionEvent]>([
    ['Enviado para conferência', event('REVISAO_CRIADA')],
    ['Evento', event('ALGO_NOVO')],
    [
      'Chamado criado após conclusão dos chamados relacionados',
      event('EXECUCAO_CRIADA', { execucoes_origem: [{ numero: 1 }, { numero: 2 }] }),
    ],
    [
      'Falha na automação',
      event('AUTOMACAO_APOS_FINALIZACAO', {
        ...creation({ aguardando_convergencia: true }),
        status: 'FALHOU',
      }),
    ],
    [
      'Aguardando chamados relacionados',
      event('AUTOMACAO_APOS_FINALIZACAO', creation({ aguardando_convergencia: true })),
    ],
    [
      'Retorno para Vistoria',
      event(
        'AUTOMACAO_APOS_FINALIZACAO',
        creation({ retorno_nova_rodada: true, formulario_nome: 'Vistoria' }),
      ),
    ],
    ['Chamado criado automaticamente', event('AUTOMACAO_APOS_FINALIZACAO', creation({}))],
    ['Automação concluída', event('AUTOMACAO_APOS_FINALIZACAO')],
  ])('shows an event in an execution’s history under the title “%s”', (title, told) => {
    expect(getEventTitleAndColor(told, words).title).toBe(title);
  });
});

// The cases cover a reason from the status alone, one from a lower-case code, and a code that
// outranks a less precise status. An accuracy of 7.6 is shown rounded, as ±8 m. A null status must
// yield neither label nor detail.
test.each([
  [{ status: 'TIMEOUT' }, 'Localização não capturada (tempo esgotado)', ''],
  [{ codigo_erro: 'gps_disabled' }, 'Localização não capturada (localização desativada no dispositivo)', ''],
  [{ status: 'INDISPONIVEL', codigo_erro: 'PERMISSION_DENIED' }, /permissão negada/, ''],
  [{ status: 'CAPTURADA', precisao_metros: 7.6 }, 'Localização capturada', 'precisão ±8 m'],
  [{ status: null }, undefined, undefined],
])('the history of an execution describes the position %o as "%s"', (location, label, detail) => {
  const note = describeEventLocation(event('EXECUCAO_INICIADA', { geolocalizacao: location }).geolocalizacao);
  // toMatch accepts only strings, so the expected undefined has to go through toBe.
  if (label instanceof RegExp) expect(note?.label).toMatch(label);
  else expect(note?.label).toBe(label);
  expect(note?.detail).toBe(detail);
});

test('the history names the former and the new reviewer, and the reason for a rejection', () => {
  const change = { revisor_anterior_nome: 'Ana', revisor_novo_nome: 'Bia' };
  expect(describeReviewerChange(event('REVISAO_ESCALADA', change))).toBe('Revisão escalada de Ana para Bia.');
  // Without both names the text falls back to the direct superior.
  expect(describeReviewerChange(event('REVISAO_ESCALADA'))).toBe('Revisão escalada para o superior direto.');
  // No motivo_dispensa is given, so the general reason is expected.
  expect(describeReviewerChange(event('REVISAO_DISPENSADA'))).toMatch(/conforme a regra hierárquica/);
  expect(
    getReviewReasonChipProps(event('REVISAO_REPROVADA', { motivo_codigo: 'F1', motivo_nome: 'Foto' })),
  ).toEqual({
    label: 'Motivo: [F1] Foto',
    color: 'error',
  });
});

test('the history says how many answers from a phone the server has accepted', () => {
  // The counts leave out equivalent, which must come out as 0, and one count arrives as a string.
  const { processamento_mobile: report } = event('MOBILE_PACOTE_TRATADO', {
    processamento_mobile: {
      disposition: 'DISCARDED_TERMINAL',
      counts: { applied: 1, kept_database: '3', discarded: 4 },
      finalization: { performed: false },
      rows: [
        {
          question_id: 'q',
          server: { state: 'EMPTY' },
          server_display: ' ',
          mobile: { state: 'VALUE', payload: { opcao_ids: ['a', 'b'] } },
        },
      ],
    },
  });
  // Three lines are expected because the report has neither media counts nor restricted details.
  // If parsing dropped the report, the comparison would fail instead of being skipped.
  expect(report && summarizePhoneSubmission(report)).toEqual([
    'Trabalho Mobile descartado: execução já encerrada.',
    'Aceitas: 1. Equivalentes: 0. Mantidas no banco: 3. Descartadas: 4.',
    'O processamento do pacote não representa uma nova finalização da execução.',
  ]);
  const labels = new Map([['a', 'Sim, com ressalvas']]);
  // The blank server_display doesn't count as a text, so the 'EMPTY' state decides. Option 'b' has
  // no label and gets the general wording.
  expect(report?.rows.map((row) => formatComparedAnswers(row, labels))).toEqual([
    { server: 'Vazio', phone: 'Sim, com ressalvas, Opção selecionada' },
  ]);
});
