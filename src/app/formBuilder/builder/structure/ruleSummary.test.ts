/*
 * Checks the sentence that sums up a rule, for conditions on an option and on a number, and for
 * rules whose targets no longer exist.
 */
import { expect, test } from 'vitest';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FormRule } from '../../../../form/records/formRecords';
import { option, question, rule, section } from '../../../../form/testForm';
import { ruleSummary } from './ruleSummary';

const asked = question('q1', { titulo: 'Possui extintor?', options: [option('sim', { descricao: 'Sim' })] });
/**
 * Holds just the sections, which the cast allows, as the summary looks up nothing else here.
 */
const data = {
  sections: [
    section('s1', [asked], { nome: 'Entrada' }),
    section('s2', [question('q2', { titulo: 'Validade' })], { nome: 'Cozinha' }),
  ],
} as FormBuilderData;

const onNumber: Partial<FormRule> = { tipo_condicao: 'NUMERICO', operador_comparacao: 'GTE' };

// The id `gone` matches nothing in `data`, so these rows expect the fallback names. The last row
// has neither operator nor value and expects `? 0`.
test.each([
  [rule('MOSTRAR_PERGUNTA', 'q2', { opcao_origem_id: 'sim' }), '= Sim → Mostrar pergunta Validade'],
  [rule('OCULTAR_SECAO', 's2', { ...onNumber, valor_comparacao: 2.5 }), '>= 2.5 → Ocultar seção Cozinha'],
  [
    rule('OCULTAR_SECAO', 'gone', { opcao_origem_id: 'gone' }),
    '= opção removida → Ocultar seção seção removida',
  ],
  [
    rule('OBRIGAR_PERGUNTA', 'gone', { ...onNumber, operador_comparacao: null }),
    '? 0 → Tornar pergunta obrigatória pergunta removida',
  ],
])('the form’s structure summarises a rule as $1', (written, text) => {
  expect(ruleSummary(data, asked, written)).toBe(`Possui extintor? ${text}`);
});
