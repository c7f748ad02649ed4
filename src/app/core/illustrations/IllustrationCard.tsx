/*
 * Draws one question's reference illustration as an outlined panel: a row with the title and
 * buttons, and below it a body with the image, a loading status or a sentence on why there is no
 * image. The card keeps no state. `decision` and `isLoading` come from the caller, and a broken
 * image or a request to zoom goes back through `onBroken` and `onZoom`.
 */
import CompareIcon from '@mui/icons-material/Compare';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import { Box, Button, Chip, CircularProgress, Paper, Stack, Typography } from '@mui/material';
import { IllustrationImage, type IllustrationViewProps } from './IllustrationImage';
import type { IllustrationDisplay } from './illustrationDisplay';

interface IllustrationCardProps extends IllustrationViewProps {
  questionId: string;
  /**
   * The comparison button is drawn only if this callback is passed, so a caller removes the button
   * by leaving it out.
   */
  onOpenComparison?: () => void;
}

export function IllustrationCard(props: IllustrationCardProps) {
  const { decision, isLoading, questionId, questionTitle, onBroken, onZoom, onOpenComparison } = props;
  // The image and the loading status share a box 280 pixels high, so the card keeps its height
  // when one replaces the other. Without either, the box is dropped and only a line of text
  // remains.
  const hasPlace = isLoading || decision.kind === 'image';
  return (
    <Paper variant="outlined" data-testid={`historical-illustration-${questionId}`} sx={{ p: 1.5 }}>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', mb: 1 }}>
        <Typography variant="subtitle2" component="h4">
          Ilustração de referência
        </Typography>
        <Chip size="small" variant="outlined" label="Snapshot da execução" />
        <Box sx={{ flex: 1 }} />
        {decision.kind === 'image' && onZoom && (
          <Button size="small" startIcon={<ZoomInIcon />} onClick={() => onZoom(decision.url)}>
            Ampliar
          </Button>
        )}
        {onOpenComparison && (
          <Button size="small" variant="outlined" startIcon={<CompareIcon />} onClick={onOpenComparison}>
            Comparar com foto
          </Button>
        )}
      </Stack>
      {hasPlace ? (
        <Box sx={{ height: 280, display: 'grid', gridTemplateRows: '100%', placeItems: 'center' }}>
          {decision.kind === 'image' ? (
            <IllustrationImage
              url={decision.url}
              alt={`Ilustração de referência: ${questionTitle}`}
              fit="contain"
              {...{ onBroken, onZoom }}
            />
          ) : (
            <Stack direction="row" spacing={1} role="status">
              <CircularProgress size={20} aria-hidden />
              <span>Carregando ilustração histórica...</span>
            </Stack>
          )}
        </Box>
      ) : (
        <Typography variant="body2" color="textSecondary" role="status">
          {missingIllustrationText(decision)}
        </Typography>
      )}
    </Paper>
  );
}

/**
 * Puts exactly one full stop between the message and the sentence after it: the pattern takes
 * whatever dots end the message, even none, and puts one in their place. A message ending in
 * `indisponível` gains a dot, and one ending in `preparação.` keeps its single dot. A `hidden`
 * decision has no message, so it gets a general sentence.
 */
function missingIllustrationText(decision: IllustrationDisplay): string {
  if (decision.kind !== 'unavailable') return 'Ilustração de referência histórica indisponível.';
  const sentence = decision.message.replace(/\.*$/, '.');
  return `${sentence} A referência histórica não é substituída pela ilustração atual.`;
}
