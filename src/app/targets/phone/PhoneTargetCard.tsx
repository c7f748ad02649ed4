/*
 * Shows one target as a card that can be tapped as a whole: name, place with code, responsible
 * users and classifications. The card keeps no state. Its parent chooses the color of the icon and
 * the test id and decides what a tap does, so the same card can serve in different places.
 */
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import PlaceIcon from '@mui/icons-material/Place';
import { Box, Card, CardActionArea, type SvgIconProps, Typography } from '@mui/material';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TextWithTargetCode } from '../../core/widgets/TextWithTargetCode';
import { responsiblesLabel } from '../targetResponsibles';
import { cityAndState } from './phoneTarget';

interface PhoneTargetCardProps {
  target: OfflineTarget;
  words: PortalWords;
  iconColor: SvgIconProps['color'];
  responsiblesTestId: string;
  onOpen: () => void;
}

export function PhoneTargetCard(props: PhoneTargetCardProps) {
  const { target, words, iconColor, responsiblesTestId, onOpen } = props;
  // Empty if there is nobody to name, in which case the line below is left out altogether.
  const responsibles = responsiblesLabel(target, words.Responsible, words.Responsibles);
  // `minWidth: 0` lets the text column get narrower than its content. Without it, a long line of
  // responsible users, which has `noWrap`, would push the arrow out of the card instead of being
  // cut off. A target without a name shows the general word for a target.
  return (
    <Card variant="outlined">
      <CardActionArea onClick={onOpen} sx={{ display: 'flex', gap: 1, p: 1.5 }}>
        <PlaceIcon color={iconColor} />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography sx={{ fontWeight: 650, overflowWrap: 'anywhere' }}>
            {target.nome || words.Target}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            <TextWithTargetCode text={cityAndState(target)} code={target.codigo_externo} />
          </Typography>
          {responsibles && (
            <Typography variant="body2" noWrap data-testid={responsiblesTestId}>
              {responsibles}
            </Typography>
          )}
          <ClassificationChips classifications={target.classificacoes} emptyLabel={null} compact adaptive />
        </Box>
        <ChevronRightIcon />
      </CardActionArea>
    </Card>
  );
}
