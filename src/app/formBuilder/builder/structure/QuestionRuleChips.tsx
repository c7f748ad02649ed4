import { Chip, Typography } from '@mui/material';
import { createContext, memo, useContext } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { ruleSummary } from './ruleSummary';

/**
 * The whole form, as rules can refer to any part of it. With a context, a change re-renders only the rules and not all
 * cards.
 */
export const FormDataContext = createContext<FormBuilderData | null>(null);

export function QuestionRuleChips({ question }: { question: FormQuestion }) {
  const data = useContext(FormDataContext);
  const rules = question.rules.filter(({ ativa }) => ativa);
  if (!data || rules.length === 0) return null;
  return (
    <div>
      <Typography variant="caption" color="textSecondary">
        Regras condicionais
      </Typography>
      <ChipRow>
        {rules.map((rule) => (
          <RuleChip key={rule.id} text={ruleSummary(data, question, rule)} />
        ))}
      </ChipRow>
    </div>
  );
}

const RuleChip = memo(({ text }: { text: string }) => (
  <Chip
    size="small"
    variant="outlined"
    color="info"
    label={text}
    sx={{ height: 'auto', '& .MuiChip-label': { whiteSpace: 'normal', py: 0.25 } }}
  />
));
