/*
 * Covers offlineProtocolFor from small forms built with the testForm helpers: which question
 * types, limits and rules lead to protocol 1, protocol 2 or null. The snapshot goes in raw while
 * its sections usually go in parsed, because the tested code compares both. Separate tables cover
 * executions in progress, damaged snapshots and executions that have yet to start. The damaged
 * forms also run through evaluateRulesForAnswers, to show that they can still be filled online.
 */
import { expect, it } from 'vitest';
import { offlineProtocolFor } from './offlineEligibility';
import {
  type FormQuestion,
  type FormRule,
  type GeolocationMode,
  parseFormSnapshot,
  type RawFormSnapshot,
} from './records/formRecords';
import { evaluateRulesForAnswers } from './rules/evaluation';
import { choice, form, option, question, rule, section } from './testForm';

/**
 * Parsing the sections from the same snapshot keeps both inputs in agreement, so a result depends
 * on the form alone and not on a mismatch.
 */
const started = (snapshot: RawFormSnapshot) => ({
  execution: { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot },
  sections: parseFormSnapshot(snapshot).secoes,
});

/**
 * The limits are spread after the type, so a row names only the limit it is about.
 */
const file = (limits: Partial<FormQuestion>) => question('q', { tipo_pergunta_codigo: 'ARQUIVO', ...limits });
const plain = question('q');

// Each row asks a single question. A photo maximum of 0 means no upper limit, so a minimum of 3
// passes with 0 but fails with a maximum of 2. Scoring alone moves a short text from protocol 1 to
// 2.
it.each<[1 | 2 | null, string, FormQuestion]>([
  [1, 'short texts only', plain],
  [2, 'a short text that scores', question('q', { pontua: true })],
  [2, 'a number', question('q', { tipo_pergunta_codigo: 'NUMERO' })],
  [2, 'a choice', choice('q', [])],
  [null, 'a choice without active options', choice('q', [], { options: [option('yes', { ativa: false })] })],
  [
    null,
    'stars beyond the limit',
    question('q', { tipo_pergunta_codigo: 'NOTA', nota_modo_entrada: 'ESTRELAS', nota_maxima: 11 }),
  ],
  [2, 'photos without an upper limit', question('q', { exige_foto: true, minimo_fotos: 3, maximo_fotos: 0 })],
  [
    null,
    'fewer photos than it asks for',
    question('q', { exige_foto: true, minimo_fotos: 3, maximo_fotos: 2 }),
  ],
  [2, 'a file', file({ tipos_permitidos: ['XML'] })],
  [null, 'a file of 30 MB', file({ tamanho_maximo_mb: 30 })],
  [null, 'a file of no category', file({ tipos_permitidos: [] })],
])('uses the offline protocol %s (null: online only) for a form with %s', (protocol, _, asked) => {
  expect(offlineProtocolFor(started(form(section('s', [asked]))))).toBe(protocol);
});

/**
 * Compares the answer with 1. The table below attaches it to a short text, where it is refused,
 * and to a number, where it is supported.
 */
const numeric: Partial<FormRule> = {
  tipo_condicao: 'NUMERICO',
  operador_comparacao: 'GT',
  valor_comparacao: 1,
};

