/*
 * Checks how answers become points, a maximum and a grade from 0 to 10, and which summaries from
 * the server are accepted. Small forms are built with one or more scored questions, and their
 * answers go through `computeScoreSummary`, which also evaluates the rules that hide questions.
 */
import { describe, expect, it } from 'vitest';
import type { AnswerPayload } from '../records/executionRecords';
import type { FormQuestion } from '../records/formRecords';
import { choice, form, option, question, rule, section } from '../testForm';
import { assertScoreSummaryReceipt, computeScoreSummary } from './scoring';

/**
 * Option ids contain their points: `q:3` is the option of question q that is worth 3. `overrides`
 * come last, so they can replace the type and the options.
 */
const scored = (id: string, points: number[], overrides: Partial<FormQuestion> = {}) =>
  question(id, {
    tipo_pergunta_codigo: 'ESCOLHA_UNICA',
    pontua: true,
    options: points.map((pontuacao) => option(`${id}:${pontuacao}`, { pontuacao })),
    ...overrides,
  });

const several = scored('q', [3, 2, -1], { tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA' });
const stars = question('q', {
  tipo_pergunta_codigo: 'NOTA',
  pontua: true,
  nota_modo_entrada: 'ESTRELAS',
  nota_maxima: 5,
});
/**
 * The list of points is empty because the options are replaced: a yes/no answer is matched by
 * their descriptions.
 */
const yesNo = scored('q', [], {
  tipo_pergunta_codigo: 'SIM_NAO',
  options: [option('y', { descricao: 'Sim', pontuacao: 4 }), option('n', { descricao: 'Não', pontuacao: 1 })],
});

// The last three columns are points, maximum and grade. The first row selects 3 and -1, which
// gives 2 of 3 + 2 = 5 points and the grade 4. In the last row the points round to 1.01 but the
// weighted maximum to 1, and the grade is capped at 10.
it.each<[string, FormQuestion, Partial<AnswerPayload>, number | null, number | null, number | null]>([
  ['adds the points of the selected options', several, { opcao_ids: ['q:3', 'q:-1'] }, 2, 5, 4],
  ['grades negative points as 0', scored('q', [10, -3]), { opcao_id: 'q:-3' }, -3, 10, 0],
  ['gives no score if no points can be won', scored('q', [-1, -2]), { opcao_id: 'q:-1' }, null, null, null],
  ['ignores a rating above the maximum', stars, { valor_numero: 7 }, 0, 5, 0],
  ['counts the value of a rating as points', stars, { valor_numero: 4 }, 4, 5, 8],
  ['uses the points of the option “Não” for a no', yesNo, { valor_booleano: false }, 1, 4, 2.5],
  ['rounds points half up', scored('q', [1.005]), { opcao_id: 'q:1.005' }, 1.01, 1, 10],
])('computes the score of an answer: %s', (_, asked, answer, obtained, maximum, grade) => {
  // Without a score, the three numbers must be null and not 0.
  expect(computeScoreSummary(form(section('s', [asked])), [{ pergunta_id: 'q', ...answer }])).toEqual({
    tem_pontuacao: maximum !== null,
    pontuacao_obtida: obtained,
    pontuacao_maxima_possivel: maximum,
    nota_normalizada_10: grade,
  });
});

it('multiplies points by the weights of question and section, and ignores hidden questions', () => {
  // The answer “yes” hides the question with 100 points, so it doesn't count towards the maximum.
  // The weight 0 of b is replaced by 1, so b gives 5 × 1 × 2 = 10 points.
  const snapshot = form(
    section('1', [choice('a', [rule('OCULTAR_PERGUNTA', 'hidden')]), scored('hidden', [100])]),
    section('2', [scored('b', [5], { peso: 0 }), scored('c', [5], { peso: 3 })], { peso: 2 }),
  );
  // The answer to c is deleted and earns nothing, but c still adds 5 × 3 × 2 = 30 to the maximum.
  // That makes 10 of 40 points, and the grade 2.5.
  const answers = [
    { pergunta_id: 'a', opcao_id: 'yes' },
    { pergunta_id: 'hidden', opcao_id: 'hidden:100' },
    { pergunta_id: 'b', opcao_id: 'b:5' },
    { pergunta_id: 'c', opcao_id: 'c:5', deleted_at: '2025-03-05T12:00:00.000Z' },
  ];
  expect(computeScoreSummary(snapshot, answers)).toMatchObject({
    pontuacao_obtida: 10,
    pontuacao_maxima_possivel: 40,
    nota_normalizada_10: 2.5,
  });
});

describe("the server's summary", () => {
  // Negative points are valid in a summary, but the grade stays between 0 and 10.
  const summary = {
    tem_pontuacao: true,
    pontuacao_obtida: -3,
    pontuacao_maxima_possivel: 10,
    nota_normalizada_10: 0,
  };
  const none = {
    tem_pontuacao: false,
    pontuacao_obtida: null,
    pontuacao_maxima_possivel: null,
    nota_normalizada_10: null,
  };

  it('accepts a complete score summary from the server', () => {
    expect(() => assertScoreSummaryReceipt(summary)).not.toThrow();
    expect(() => assertScoreSummaryReceipt(none)).not.toThrow();
  });

  // Each row breaks one rule: an unknown key, a grade above 10, a number sent as text, or a
  // summary without a score whose numbers are 0 or missing instead of null.
  it.each([
    null,
    { ...summary, extra: 1 },
    { ...summary, nota_normalizada_10: 10.1 },
    { ...summary, pontuacao_obtida: '3' },
    { ...none, pontuacao_obtida: 0 },
    { tem_pontuacao: false },
  ])('refuses the invalid score summary %o from the server', (value) => {
    // Compares the error code and leaves the message free to change.
    expect(() => assertScoreSummaryReceipt(value)).toThrow(
      expect.objectContaining({ code: 'OFFLINE_SCORE_RECEIPT_INVALID' }),
    );
  });
});
