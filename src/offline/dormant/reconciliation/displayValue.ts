/** An answer as people read it when they choose between two. */
import { ANSWER_VALUE_FIELD } from '../../../form/answers';
import { findActiveOption, findYesNoOption, questionTypeOf } from '../../../form/formItems';
import type { FormQuestion } from '../../../form/formRecords';
import type { AnswerCell } from '../../../form/uploadRecords';
import { formatCellNumber } from '../../../text/cells';
import { isoDateToBr } from '../../../text/time/dates';

export function reconciliationDisplayValue(question: FormQuestion, cell: AnswerCell): string {
  if (cell.state === 'EMPTY') return 'Sem resposta (em branco)';
  // The question type decides which payload field holds the value. A type without such a field
  // ends in an empty text below.
  const field = ANSWER_VALUE_FIELD[questionTypeOf(question)];
  const value = field && cell.payload[field];
  // an observation alone, or one on photos
  if (value == null) return '';
  // Times lose only zero seconds: `14:30:00` becomes `14:30`, but `14:30:15` stays. A date that
  // can't be converted is shown as it is stored, and an option no longer found gets a general
  // text.
  switch (field) {
    case 'valor_numero':
      return formatCellNumber(value);
    case 'valor_booleano':
      return findYesNoOption(question, value === true)?.descricao ?? (value ? 'Sim' : 'Não');
    case 'valor_data':
      return isoDateToBr(String(value)) || String(value);
    case 'valor_hora':
      return String(value).replace(/^(\d\d:\d\d):00$/, '$1');
    case 'opcao_id':
      return findActiveOption(question, value)?.descricao ?? 'Opção selecionada';
    case 'opcao_ids':
      return chosenText(question, value as string[]);
    default:
      return String(value);
  }
}

/**
 * The names keep the order of the ids. Only if no id leads to a name is the number shown, as in `2
 * opção(ões) selecionada(s)`.
 */
function chosenText(question: FormQuestion, ids: readonly string[]): string {
  const names = ids.map((id) => findActiveOption(question, id)?.descricao).filter(Boolean);
  return names.join(', ') || `${ids.length} opção(ões) selecionada(s)`;
}
