/*
 * Renders the condition, action and destination of a rule, for new and saved rules alike. It keeps
 * no state: values are read from the editing object and every change goes back through it as a
 * partial update. The type of condition decides between an operator with a number and a choice
 * among the question's options. The action decides which destinations are offered.
 */
import { MenuItem, Stack, TextField } from '@mui/material';
import { RULE_ACTION_CHOICES, RULE_OPERATOR_CHOICES } from '../../../../../../form/authoring/ruleTexts';
import type { FormBuilderData, RuleValues } from '../../../../../../form/authoring/structure';
import type { FormQuestion, RuleAction } from '../../../../../../form/records/formRecords';
import { isSectionRule } from '../../../../../../form/rules/conditions';
import { NumberField } from '../../../../../core/widgets/forms/fields/NumberField';
import { SearchableSelect } from '../../../../../core/widgets/forms/fields/SearchableSelect';
import { createFieldPropBuilders, type RecordEditing } from '../../createFieldPropBuilders';
import { getRuleDestinationId, listRuleDestinations, toRuleDestinationFields } from './ruleValues';

interface ConditionalRuleFieldsProps {
  editing: RecordEditing<RuleValues>;
  /** Question whose answer triggers the rule. */
  source: FormQuestion;
  data: FormBuilderData;
}

export function ConditionalRuleFields({ editing, source, data }: ConditionalRuleFieldsProps) {
  const { values, disabled, change } = editing;
  // Props written after a spread of these builders replace the built ones. The option select
  // relies on that for its own `disabled`, `value` and `onChange`.
  const { text, number } = createFieldPropBuilders(editing);
  // False once the chosen option was deleted. The select then shows an empty value, since MUI
  // warns about a value that matches no item, but the old id stays in `values` until another
  // option is picked.
  const isKnownOption = source.options.some(({ id }) => id === values.opcao_origem_id);

  // Any condition type other than NUMERICO gets the option select, and picking an option also
  // writes the type OPCAO. In the destination select, an empty id is turned into null before it is
  // stored.
  return (
    <>
      {values.tipo_condicao === 'NUMERICO' ? (
        <Stack direction="row" spacing={1}>
          <TextField
            {...text('operador_comparacao')}
            select
            size="small"
            label="Quando o valor for"
            sx={{ flex: 3 }}
          >
            {renderMenuItems(RULE_OPERATOR_CHOICES)}
          </TextField>
          <NumberField
            {...number('valor_comparacao', null)}
            size="small"
            label="Valor comparado"
            sx={{ flex: 2 }}
          />
        </Stack>
      ) : (
        <TextField
          {...text('opcao_origem_id')}
          select
          size="small"
          label="Quando a opção selecionada for"
          disabled={disabled || source.options.length === 0}
          value={isKnownOption ? values.opcao_origem_id : ''}
          onChange={({ target }) => change({ tipo_condicao: 'OPCAO', opcao_origem_id: target.value })}
        >
          {renderMenuItems(source.options.map(({ id, descricao }) => ({ value: id, label: descricao })))}
        </TextField>
      )}
      <TextField
        {...text('tipo_acao')}
        select
        size="small"
        label="Ação a executar"
        onChange={({ target }) => {
          // The cast relies on the menu being filled from RULE_ACTION_CHOICES alone.
          const tipo_acao = target.value as RuleAction;
          // The new action is passed explicitly because `values` still holds the old one. Action
          // and destination change in one update, and the destination is reset with null even when
          // switching from showing to hiding a question.
          change({ tipo_acao, ...toRuleDestinationFields({ tipo_acao }, null) });
        }}
      >
        {renderMenuItems(RULE_ACTION_CHOICES)}
      </TextField>
      <SearchableSelect
        size="small"
        label={isSectionRule(values) ? 'Seção de destino' : 'Pergunta de destino'}
        disabled={disabled}
        options={listRuleDestinations(data, source, values)}
        value={getRuleDestinationId(values) ?? ''}
        onChange={(id) => change(toRuleDestinationFields(values, id || null))}
      />
    </>
  );
}

/**
 * Can be declared below the component because it is first called on render, after the module has
 * loaded.
 */
const renderMenuItems = (choices: readonly { value: string; label: string }[]) =>
  choices.map(({ value, label }) => (
    <MenuItem key={value} value={value}>
      {label}
    </MenuItem>
  ));
