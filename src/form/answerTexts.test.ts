/*
 * Checks the texts shown for answers, from plain values to options with points and ratings. The
 * table runs one set of options through `formatAnswer` for many question types, and the later
 * tests cover what depends on more than the type: outdated names from the server, scoring and
 * stars.
 */
import { expect, test } from 'vitest';
import {
  formatAnswer,
  formatAnswerValues,
  formatRating,
  optionLabelWithPoints,
  yesNoLabel,
} from './answerTexts';
import type { QuestionTypeCode } from './records/formRecords';
import { option, question } from './testForm';

/**
 * The inactive option stays in the list because an old answer may still name it. The spelling
 * `NÃO` differs from the built-in `Não`, which shows that the form's own name wins.
 */
const options = [
  option('a', { descricao: 'Limpo', snapshot_id: 'frozen-a' }),
  option('b', { descricao: 'Sujo', ativa: false }),
  option('no', { descricao: 'NÃO' }),
];

// Chosen options appear in the form's order, so b, a becomes "Limpo, Sujo". If no name is known
// for several ids, only their number is shown. An observation isn't part of the text.
test.each<[QuestionTypeCode, Parameters<typeof formatAnswer>[1], string | null]>([
  ['TEXTO_LONGO', { valor_texto: ' Tudo certo\n' }, 'Tudo certo'],
  ['TEXTO_CURTO', { valor_texto: null, observacao: 'Sem acesso' }, null],
  ['NUMERO', { valor_numero: '1234.5000' }, '1.234,5'],
  ['NOTA', { valor_numero: 0 }, '0'],
  ['DATA', { valor_data: '2026-03-05' }, '05/03/2026'],
  ['HORA', { valor_hora: '08:30:00' }, '08:30'],
  ['SIM_NAO', { valor_booleano: true }, 'Sim'],
  ['SIM_NAO', { valor_booleano: false }, 'NÃO'],
  ['ESCOLHA_UNICA', { opcao_id: 'frozen-a' }, 'Limpo'],
  ['MULTIPLA_ESCOLHA', { opcao_ids: ['b', 'a'] }, 'Limpo, Sujo'],
  ['MULTIPLA_ESCOLHA', { opcao_ids: ['gone', 'lost'] }, '2 opções selecionadas'],
  ['FOTO', {}, null],
])('shows a %s question’s answer %j as the text %j', (tipo_pergunta_codigo, answer, text) => {
  expect(formatAnswer(question('q', { tipo_pergunta_codigo, options }), answer)).toBe(text);
});

test('shows the option selected on the phone, even if the server’s text still names an earlier one', () => {
  const list = question('q', { tipo_pergunta_codigo: 'LISTA_SUSPENSA', options });
  const opcoes = [{ id: 'x', descricao: 'Interditado' }];
  // Null means the choice was cleared, so the server's options are ignored. Without the member,
  // the ids are taken from `opcoes`, which gives "Interditado".
  const texts = (opcao_id?: string | null) => formatAnswerValues(list, { opcao_id, opcoes });
  expect([texts('a'), texts(null), texts('x'), texts()]).toEqual([
    ['Limpo'],
    [],
    ['Interditado'],
    ['Interditado'],
  ]);
});

test('shows the points of an option only if the question is scored', () => {
  const scored = question('q', { pontua: true, options: [option('a', { descricao: 'NÃO', pontuacao: 1 })] });
  expect(optionLabelWithPoints(scored, option('Bom', { pontuacao: 2.5 }))).toBe('Bom (2,5 pontos)');
  expect(optionLabelWithPoints(question('q'), option('Bom', { pontuacao: 2.5 }))).toBe('Bom');
  // Missing points count as 0 by default, while passing null leaves them out.
  const unscored = option('Bom', { pontuacao: null });
  expect([optionLabelWithPoints(scored, unscored), optionLabelWithPoints(scored, unscored, null)]).toEqual([
    'Bom (0 pontos)',
    'Bom',
  ]);
  // The form has no option for yes, so the plain "Sim" appears without points although the
  // question is scored.
  expect([true, false].map((answer) => yesNoLabel(scored, answer))).toEqual(['Sim', 'NÃO (1 ponto)']);
});

test('shows a rating with its maximum, as in “3,6 / 5”, and rounds a rating in stars', () => {
  const scale = { nota_maxima: 5 };
  expect(formatRating(scale, 3.6)).toBe('3,6 / 5');
  expect(formatRating({ ...scale, nota_modo_entrada: 'ESTRELAS' }, 3.6)).toBe('4 / 5');
});
