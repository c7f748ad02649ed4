/*
 * Draws a section as a card with a clickable header and, while open, the preview cards of its
 * questions. Selection and open state belong to the parent: they come in as props, and the card
 * asks for changes through `onOpen` and `onAction`. The header and the content share one
 * `addQuestion`, so each add button behaves the same. Buttons inside the header have to stop their
 * clicks, as the header itself chooses the section.
 */
import AddIcon from '@mui/icons-material/Add';
import ExpandLessIcon from '@mui/icons-material/ExpandLess';
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Alert, Button, Chip, Paper, Stack, Typography } from '@mui/material';
import { styled } from '@mui/material/styles';
import { memo } from 'react';
import type { FormSection } from '../../../../form/records/formRecords';
import { countText } from '../../../../text/numbers';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { SectionOrQuestion } from '../builderItems';
import { cardElementId, cardFrameStyle, NameButton } from './cards';
import { QuestionPreviewCard } from './QuestionPreviewCard';
import { SectionOrQuestionToolbar, type SectionOrQuestionToolbarProps } from './SectionOrQuestionToolbar';

/**
 * A button is an inline block, so the ellipsis of the `noWrap` heading around it can't shorten its
 * text, and it has to clip itself. Clipping also moves its baseline to its lower edge, and
 * `verticalAlign` avoids the extra space this would leave below.
 */
const NameOnOneLine = styled(NameButton)({
  maxWidth: '100%',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  verticalAlign: 'bottom',
});

interface SectionCardProps extends Omit<SectionOrQuestionToolbarProps, 'part'> {
  formId: string;
  section: FormSection;
  /** Number of the section in the form, from 1. */
  position: number;
  /** Id of this section or one of its questions, if selected. */
  selectedId: string | undefined;
  isOpen: boolean;
  isReadOnly: boolean;
  onOpen: (id: string, isOpen: boolean) => void;
}

/**
 * The memo only helps while the parent passes `undefined` as `selectedId` to sections that don't
 * hold the selection, and keeps both callbacks stable.
 */
export const SectionCard = memo((props: SectionCardProps) => {
  const { section, position, selectedId, isOpen, isReadOnly, onOpen, onAction } = props;
  const { id, nome, peso, questions } = section;
  const part: SectionOrQuestion = { kind: 'section', id, name: nome };
  // False when one of the section's questions is selected: then that question's card gets the
  // frame instead.
  const isSelected = selectedId === id;

  // Opens the section first, so that the new question isn't added out of sight. It passes `true`
  // instead of toggling, which leaves an open section open.
  function addQuestion() {
    onOpen(id, true);
    onAction({ type: 'addQuestion', section });
  }

  // The click handler sits on the header row and not on the Paper. Clicks on the question cards
  // bubble up to the Paper, and would choose the section right after the question.
  return (
    <Paper
      id={cardElementId(part)}
      variant="outlined"
      aria-current={isSelected}
      tabIndex={-1}
      sx={cardFrameStyle(isSelected)}
    >
      <Stack
        direction="row"
        useFlexGap
        spacing={1}
        onClick={() => onAction({ type: 'choose', item: part })}
        sx={{ alignItems: 'center', flexWrap: 'wrap', p: 1, cursor: 'pointer' }}
      >
        <ActionButton
          size="small"
          label={isOpen ? 'Recolher seção' : 'Expandir seção'}
          aria-expanded={isOpen}
          onClick={(event) => {
            // Without this, folding or unfolding would also choose the section.
            event.stopPropagation();
            onOpen(id, !isOpen);
          }}
        >
          {isOpen ? <ExpandLessIcon /> : <ExpandMoreIcon />}
        </ActionButton>
        <Chip size="small" color={isSelected ? 'primary' : 'default'} label={`Seção ${position}`} />
        <Typography component="h3" noWrap title={nome} sx={{ flex: '1 1 120px', fontWeight: 700 }}>
          <NameOnOneLine type="button">{nome}</NameOnOneLine>
        </Typography>
        <Chip size="small" variant="outlined" label={countText(questions.length, 'pergunta', 'perguntas')} />
        {peso > 0 && <Chip size="small" variant="outlined" label={`Peso: ${peso}`} />}
        {!isReadOnly && (
          <Stack direction="row" sx={{ ml: 'auto' }}>
            <Button
              size="small"
              startIcon={<AddIcon />}
              onClick={(event) => {
                // Otherwise the header's `choose` would follow `addQuestion` and turn the
                // selection to the section.
                event.stopPropagation();
                addQuestion();
              }}
            >
              Pergunta
            </Button>
            <SectionOrQuestionToolbar {...props} part={part} />
          </Stack>
        )}
      </Stack>
      {isOpen && <SectionCardContent {...props} onAddQuestion={addQuestion} />}
    </Paper>
  );
});

function SectionCardContent(props: SectionCardProps & { onAddQuestion: () => void }) {
  const { formId, section, selectedId, isReadOnly, onAction, onAddQuestion } = props;
  const { descricao, questions } = section;
  // Positions count from 1 within the section: of three questions, the last has index 2, position
  // 3 and `isLast`. A lone question is both first and last, so it can't be moved either way. Each
  // card gets a boolean instead of `selectedId`, so only the cards that gain or lose the selection
  // re-render. Read-only forms keep the hint about an empty section but lose the add buttons.
  return (
    <Stack spacing={1.5} sx={{ p: 1.5, pt: 0.5 }}>
      {descricao && (
        <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
          {descricao}
        </Typography>
      )}
      {questions.map((question, index) => (
        <QuestionPreviewCard
          key={question.id}
          formId={formId}
          question={question}
          position={index + 1}
          isFirst={index === 0}
          isLast={index === questions.length - 1}
          isSelected={question.id === selectedId}
          isReadOnly={isReadOnly}
          onAction={onAction}
        />
      ))}
      {questions.length === 0 ? (
        <Alert
          severity="info"
          action={
            !isReadOnly && (
              <Button color="inherit" size="small" startIcon={<AddIcon />} onClick={onAddQuestion}>
                Pergunta
              </Button>
            )
          }
        >
          Esta seção ainda não tem perguntas.
        </Alert>
      ) : (
        !isReadOnly && (
          <Button startIcon={<AddIcon />} onClick={onAddQuestion} sx={{ alignSelf: 'flex-start' }}>
            Pergunta nesta seção
          </Button>
        )
      )}
    </Stack>
  );
}
