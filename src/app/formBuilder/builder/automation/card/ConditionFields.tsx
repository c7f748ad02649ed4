import { Checkbox, ListItemText, MenuItem, TextField } from '@mui/material';
import type { AutomationCondition } from '../../../../../form/authoring/automationRecords';
import { activeQuestionOptions } from '../../../../../form/formItems';
import { phrase } from '../../../../../text/words/agreement';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import { NumberField } from '../../panels/fields/NumberField';
import { type ConditionDraft, withCondition } from '../rules/actionDraft';
import { comparedField, operatorsOf, questionAsked } from '../rules/conditions';
import { ChoiceField } from './ChoiceField';
import type { ActionFieldsProps } from './fieldsProps';
import { RecordField } from './RecordField';

const MOMENTS = { SEMPRE: 'Sempre executar', CONDICAO: 'Executar sob condição' };
const SOURCES: Record<AutomationCondition['fonte'], string> = {
  PONTUACAO_FINAL: 'Pontuação final',
  RESPOSTA: 'Resposta',
};

/** Whether an action always runs, or what must hold for it. */
export function ConditionFields({ action, references, words, errors, onChange }: ActionFieldsProps) {
  const { runs, condicao = {} } = action;
  const { questions } = references;
  const change = (condition: ConditionDraft) => onChange({ ...action, condicao: condition });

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
            error={errors.fonte}
            onChange={(fonte) => change({ fonte })}
          />
          {condicao.fonte === 'RESPOSTA' && (
            <RecordField
              name="pergunta"
              label="Pergunta"
              options={questions.map(({ question, label }) => ({ value: question.id, label }))}
              value={questionAsked(condicao, questions)?.id}
              disabled={questions.length === 0}
              error={errors.pergunta}
              help={
                questions.length === 0
                  ? `Não há perguntas compatíveis disponíveis ${phrase('nesta', words.form)}.`
                  : undefined
              }
              onChange={ask}
            />
          )}
          <ChoiceField
            name="operador"
            label="Operador"
            choices={operatorsOf(condicao)}
            value={condicao.operador}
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

interface ComparedValueProps {
  condition: ConditionDraft;
  questions: ActionFieldsProps['references']['questions'];
  error: FieldErrors[string];
  onChange: (condition: ConditionDraft) => void;
}

function ComparedValue({ condition, questions, error, onChange }: ComparedValueProps) {
  const field = comparedField(condition);
  const question = questionAsked(condition, questions);
  const options = question ? activeQuestionOptions(question) : [];
  switch (field) {
    case null:
      return null;
    case 'valor_numero':
      return (
        <div data-form-field="valor">
          <NumberField
            label="Valor"
            value={condition.valor_numero}
            error={error}
            onChange={(number) => onChange({ ...condition, valor_numero: number ?? undefined })}
          />
        </div>
      );
    case 'valor_booleano':
      return (
        <ChoiceField
          name="valor"
          label="Valor"
          choices={{ true: 'Sim', false: 'Não' }}
          value={condition.valor_booleano?.toString()}
          error={error}
          onChange={(value) => onChange({ ...condition, valor_booleano: value === 'true' })}
        />
      );
    case 'opcao_id':
      return (
        <RecordField
          name="valor"
          label="Opção"
          options={options.map(({ id, descricao }) => ({ value: id, label: descricao }))}
          value={condition.opcao_id}
          error={error}
          onChange={(opcao_id) => onChange({ ...condition, opcao_id })}
        />
      );
    case 'opcao_ids':
      return <ComparedOptions {...{ condition, options, error, onChange }} />;
    default:
      return (
        <TextField
          fullWidth
          data-form-field="valor"
          label="Valor"
          type={{ valor_texto: 'text', valor_data: 'date', valor_hora: 'time' }[field]}
          value={condition[field] ?? ''}
          error={Boolean(error)}
          helperText={error}
          onChange={({ target }) => onChange({ ...condition, [field]: target.value })}
          slotProps={{ inputLabel: field === 'valor_texto' ? undefined : { shrink: true } }}
        />
      );
  }
}

interface ComparedOptionsProps extends Omit<ComparedValueProps, 'questions'> {
  options: ReturnType<typeof activeQuestionOptions>;
}

function ComparedOptions({ condition, options, error, onChange }: ComparedOptionsProps) {
  // what is no longer offered couldn't be taken away
  const chosen = options.map(({ id }) => id).filter((id) => condition.opcao_ids?.includes(id));
  return (
    <TextField
      select
      fullWidth
      data-form-field="valor"
      label="Opções"
      value={chosen}
      error={Boolean(error)}
      helperText={error}
      onChange={({ target }) => onChange({ ...condition, opcao_ids: [target.value].flat() })}
      slotProps={{
        select: {
          multiple: true,
          renderValue: () =>
            options
              .filter(({ id }) => chosen.includes(id))
              .map(({ descricao }) => descricao)
              .join(', '),
        },
      }}
    >
      {options.map(({ id, descricao }) => (
        <MenuItem key={id} value={id} dense>
          <Checkbox checked={chosen.includes(id)} tabIndex={-1} />
          <ListItemText primary={descricao} />
        </MenuItem>
      ))}
    </TextField>
  );
}
