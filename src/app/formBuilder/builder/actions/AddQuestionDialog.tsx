import {
  Box,
  Button,
  ButtonBase,
  DialogActions,
  DialogContent,
  DialogContentText,
  Stack,
  Typography,
} from '@mui/material';
import { useRef } from 'react';
import type { QuestionTypeRecord } from '../../../../form/authoring/records';
import type { FormSection } from '../../../../form/records/formRecords';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { offeredQuestionTypes, type QuestionChoice } from '../../questionTypes/pickerGroups';
import { QuestionTypeIcon } from '../../questionTypes/QuestionTypeIcon';
import { findSection } from '../builderItems';
import { emptyQuestion } from './newParts';
import { type Making, questionMaking } from './partMaking';

interface AddQuestionDialogProps {
  /** The question is added at the end of this section. */
  section: FormSection;
  types: QuestionTypeRecord[];
  make: (kind: 'question', making: Making) => Promise<boolean>;
  onClose: () => void;
  onStopWaiting: () => void;
}

export function AddQuestionDialog(props: AddQuestionDialogProps) {
  const { section, types, make, onClose, onStopWaiting } = props;
  const { busy, run } = useBusyAction();
  /** Lets a retry with the same type continue the failed attempt, without duplicates. */
  const makings = useRef(new Map<string, Making>());

  function add(choice: QuestionChoice) {
    const making =
      makings.current.get(choice.title) ??
      questionMaking(
        (newest) => findSection(newest, section.id),
        (home) => emptyQuestion(home, choice),
      );
    makings.current.set(choice.title, making);
    return run(() => make('question', making));
  }

  return (
    <BaseDialog open fullWidth maxWidth="md" busy={busy} onClose={onClose} onStopWaiting={onStopWaiting}>
      <DialogTitleWithClose onClose={onClose} disabled={busy}>
        Adicionar pergunta
      </DialogTitleWithClose>
      <DialogContent>
        <DialogContentText sx={{ my: 1, overflowWrap: 'anywhere' }}>
          Escolha o tipo de pergunta para adicionar ao final de: <strong>{section.nome}</strong>
        </DialogContentText>
        {offeredQuestionTypes(types).map(({ title, choices }) => (
          <Box key={title} component="section" aria-label={title} sx={{ mb: 2 }}>
            <Typography component="h3" variant="overline" color="primary">
              {title}
            </Typography>
            <Box sx={GRID}>
              {choices.map((choice) => (
                <ChoiceCard key={choice.title} choice={choice} disabled={busy} onChoose={() => add(choice)} />
              ))}
            </Box>
          </Box>
        ))}
      </DialogContent>
      <DialogActions>
        <Button disabled={busy} onClick={onClose}>
          Cancelar
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}

const GRID = {
  display: 'grid',
  gap: 1,
  gridTemplateColumns: { xs: '1fr', sm: 'repeat(2, 1fr)', md: 'repeat(3, 1fr)' },
};

interface ChoiceCardProps {
  choice: QuestionChoice;
  disabled: boolean;
  onChoose: () => void;
}

function ChoiceCard({ choice: { title, description, icon }, disabled, onChoose }: ChoiceCardProps) {
  return (
    <ButtonBase
      disabled={disabled}
      onClick={onChoose}
      sx={{
        justifyContent: 'flex-start',
        gap: 1.5,
        p: 1.25,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        textAlign: 'left',
        '&:hover': { borderColor: 'primary.main' },
      }}
    >
      <Stack sx={{ p: 1, borderRadius: 1, bgcolor: 'action.hover' }}>
        <QuestionTypeIcon type={icon} />
      </Stack>
      <Box sx={{ minWidth: 0 }}>
        <Typography noWrap sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        <Typography variant="body2" color="textSecondary" sx={TWO_LINES}>
          {description}
        </Typography>
      </Box>
    </ButtonBase>
  );
}

const TWO_LINES = {
  display: '-webkit-box',
  WebkitLineClamp: 2,
  WebkitBoxOrient: 'vertical',
  overflow: 'hidden',
};
