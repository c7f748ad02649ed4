/*
 * Shows whom or what an execution was about, who is responsible for it, and whether its location
 * was recorded, followed by the target's registration data. Opening the map is left to the parent,
 * through `onShowMap`.
 */
import MapIcon from '@mui/icons-material/MapOutlined';
import { Box, Button, Paper, Typography } from '@mui/material';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import { phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { TargetRegistrationPanel } from '../../TargetRegistrationPanel';
import { formatTarget, formatTargetResponsible } from '../head/executionFacts';
import type { RecordedPositions } from '../recordedPositions';

interface TargetTabProps {
  /**
   * Also serves as the `target` of the registration panel, as the record itself carries the
   * target's data.
   */
  execution: ExecutionRecord;
  positions: RecordedPositions;
  onShowMap: () => void;
}

/**
 * `indicator` is null if no position was required and none captured. That case and an indicator
 * without a map both read "Não registrada" and get no button. A missing capture still gets one,
 * because the map explains why it is missing.
 */
export function TargetTab({ execution, positions: { indicator }, onShowMap }: TargetTabProps) {
  const words = usePortalWords();
  // The heading falls back to the Portal's word for a target if the execution gives no text for
  // it.
  return (
    <Box data-testid="execution-target-tab" sx={{ display: 'grid', gap: 2 }}>
      <Paper variant="outlined" sx={{ p: 2 }}>
        <Typography component="h2" variant="h6" sx={{ overflowWrap: 'anywhere' }}>
          {formatTarget(execution) || capitalizeWord(words.Target)}
        </Typography>
        <Box
          component="dl"
          sx={{
            display: 'grid',
            gridTemplateColumns: { sm: '1fr 1fr' },
            gap: 2,
            my: 1,
            '& dt': { typography: 'caption', color: 'text.secondary' },
            '& dd': { m: 0 },
          }}
        >
          <div>
            <dt>Responsável {phrase('da', words.Target)}</dt>
            <dd>{formatTargetResponsible(execution)}</dd>
          </div>
          <div>
            <dt>Geolocalização {phrase('da', words.execution)}</dt>
            <dd>{indicator?.hasMap ? indicator.label : 'Não registrada'}</dd>
          </div>
        </Box>
        {indicator?.hasMap && (
          <Button startIcon={<MapIcon />} onClick={onShowMap}>
            Ver localização no mapa
          </Button>
        )}
      </Paper>
      <TargetRegistrationPanel target={execution} targetSingular={words.Target} initialExpanded />
    </Box>
  );
}
