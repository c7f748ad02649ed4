/*
 * Renders the fields that decide when an action runs: always, or only if a condition holds. Each
 * choice determines what follows: the run mode shows the source, the source may ask for a
 * question, and these decide which operators and which value field are offered. The component
 * keeps no state; each change builds a new action and passes it to onChange. Choosing something
 * higher up discards the choices below that depended on it.
 */
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { type ConditionDraft, changeActionRunMode } from '../rules/actionDraft';
import { findConditionQuestion, getConditionValueField, getOperatorLabels } from '../rules/conditions';
import type { ActionFieldsProps } from './actionFieldsProps';
import { ComparedValueField } from './ComparedValueField';
import { SelectField } from './SelectField';

/**
 * The keys are the values stored in runs, and the order is that in which the choices are listed.
 */
const RUN_MODE_LABELS = { SEMPRE: 'Sempre executar', CONDICAO: 'Executar sob condição' };
const SOURCE_LABELS = {
  PONTUACAO_FINAL: 'Pontuação final',
  RESPOSTA: 'Resposta',
};

/** Fields to choose whether an action always runs, or under which condition. */
export function ActionConditionFields({ action, references, errors, onChange }: ActionFieldsProps) {
  // An action without a condition gets an empty one, so the fields below can read from it without
  // checks.
  const { runs, condicao = {} } = action;
  const { questions } = references;
  // Either the text or false. The text serves as help below the question field and replaces its
  // error, since asking the user to choose a question would be pointless with an empty list.
  const noQuestionsText =
    questions.length === 0 && 'Não há perguntas compatíveis disponíveis neste Formulário.';
  // Replaces the whole condition. A caller that wants to keep the other values must spread them,
  // as the operator field does. The source field passes only fonte, so a question, operator and
  // value chosen for RESPOSTA don't remain after a change to PONTUACAO_FINAL.
  const updateCondition = (condition: ConditionDraft) => onChange({ ...action, condicao: condition });

  // Starts a new condition without operator and value, as those chosen for a number question may
  // not fit a date question. The question's type is stored beside its id. An id that isn't offered
  // leaves both undefined.
  function selectQuestion(questionId: string) {
    const question = questions.find((offered) => offered.question.id === questionId)?.question;
    updateCondition({
      fonte: 'RESPOSTA',
      pergunta_id: question?.id,
      pergunta_tipo: question?.tipo_pergunta_codigo,
    });
  }

  return (
    <>
      <SelectField
        name="runs"
        label="Quando executar"
        choices={RUN_MODE_LABELS}
        value={runs}
        placeholder="Selecione quando executar"
        error={errors.runs}
        onChange={(moment: keyof typeof RUN_MODE_LABELS) => onChange(changeActionRunMode(action, moment))}
      />
      {runs === 'CONDICAO' && (
        <>
          <SelectField
            name="fonte"
            label="Fonte"
            choices={SOURCE_LABELS}
            value={condicao.fonte}
            placeholder="Selecione a fonte"
            error={errors.fonte}
            onChange={(fonte) => updateCondition({ fonte })}
          />
          {condicao.fonte === 'RESPOSTA' && (
            <SearchableSelect
              name="pergunta"
              label="Pergunta"
              options={questions.map(({ question, label }) => ({ value: question.id, label }))}
              value={findConditionQuestion(condicao, questions)?.id}
              placeholder="Selecione a pergunta"
              disabled={questions.length === 0}
              error={errors.pergunta && (noQuestionsText || errors.pergunta)}
              helperText={noQuestionsText || undefined}
              onChange={selectQuestion}
            />
          )}
          <SelectField
            name="operador"
            label="Operador"
            choices={getOperatorLabels(condicao)}
            value={condicao.operador}
            placeholder="Selecione o operador"
            disabled={!getConditionValueField(condicao)}
            error={errors.operador}
            onChange={(operador) => updateCondition({ ...condicao, operador })}
          />
          <ComparedValueField
            condition={condicao}
            questions={questions}
            error={errors.valor}
            onChange={updateCondition}
          />
        </>
      )}
    </>
  );
}
