/*
 * Checks how a built report behaves in the code that reads it: filters, search, scores, the
 * "answered" rule and the photo viewer. The first group of tests reads one shared report made from
 * `SOURCES`. The later tests build a small report around a single question and vary only the
 * answer or the media.
 */
import { describe, expect, test } from 'vitest';
import type { MediaItem } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { option, question, section } from '../../../form/testForm';
import { buildEvidenceGroups, listGalleryPhotos } from '../evidence/evidenceGroups';
import { formatQuestionAnswer, formatScore, getQuestionScore, isAnswered } from './answeredQuestions';
import {
  ANSWER_FILTERS,
  type AnswerFilterKey,
  countMatchingQuestions,
  filterQuestions,
} from './answerFilters';
import { buildExecutionReport, type ReportAnswer } from './reportContent';

/**
 * Makes a photo by default. `fields` is spread last, so a test can turn it into a file or mark it
 * as failed or deleted; the cast allows the remaining fields to be missing.
 */
const media = (id: string, answerId: string, fields: Partial<MediaItem> = {}) =>
  ({ id, resposta_id: answerId, tipo: 'FOTO', nome_arquivo: `${id}.jpg`, ...fields }) as MediaItem;

/**
 * Its answer in `SOURCES` is `false`, which must still count as an answer: "sign" is absent from
 * the "unanswered" case.
 */
const yesNo: Partial<FormQuestion> = {
  tipo_pergunta_codigo: 'SIM_NAO',
  options: [option('Sim'), option('Não')],
};

/** The sections are out of order, and the last one doesn't apply. */
const SOURCES = {
  sections: [
    section('Entrada', [question('door', { titulo: 'Porta', ordem: 2 }), question('sign', yesNo)], {
      ordem: 2,
    }),
    section('Início', [
      question('photo', { titulo: 'Fachada', tipo_pergunta_codigo: 'FOTO' }),
      question('hidden', { aplicavel: false }),
      question('stars', { tipo_pergunta_codigo: 'NOTA', pontua: true, ordem: 3 }),
    ]),
    section('Fechada', [question('never')], { aplicavel: false }),
  ],
  answers: [
    { id: 'a1', pergunta_id: 'photo', observacao: 'Luz fraca' },
    { id: 'a2', pergunta_id: 'sign', valor_booleano: false },
    { id: 'a3', pergunta_id: 'door', valor_texto: '  ' },
    { id: 'a4', pergunta_id: 'stars', valor_numero: 3.5, nota_obtida: 3.5 },
  ],
  media: [
    media('p1', 'a1'),
    media('p2', 'a1'),
    media('lost', 'a1', { status_sync: 'ERRO_SYNC' }),
    media('p3', 'a4'),
    media('manual', 'a2', { tipo: 'ARQUIVO', nome_arquivo: 'Manual técnico.pdf' }),
  ],
  observations: [
    { id: 'o2', pergunta_id: 'door', rodada: 2, observacao: 'Ainda falta' },
    { id: 'o1', pergunta_id: 'door', rodada: 1, observacao: 'Descreva' },
    { id: 'o3', pergunta_id: 'sign', rodada: 1, observacao: ' ' },
  ],
  canViewMedia: true,
};
/**
 * `SOURCES` doesn't set `isMediaKnown`, so `hasNoMedia` is false for each question of this report.
 */
const CONTENT = buildExecutionReport(SOURCES);

/**
 * Flattens the sections into question ids in display order, so the expected lists check the order
 * as well as the matches.
 */
const found = (filter: AnswerFilterKey, search: string, content = CONTENT) =>
  filterQuestions(content, filter, search).flatMap(({ questions }) => questions.map(({ id }) => id));

describe('the questions of a result', () => {
  // A blank search matches everything, and case and accents are ignored: "manual tecnico" finds
  // "Manual técnico.pdf". A section's name matches too, so "inicio" finds both of its photo
  // questions. Filter and search must both hold: "porta" is the title of "door", which has no
  // photo. That question also counts as unanswered, since its text is only spaces.
  test.each<[AnswerFilterKey, string, string[]]>([
    ['all', ' ', ['photo', 'stars', 'sign', 'door']],
    ['scored', '', ['stars']],
    ['with_photos', '', ['photo', 'stars']],
    ['with_observations', '', ['photo', 'door']],
    ['unanswered', '', ['door']],
    ['all', 'LUZ', ['photo']],
    ['all', 'ainda falta', ['door']],
    ['all', 'manual tecnico', ['sign']],
    ['all', 'nao', ['sign']],
    ['all', '3,5 / 5', ['stars']],
    ['with_photos', 'inicio', ['photo', 'stars']],
    ['with_photos', 'porta', []],
  ])('the filter “%s” with the search “%s” finds the questions %j', (filter, search, questions) => {
    expect(found(filter, search)).toEqual(questions);
  });

  test('the number beside each filter is the number of questions that the filter shows', () => {
    // The same media is passed in, but without the permission the report drops it, so no photo is
    // counted and no evidence group remains.
    const contentWithoutMedia = buildExecutionReport({ ...SOURCES, canViewMedia: false });
    for (const key of Object.keys(ANSWER_FILTERS) as AnswerFilterKey[]) {
      expect(countMatchingQuestions(CONTENT, key)).toBe(found(key, '').length);
    }
    expect(countMatchingQuestions(contentWithoutMedia, 'with_photos')).toBe(0);
    expect(buildEvidenceGroups(contentWithoutMedia)).toEqual([]);
  });

  // "stars" keeps number 1.3 although the hidden question before it isn't shown. The failed upload
  // "lost" gets no entry, and the "(foto n)" suffix appears only where a question has several
  // photos.
  test('the photo viewer shows the question of each photo as its title', () => {
    expect(listGalleryPhotos(buildEvidenceGroups(CONTENT)).map((photo) => photo._previewTitle)).toEqual([
      '1.1 · Fachada (foto 1)',
      '1.1 · Fachada (foto 2)',
      '1.3 · stars',
    ]);
  });
});

