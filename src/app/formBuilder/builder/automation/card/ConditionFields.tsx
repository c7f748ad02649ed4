/*
 * Renders the controls that decide when an action runs. It keeps no state: the draft comes in
 * through props, and each edit goes out through onChange as a new draft. The choices build on each
 * other from top to bottom: the condition's fields appear once runs is CONDICAO, the question list
 * once the source is RESPOSTA, and the operator is enabled once comparedField finds something to
 * compare. Choosing a source or a question therefore starts the condition afresh, while choosing
 * an operator keeps the rest of it.
 */
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { type ConditionDraft, withCondition } from '../rules/actionDraft';
import { comparedField, operatorsOf, questionAsked } from '../rules/conditions';
import { ChoiceField } from './ChoiceField';
import { ComparedValue } from './ComparedValue';
import type { ActionFieldsProps } from './fieldsProps';

const MOMENTS = { SEMPRE: 'Sempre executar', CONDICAO: 'Executar sob condição' };
const SOURCES = {
  PONTUACAO_FINAL: 'Pontuação final',
  RESPOSTA: 'Resposta',
};

/** Fields to choose whether an action always runs, or under which condition. */
export function ConditionFields({ action, references, errors, onChange }: ActionFieldsProps) {
  // A draft without a condition reads as an empty one, so the fields below need no checks for
  // undefined.
  const { runs, condicao = {} } = action;
  const { questions } = references;
  // Either false or the text: when there are no questions, it is the help text and also replaces
  // the usual error, which would ask for an impossible choice.
  const nothingToAsk = questions.length === 0 && 'Não há perguntas compatíveis disponíveis neste Formulário.';
  const change = (condition: ConditionDraft) => onChange({ ...action, condicao: condition });

  // Builds the condition from the question alone, so an operator or value chosen for the previous
  // question is dropped. If the id isn't among the offered questions, both pergunta_id and
  // pergunta_tipo become undefined.
  function ask(questionId: string) {
    const question = questions.find((offered) => offered.question.id === questionId)?.question;
    change({
      fonte: 'RESPOSTA',
      pergunta_id: question?.id,
      pergunta_tipo: question?.tipo_pergunta_codigo,
    });
  }

  return (
    <>
      <ChoiceField
        name="runs"
        label="Quando executar"
        choices={MOMENTS}
        value={runs}
        placeholder="Selecione quando executar"
        error={errors.runs}
        onChange={(moment: keyof typeof MOMENTS) => onChange(withCondition(action, moment))}
      />
      {runs === 'CONDICAO' && (
        <>
          <ChoiceField
            name="fonte"
            label="Fonte"
            choices={SOURCES}
            value={condicao.fonte}
            placeholder="Selecione a fonte"
            error={errors.fonte}
            onChange={(fonte) => change({ fonte })}
          />
          {condicao.fonte === 'RESPOSTA' && (
            <SearchableSelect
              name="pergunta"
              label="Pergunta"
              options={questions.map(({ question, label }) => ({ value: question.id, label }))}
              value={questionAsked(condicao, questions)?.id}
              placeholder="Selecione a pergunta"
              disabled={questions.length === 0}
              error={errors.pergunta && (nothingToAsk || errors.pergunta)}
              helperText={nothingToAsk || undefined}
              onChange={ask}
            />
          )}
          <ChoiceField
            name="operador"
            label="Operador"
            choices={operatorsOf(condicao)}
            value={condicao.operador}
            placeholder="Selecione o operador"
            disabled={!comparedField(condicao)}
            error={errors.operador}
            onChange={(operador) => change({ ...condicao, operador })}
          />
          <ComparedValue condition={condicao} questions={questions} error={errors.valor} onChange={change} />
        </>
      )}
    </>
  );
}
