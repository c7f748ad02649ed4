import type { SampleRandom } from '../../../standins/backend/sample/random';
import type { AnswerPayload } from '../../form/executionRecords';
import { questionTypeOf } from '../../form/formItems';
import type { FormQuestion } from '../../form/formRecords';

/** Something else each time, and now and then nothing at all. */
export function anyAnswer(dice: SampleRandom, question: FormQuestion, mayBeEmpty = true): AnswerPayload {
  const observation = question.permite_observacao && dice.chance(0.3) && { observacao: anyText(dice) };
  return {
    pergunta_id: question.id,
    ...(mayBeEmpty && dice.chance(0.1) ? emptyValue(question) : anyValue(dice, question)),
    ...observation,
  };
}

export const anyText = (dice: SampleRandom) =>
  `${dice.pick(['Tudo certo', 'Falta repor', 'Ação "urgente"', 'Chão molhado\nisolado'])} ${dice.between(1, 999)}`;

function anyValue(dice: SampleRandom, question: FormQuestion): Partial<AnswerPayload> {
  const two = (number: number) => String(number).padStart(2, '0');
  const option = () => dice.pick(question.options).id;
  switch (questionTypeOf(question)) {
    case 'NUMERO':
      return { valor_numero: dice.between(1, 60) };
    case 'NOTA':
      return { valor_numero: dice.between(1, question.nota_maxima ?? 5) };
    case 'SIM_NAO':
      return { valor_booleano: dice.chance(0.5) };
    case 'DATA':
      return { valor_data: `2026-03-${two(dice.between(1, 31))}` };
    case 'HORA':
      return { valor_hora: `${two(dice.between(0, 23))}:${two(dice.between(0, 59))}` };
    case 'LISTA_SUSPENSA':
    case 'ESCOLHA_UNICA':
      return { opcao_id: option() };
    case 'MULTIPLA_ESCOLHA':
      return { opcao_ids: [...new Set([option(), option()])] };
    default:
      return { valor_texto: anyText(dice) };
  }
}

function emptyValue(question: FormQuestion): Partial<AnswerPayload> {
  switch (questionTypeOf(question)) {
    case 'NUMERO':
    case 'NOTA':
      return { valor_numero: null };
    case 'SIM_NAO':
      return { valor_booleano: null };
    case 'DATA':
      return { valor_data: null };
    case 'HORA':
      return { valor_hora: null };
    case 'LISTA_SUSPENSA':
    case 'ESCOLHA_UNICA':
      return { opcao_id: null };
    case 'MULTIPLA_ESCOLHA':
      return { opcao_ids: [] };
    default:
      return { valor_texto: null };
  }
}