/**
 * An answer with a comment but no value, as the base for the photo cases below.
 */
const REMARK = { id: 'a1', pergunta_id: 'photo', observacao: 'Sem luz' };

/**
 * `sections` can stay empty because `getQuestionReport` works on the question it is given and
 * doesn't look it up there.
 */
const buildReport = (asked: FormQuestion, answer?: Omit<ReportAnswer, 'pergunta_id'>) => {
  const answers = answer ? [{ ...answer, pergunta_id: asked.id }] : [];
  return buildExecutionReport({ sections: [], answers, canViewMedia: true }).getQuestionReport(asked);
};

test('shows the option that the worker has selected on the phone, not the older one on the server', () => {
  const asked = question('q', {
    tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA',
    options: [option('old', { descricao: 'Velha' }), option('new', { descricao: 'Nova' })],
  });
  // `opcoes` holds the server's older selection and `opcao_ids` the phone's. An empty `opcao_ids`
  // means that the worker cleared the choice, so the old option must not make the question count
  // as answered.
  const opcoes = [{ id: 'old', descricao: 'Velha' }];
  expect(formatQuestionAnswer(buildReport(asked, { opcao_ids: ['new'], opcoes }))).toEqual(['Nova']);
  expect(isAnswered(buildReport(asked, { opcao_ids: [], opcoes }))).toBe(false);
});

// The question counts as unanswered only when it is certain that no photo exists. A failed upload
// isn't listed in `photos` but still keeps `hasNoMedia` false, whereas a deleted item is dropped
// before the check.
test.each<[boolean, string, Partial<Parameters<typeof buildExecutionReport>[0]>]>([
  [false, 'there is no photo', {}],
  [true, 'the photos aren’t loaded yet', { isMediaKnown: false }],
  [true, 'the user may not see photos', { canViewMedia: false }],
  [true, 'a photo may wait on the phone', { answers: [{ ...REMARK, _outbox_state: 'PENDING' }] }],
  [true, 'its photo failed to upload', { media: [media('lost', 'a1', { status_sync: 'ERRO_SYNC' })] }],
  [false, 'its photo was removed', { media: [media('gone', 'a1', { deleted_at: '2026-05-04' })] }],
])('whether a photo question with only a comment is answered: %s, as %s', (expected, _, sources) => {
  // On its own this base describes complete media with no photo; each row overrides just the part
  // that it tests.
  const content = { sections: [], answers: [REMARK], media: [], isMediaKnown: true, canViewMedia: true };
  const asked = question('photo', { tipo_pergunta_codigo: 'FOTO' });
  expect(isAnswered(buildExecutionReport({ ...content, ...sources }).getQuestionReport(asked))).toBe(
    expected,
  );
});

test('shows only “Respondida” for an answer to a question of an unknown type', () => {
  // The cast lets a type code through that `FormQuestion` doesn't allow.
  const asked = question('q', { tipo_pergunta_codigo: 'HOLOGRAMA' as never });
  expect(formatQuestionAnswer(buildReport(asked, { valor_texto: 'x' }))).toEqual(['Respondida']);
  expect(isAnswered(buildReport(asked, { observacao: 'x' }))).toBe(false);
});

// Missing points count as 0 when the question has a maximum. Without a maximum only the points are
// shown, and a question that doesn't score and has no points gives no text.
test.each<[Partial<FormQuestion>, number | undefined, string]>([
  [{ pontua: true, tipo_pergunta_codigo: 'NOTA', nota_maxima: 10 }, 7.5, '7,5 / 10'],
  [{ pontua: true, tipo_pergunta_codigo: 'NOTA', nota_maxima: 10 }, undefined, '0 / 10'],
  [{ pontua: true }, 7.5, '7,5'],
  [{}, undefined, ''],
])('shows the score of a question with %j and %s points as “%s”', (fields, nota_obtida, text) => {
  expect(formatScore(getQuestionScore(buildReport(question('q', fields), { nota_obtida })))).toBe(text);
});