// A reference to an inactive question is tolerated, but one to a question or option that the form
// doesn't contain requires a connection. An inactive rule leaves even protocol 1 available.
it.each<[1 | 2 | null, string, FormQuestion]>([
  [1, 'inactive', question('q', { rules: [rule('OCULTAR_PERGUNTA', 'x', { ativa: false })] })],
  [2, 'attached to a choice', choice('q', [rule('OCULTAR_PERGUNTA', 'x')])],
  [
    2,
    'marked as deleted',
    question('q', { rules: [rule('OCULTAR_PERGUNTA', 'x', { deleted_at: '2025-03-05' })] }),
  ],
  [2, 'about an inactive question', choice('q', [rule('OCULTAR_PERGUNTA', 'off')])],
  [null, 'about an unknown question', choice('q', [rule('OCULTAR_PERGUNTA', 'unknown')])],
  [
    null,
    'triggered by an unknown option',
    choice('q', [rule('OCULTAR_PERGUNTA', 'x', { opcao_origem_id: 'unknown' })]),
  ],
  [
    null,
    'triggered by another question',
    choice('q', [rule('OCULTAR_PERGUNTA', 'x', { pergunta_origem_id: 'x' })]),
  ],
  [null, 'a comparison of texts', question('q', { rules: [rule('OCULTAR_PERGUNTA', 'x', numeric)] })],
  [
    2,
    'a comparison of numbers',
    question('q', { tipo_pergunta_codigo: 'NUMERO', rules: [rule('OCULTAR_PERGUNTA', 'x', numeric)] }),
  ],
  [
    2,
    'without a type of condition',
    choice('q', [rule('OCULTAR_PERGUNTA', 'x', { tipo_condicao: null as never })]),
  ],
  [
    null,
    'of an unknown type of condition',
    choice('q', [rule('OCULTAR_PERGUNTA', 'x', { tipo_condicao: 'OPCAO_DIFERENTE' })]),
  ],
  [null, 'of an unknown type of action', choice('q', [rule('PULAR_PERGUNTA' as 'OCULTAR_PERGUNTA', 'x')])],
])('uses the offline protocol %s (null: online only) if a rule is %s', (protocol, _, asked) => {
  // Question x exists as a target, so a rule about it fails only for the reason its row names.
  const sections = [section('s', [asked, question('x')])];
  // Supplies the inactive question off. Protocol 1 demands that every section is active, so the
  // row that expects 1 has to go without this section.
  if (protocol !== 1) sections.push(section('t', [question('off')], { ativa: false }));
  expect(offlineProtocolFor(started(form(...sections)))).toBe(protocol);
});

it('requires a connection for a form whose rules don’t belong to its questions', () => {
  // The same choice gets protocol 2 in the first table, so the null below comes from the added
  // rule alone.
  const snapshot = form(section('s', [choice('q', [])]));
  // The rule sits beside the sections instead of inside a question. The check for well-formed
  // parts reads only secoes, so the refusal has to come from the check of the rule set.
  expect(offlineProtocolFor(started({ ...snapshot, rules: [{ ativa: true }] }))).toBeNull();
});

const sound = section('s', [choice('q', [])]);
/**
 * Overrides one member of an otherwise valid choice; the result is unknown[] because the damaged
 * part no longer fits the question type.
 */
const broken = (part: object): unknown[] => [section('s', [{ ...choice('q', []), ...part }])];

// Each form keeps an intact question q beside the damage, which the second expectation relies on.
it.each<[string, unknown]>([
  ['a rule that is null', broken({ rules: [null] })],
  ['rules that are no list', broken({ rules: {} })],
  ['an option that is null', broken({ options: [null, option('yes')] })],
  ['a question that is null', [{ ...sound, questions: [null, ...sound.questions] }]],
  ['questions that are no list', [sound, { ...sound, questions: 'none' }]],
  ['a section that is null', [sound, null]],
])('a damaged form with %s can be filled only online, without the damaged part', (_, secoes) => {
  // The parsed sections may look fine here, since parsing drops the damaged part. Only the raw
  // snapshot reveals it.
  expect(offlineProtocolFor(started({ secoes }))).toBeNull();
  const answer = { pergunta_id: 'q', opcao_id: 'yes' };
  const { applicableQuestionIds } = evaluateRulesForAnswers(
    parseFormSnapshot({ secoes }),
    new Map([['q', answer]]),
  );
  expect(applicableQuestionIds).toEqual(new Set(['q']));
});

// The mode that needs a position at the start, a second question and a permitted observation each
// rule out an offline start.
it.each<[1 | null, GeolocationMode, FormQuestion[]]>([
  [1, 'NAO_EXIGE', [plain]],
  [1, 'EXIGE_FINALIZACAO', [plain]],
  [null, 'EXIGE_INICIO_E_FINALIZACAO', [plain]],
  [null, 'NAO_EXIGE', [plain, question('second')]],
  [null, 'NAO_EXIGE', [question('q', { permite_observacao: true })]],
])('protocol to start offline in location mode $1: $0 (%#)', (protocol, geolocalizacao_modo, questions) => {
  const snapshot = form(section('s', questions));
  const frozen = { ...snapshot, formulario: { ...snapshot.formulario, geolocalizacao_modo } };
  // The status PENDENTE fails the checks of both protocols for executions in progress, so a 1 can
  // come only from isOfflineStartEligible.
  const execution = {
    status: 'PENDENTE' as const,
    iniciado_em: null,
    snapshot_criado_em: '2025-03-05T12:00:00.000Z',
  };
  const structure = { execution: { ...execution, formulario_snapshot: frozen }, sections: frozen.secoes };
  expect(offlineProtocolFor(structure)).toBe(protocol);
});
