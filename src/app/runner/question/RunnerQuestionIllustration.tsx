/*
 * Shows the illustration of a question. The outer component asks the hook for the picture's state,
 * and the inner one turns that state into a message, nothing, an empty frame or the image. The
 * inner one does no loading itself, so it can draw any result of the same hook.
 */
import { Box, Typography } from '@mui/material';
import type { FormQuestion } from '../../../form/records/formRecords';
import { useQuestionIllustration } from '../../core/illustrations/useQuestionIllustration';

interface RunnerQuestionIllustrationProps {
  executionId: string;
  question: FormQuestion;
}

export function RunnerQuestionIllustration({ executionId, question }: RunnerQuestionIllustrationProps) {
  const { id, titulo, imagem_ilustrativa_caminho } = question;
  const illustration = useQuestionIllustration(executionId, id, imagem_ilustrativa_caminho);
  return <QuestionPicture {...illustration} title={titulo} />;
}

/**
 * Derived from the hook, so a change of its result reaches the picture's props without a second
 * declaration.
 */
type QuestionPictureProps = ReturnType<typeof useQuestionIllustration> & { title: string };

export function QuestionPicture({ decision, isLoading, onBroken, title }: QuestionPictureProps) {
  if (decision.kind === 'unavailable') {
    return (
      <Typography variant="body2" color="textSecondary" role="status">
        {decision.message}
      </Typography>
    );
  }
  // A hidden picture that is still loading goes on to the frame below, which stays empty until the
  // decision becomes an image. Only once loading has ended does hidden mean that no space is
  // needed.
  if (decision.kind === 'hidden' && !isLoading) return null;
  return (
    <Box
      sx={{
        // keeps the space while the picture loads
        height: { xs: 240, sm: 300 },
        maxWidth: { sm: 420 },
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        overflow: 'hidden',
        bgcolor: 'grey.50',
      }}
    >
      {decision.kind === 'image' && (
        <img
          src={decision.url}
          alt={title}
          onError={onBroken}
          style={{ display: 'block', width: '100%', height: '100%', objectFit: 'contain' }}
        />
      )}
    </Box>
  );
}
