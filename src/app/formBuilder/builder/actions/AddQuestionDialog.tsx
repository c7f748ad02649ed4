/*
 * Lets the user add a question by choosing its type from cards arranged in groups. A press on a
 * card gets the creator kept for that type, or prepares one, and passes it to `createPart` through
 * `run`. Meanwhile `busy` disables the cards and the buttons for closing, so that a second choice
 * can't start during the first. The creators live as long as the dialog is mounted, which is what
 * makes a retry continue the earlier attempt.
 */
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
import { QuestionTypeIcon } from '../../questionTypes/QuestionTypeIcon';
import { groupQuestionTypes, type QuestionTypeChoice } from '../../questionTypes/questionTypeGroups';
import { findSection } from '../builderItems';
import { buildEmptyQuestion } from './newParts';
import { type FormPartCreator, prepareQuestionCreation } from './partCreators';

interface AddQuestionDialogProps {
  /** The question is added at the end of this section. */
  section: FormSection;
  types: QuestionTypeRecord[];
  /**
   * Must call the creator with the newest form data. This dialog doesn't close itself when the
   * promise resolves, so that is up to the caller.
   */
  createPart: (kind: 'question', creator: FormPartCreator) => Promise<boolean>;
  onClose: () => void;
  onStopWaiting: () => void;
}

export function AddQuestionDialog(props: AddQuestionDialogProps) {
  const { section, types, createPart, onClose, onStopWaiting } = props;
  const { busy, run } = useBusyAction();
  /** Kept for retries: a second attempt with the same question type must not create a duplicate. */
  const creatorsByTitle = useRef(new Map<string, FormPartCreator>());

  function addQuestionOfType(choice: QuestionTypeChoice) {
    // The title is the key, so two choices must not share one. If a first attempt with a type
    // fails, the next press on its card reuses the creator, which knows what was already created;
    // a card with another title gets its own creator. One that has succeeded creates nothing more,
    // so a second question of the same type needs a newly mounted dialog.
    const creator =
      creatorsByTitle.current.get(choice.title) ??
      prepareQuestionCreation(
        (newest) => findSection(newest, section.id),
        (parent) => buildEmptyQuestion(parent, choice),
      );
    // Stored before the request starts, so that the creator is still there if the attempt fails.
    creatorsByTitle.current.set(choice.title, creator);
    return run(() => createPart('question', creator));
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
        {groupQuestionTypes(types).map(({ title, choices }) => (
          <Box key={title} component="section" aria-label={title} sx={{ mb: 2 }}>
            <Typography component="h3" variant="overline" color="primary">
              {title}
            </Typography>
            <Box sx={GRID}>
              {choices.map((choice) => (
                <QuestionTypeCard
                  key={choice.title}
                  choice={choice}
                  disabled={busy}
                  onChoose={() => addQuestionOfType(choice)}
                />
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

interface QuestionTypeCardProps {
  choice: QuestionTypeChoice;
  disabled: boolean;
  onChoose: () => void;
}

/**
 * The whole card is one button. `minWidth: 0` lets the text box shrink below the width of its
 * title, without which a long title would widen the card instead of being cut off.
 */
function QuestionTypeCard({
  choice: { title, description, icon },
  disabled,
  onChoose,
}: QuestionTypeCardProps) {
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

/**
 * Cuts a description after two lines. The line clamp works only together with the box display, the
 * vertical orientation and the hidden overflow.
 */
const TWO_LINES = {
  display: '-webkit-box',
  WebkitLineClamp: 2,
  WebkitBoxOrient: 'vertical',
  overflow: 'hidden',
};
