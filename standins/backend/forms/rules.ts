/**
 * Parses a conditional rule, which belongs to one question and shows, hides or requires another question or a section.
 */
import type { FormQuestion, FormRule } from '../../../src/form/records/formRecords';
import { RULE_OPERATORS } from '../../../src/form/records/formRecords';
import { isSectionRule, RULE_ACTIONS } from '../../../src/form/rules/conditions';
import type { Form } from '../data/forms';
import { Body } from '../http/body';
import { refusedValue } from '../http/failures';
import { questionsIn } from './parts';

type RuleMembers = Omit<FormRule, 'id' | 'updated_at'>;

/**
 * The kind of condition and the action decide which members are filled; the others become null
 * whatever the request contains. Changing a rule from OPCAO to NUMERICO thus removes its option.
 */
export function parseRule(
  form: Form,
  question: FormQuestion,
  requestBody: unknown,
  present: object = { ativa: true },
): RuleMembers {
  const body = new Body(requestBody, present);
  const isByOption = body.choice('tipo_condicao', ['OPCAO', 'NUMERICO']) === 'OPCAO';
  const tipo_acao = body.choice('tipo_acao', RULE_ACTIONS);
  // The action alone selects the kind of target, so a rule has either a question or a section as
  // its target, never both.
  const leadsToSection = isSectionRule({ tipo_acao });
  // Accepts an id only if one of the given items has it, which keeps references inside this
  // question or form.
  const idAmong = (field: string, items: { id: string }[], message: string): string => {
    const item = items.find(({ id }) => id === body.value(field));
    if (!item) throw refusedValue(message, field);
    return item.id;
  };
  // Compares objects, not ids. The question must therefore be the form's own object, as
  // findQuestion returns it; with a copy, a rule could lead to its own question.
  const otherQuestions = questionsIn(form).filter((other) => other !== question);
  return {
    nome: body.optionalText('nome'),
    descricao: body.optionalText('descricao'),
    tipo_condicao: isByOption ? 'OPCAO' : 'NUMERICO',
    opcao_origem_id: isByOption
      ? idAmong('opcao_origem_id', question.options, 'Escolha uma opção desta pergunta.')
      : null,
    operador_comparacao: isByOption ? null : body.choice('operador_comparacao', RULE_OPERATORS),
    valor_comparacao: isByOption ? null : body.number('valor_comparacao'),
    tipo_acao,
    pergunta_destino_id: leadsToSection
      ? null
      : idAmong('pergunta_destino_id', otherQuestions, 'Escolha outra pergunta deste formulário.'),
    secao_destino_id: leadsToSection
      ? idAmong('secao_destino_id', form.secoes, 'Escolha uma seção deste formulário.')
      : null,
    ativa: body.boolean('ativa'),
  };
}
