/*
 * Shows the reference illustration in one frame of a comparison, or a spinner or a message in its
 * place. `decision` selects between image and message, while `isLoading` adds the spinner and
 * holds the message back.
 */
import BrokenImageIcon from '@mui/icons-material/BrokenImageOutlined';
import { CircularProgress, Stack, Typography } from '@mui/material';
import { ComparisonFrame } from './ComparisonFrame';
import { IllustrationImage, type IllustrationViewProps } from './IllustrationImage';

export function IllustrationBesidePhoto(props: IllustrationViewProps) {
  const { decision, isLoading, questionTitle, onBroken, onZoom } = props;
  // While loading, an `unavailable` decision shows only the spinner, so no message flashes up too
  // early. An `image` decision is drawn even then, together with the spinner. Other kinds than
  // these two get the general text, as only `unavailable` brings its own message.
  return (
    <ComparisonFrame>
      {isLoading && <CircularProgress color="inherit" aria-label="Carregando ilustração histórica" />}
      {decision.kind === 'image' && (
        <IllustrationImage
          url={decision.url}
          alt={`Ilustração de referência: ${questionTitle}`}
          fit="contain"
          {...{ onBroken, onZoom }}
        />
      )}
      {!isLoading && decision.kind !== 'image' && (
        <Stack spacing={1} sx={{ alignItems: 'center', textAlign: 'center', p: 2 }}>
          <BrokenImageIcon fontSize="large" aria-hidden />
          <span>
            {decision.kind === 'unavailable' ? decision.message : 'Ilustração histórica indisponível'}
          </span>
          <Typography variant="caption">
            A referência original da execução não está disponível e não foi substituída pela imagem atual do
            formulário.
          </Typography>
        </Stack>
      )}
    </ComparisonFrame>
  );
}
