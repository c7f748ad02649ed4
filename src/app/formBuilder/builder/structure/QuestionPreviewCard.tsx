/*
 * Draws one question of a section as a card: a header with number, title, type and toolbar, then
 * description, setting chips, rule chips, illustration and a placeholder for the answer. The card
 * holds no state. Clicks on it leave as `choose` actions through `onAction`, and the parent
 * answers with a new `isSelected`. The frame and the content are two memoised components, so a
 * change of selection redraws the frame alone. Both memos rely on `onAction` and `question`
 * keeping their identity between renders.
 */
import PhotoCameraIcon from '@mui/icons-material/PhotoCamera';
import { Avatar, Chip, Paper, Stack, Typography } from '@mui/material';
import { memo } from 'react';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../../text/numbers';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { maximumScoreText } from '../../../runner/question/questionTexts';
import { QuestionTypeIcon } from '../../questionTypes/QuestionTypeIcon';
import { questionTypeLabel } from '../../questionTypes/questionTypeLabels';
import type { SectionOrQuestion } from '../builderItems';
import { AnswerPlaceholder } from './AnswerPlaceholder';
import { BuilderIllustrationImage } from './BuilderIllustrationImage';
import { cardElementId, cardFrameStyle, NameButton } from './cards';
import { QuestionRuleChips } from './QuestionRuleChips';
import { SectionOrQuestionToolbar, type SectionOrQuestionToolbarProps } from './SectionOrQuestionToolbar';

/**
 * `part` is left out because the content derives it from `question`.
 */
interface QuestionContentProps extends Omit<SectionOrQuestionToolbarProps, 'part'> {
  formId: string;
  question: FormQuestion;
  /** Number of the question in its section, from 1. */
  position: number;
  isReadOnly: boolean;
}

interface QuestionPreviewCardProps extends QuestionContentProps {
  isSelected: boolean;
}

/**
 * Returns a new object on each call. The frame and the content therefore each build their own,
 * since passing it down as a prop would defeat the content's memo.
 */
const toQuestionItem = ({ id, titulo }: FormQuestion): SectionOrQuestion => ({
  kind: 'question',
  id,
  name: titulo,
});

/** Memoised, as a form can have hundreds of questions. */
export const QuestionPreviewCard = memo((props: QuestionPreviewCardProps) => {
  // `isSelected` must stay out of `content`: memo compares props shallowly, so passing it on would
  // re-render the whole content at each selection.
  const { isSelected, ...content } = props;
  const part = toQuestionItem(props.question);
  return (
    <Paper
      id={cardElementId(part)}
      variant="outlined"
      aria-current={isSelected}
      tabIndex={-1}
      onClick={() => props.onAction({ type: 'choose', item: part })}
      sx={[QUESTION_CARD_STYLE, cardFrameStyle(isSelected)]}
    >
      <QuestionContent {...content} />
    </Paper>
  );
});

/**
 * `contentVisibility` lets the browser skip layout and painting of cards outside the viewport.
 * Until a card has been rendered once, it counts as 200px high, which keeps the scrollbar
 * plausible.
 */
const QUESTION_CARD_STYLE = {
  p: 1.5,
  cursor: 'pointer',
  contentVisibility: 'auto',
  containIntrinsicSize: 'auto 200px',
};

const QuestionContent = memo((props: QuestionContentProps) => {
  const { formId, question, position, isReadOnly } = props;
  const part = toQuestionItem(question);
  // Set on the title button and handed to the answer placeholder, so both must use the same
  // string. A question with id `q1` gives `builder-question-q1-title`.
  const titleId = `${cardElementId(part)}-title`;
  return (
    <Stack spacing={1}>
      <Stack direction="row" useFlexGap spacing={1} sx={{ alignItems: 'center', flexWrap: 'wrap' }}>
        <Avatar sx={{ width: 28, height: 28, fontSize: 14, bgcolor: 'primary.main' }}>{position}</Avatar>
        <Typography component="h4" sx={{ flex: '1 1 160px', minWidth: 0, fontWeight: 600 }}>
          <NameButton type="button" id={titleId}>
            {question.titulo}
            {question.obrigatoria && (
              <Typography component="span" color="error" aria-hidden>
                {' *'}
              </Typography>
            )}
          </NameButton>
        </Typography>
        <Chip
          size="small"
          variant="outlined"
          icon={<QuestionTypeIcon type={question.tipo_pergunta_codigo} size="small" />}
          label={questionTypeLabel({ codigo: question.tipo_pergunta_codigo })}
        />
        {!isReadOnly && <SectionOrQuestionToolbar {...props} part={part} />}
      </Stack>
      {question.descricao && (
        <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
          {question.descricao}
        </Typography>
      )}
      <QuestionSettingChips question={question} />
      <QuestionRuleChips question={question} />
      <BuilderIllustrationImage formId={formId} question={question} />
      <AnswerPlaceholder question={question} titleId={titleId} />
    </Stack>
  );
});

function QuestionSettingChips({ question }: { question: FormQuestion }) {
  // An upper photo limit of 0 or null counts as no limit: a minimum of 1 without a maximum reads
  // `Foto 1-∞`.
  const { pontua, peso, exige_foto, minimo_fotos, maximo_fotos } = question;
  // Settings that don't apply yield a falsy entry, which `flatMap` drops. A scoring question with
  // weight 0 shows `Pontua` but no weight. The texts double as React keys, so no two may be equal.
  const texts = [
    question.obrigatoria && 'Obrigatória',
    question.permite_observacao && 'Com observação',
    !question.ativa && 'Inativa',
    pontua && 'Pontua',
    pontua && peso > 0 && `Peso: ${formatNumberPtBr(peso)}`,
    maximumScoreText(question),
    !question.exibir_no_pdf && 'Oculta no PDF',
  ].flatMap((text) => text || []);
  // The photo chip has an icon and isn't in `texts`, so it needs its own check. Otherwise a
  // question whose only setting is the photo would show no chip.
  if (texts.length === 0 && !exige_foto) return null;
  return (
    <ChipRow>
      {texts.map((text) => (
        <Chip key={text} size="small" label={text} />
      ))}
      {exige_foto && (
        <Chip size="small" icon={<PhotoCameraIcon />} label={`Foto ${minimo_fotos}-${maximo_fotos || '∞'}`} />
      )}
    </ChipRow>
  );
}
