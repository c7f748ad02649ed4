/** A form of the largest usual size: hundreds of questions, all of them with rules on later ones. */
import type { FormQuestion, FormSnapshot, RuleAction } from '../src/form/records/formRecords';
import { form, option, question, rule, section } from '../src/form/testForm';

const QUESTIONS_PER_SECTION = 25;
const ACTIONS: RuleAction[] = ['OCULTAR_PERGUNTA', 'MOSTRAR_PERGUNTA', 'OBRIGAR_PERGUNTA', 'MOSTRAR_SECAO'];

/**
 * Pads the number to twelve digits: kind `0d` and index 3 give `0d-0000-4000-8000-000000000003`.
 */
const idOf = (kind: string, index: number) => `${kind}-0000-4000-8000-${String(index).padStart(12, '0')}`;
const sectionId = (index: number) => idOf('0d', index);
const questionId = (index: number) => idOf('0a', index);
/**
 * Each question owns four consecutive numbers, so options never share an id: place 1 of question 2
 * is 9, and question 3 starts at 12. A fifth option would collide with the next question's first.
 */
const optionId = (index: number, place: number) => idOf('0b', index * 4 + place);

const frozen = (id: string) => ({ id_original: id, snapshot_id: `5${id}`, deleted_at: null });

/** Alternates between choices and numbers, each with two rules on later questions or sections. */
function buildQuestion(index: number, count: number): FormQuestion {
  const isChoice = index % 2 === 0;
  const options = [0, 1, 2, 3].map((place) => {
    const id = optionId(index, place);
    return option(id, { ...frozen(id), pontuacao: place * 1.5 });
  });
  const rules = [1, 2].map((step) => {
    // Consecutive questions start one action further on: question 0 shows a question and then
    // requires one, question 2 shows a section and then hides a question.
    const action = ACTIONS[(index + step) % ACTIONS.length] ?? 'OCULTAR_PERGUNTA';
    // Targets lie 7 and 14 questions ahead, and wrap round at the end: in a form of 500, the first
    // rule of question 499 points to question 6.
    const ahead = (index + step * 7) % count;
    // A section is found through the question ahead: question 22 looks at question 29, which is in
    // section 1.
    const target =
      action === 'MOSTRAR_SECAO' ? sectionId(Math.floor(ahead / QUESTIONS_PER_SECTION)) : questionId(ahead);
    // A choice's rules depend on its options at places 1 and 2, a number's rules on a value of at
    // least 2.5.
    return rule(
      action,
      target,
      isChoice
        ? { opcao_origem_id: optionId(index, step) }
        : { tipo_condicao: 'NUMERICO', operador_comparacao: 'GTE', valor_comparacao: 2.5 },
    );
  });
  const id = questionId(index);
  return question(id, {
    ...frozen(id),
    tipo_pergunta_codigo: isChoice ? 'ESCOLHA_UNICA' : 'NOTA',
    obrigatoria: true,
    pontua: true,
    options: isChoice ? options : [],
    rules,
  });
}

/**
 * `count` should be a multiple of 25. `Array.from` drops a fraction, so 510 would give 20 sections
 * with 500 questions, while rules could still point to questions up to 509.
 */
export function buildLargeForm(count = 500): FormSnapshot {
  const sections = Array.from({ length: count / QUESTIONS_PER_SECTION }, (_, index) => {
    // Numbers questions through the whole form, not within a section: section 2 holds questions 50
    // to 74. The targets of rules rely on this.
    const first = index * QUESTIONS_PER_SECTION;
    const questions = Array.from({ length: QUESTIONS_PER_SECTION }, (_, place) =>
      buildQuestion(first + place, count),
    );
    const id = sectionId(index);
    return section(id, questions, frozen(id));
  });
  // parsed from JSON, like data from the server or the vault
  return JSON.parse(JSON.stringify(form(...sections)));
}
