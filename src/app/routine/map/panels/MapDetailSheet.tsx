/*
 * Lays a sheet over the map with a fixed header and scrolling details below it. The header holds
 * the heading, directions, status chips and close button, which `MapDetailContent` therefore
 * leaves out in compact mode. Whenever `openedKey` changes, the focus hook and the press guard run
 * for the new content. The caller's `ref` goes to the whole sheet, while the inner `details` ref
 * goes to the scrolling part.
 */
import CloseIcon from '@mui/icons-material/Close';
import { Box, Paper, Stack, Typography } from '@mui/material';
import { type Ref, useEffect } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { ignorePressesOnControls } from '../../../core/presses/unseenContent';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { formatOpenItemCount } from '../markers/markerTexts';
import { type RoutineMapState, SHEET_HEIGHT_RATIO } from '../useRoutineMapState';
import { DirectionsButton } from './DirectionsButton';
import { getClusterHeading, MapDetailContent, MapPanelHeading } from './MapDetailContent';
import { TargetStatusChips } from './targets/TargetStatusChips';
import { useFocusOpenedDetails } from './useFocusOpenedDetails';

/** Details of the selected target or cluster, over the lower part of the map on phones. */
export function MapDetailSheet({ view, ref }: { view: RoutineMapState; ref: Ref<HTMLDivElement> }) {
  // The hook's ref sits on the scrolling box, whose `tabIndex` of -1 lets code focus it without
  // adding a tab stop. The effect below climbs from it to the enclosing `section`, so the guard
  // covers the header's buttons too, and what it returns serves as the effect's cleanup.
  const details = useFocusOpenedDetails(view.openedKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sheet shows something else whenever `openedKey` changes
  useEffect(() => ignorePressesOnControls(details.current?.closest('section') ?? null), [view.openedKey]);
  const { selected, isClusterShown, words } = view;
  // Null while a cluster is shown, even if `selected` is set, so that directions, chips and code
  // of a single target don't appear above a cluster's list.
  const target = isClusterShown ? null : selected;
  // Without a target this is the cluster's heading, so the sheet should be rendered only while one
  // of the two is open.
  const heading = target ? target.nome : getClusterHeading(view);
  return (
    <Paper
      ref={ref}
      component="section"
      aria-label={heading}
      elevation={8}
      data-testid="routine-map-bottom-sheet"
      data-panel-state="OPEN"
      sx={SHEET}
    >
      <Stack direction="row" sx={{ alignItems: 'center' }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <MapPanelHeading>{heading}</MapPanelHeading>
          {target && (
            <Typography variant="caption" color="textSecondary">
              {target.codigo_externo || formatOpenItemCount(target.items.length)}
            </Typography>
          )}
        </Box>
        {target && (
          <DirectionsButton
            target={target}
            label={`Abrir navegação até ${words.target} ${target.nome}`}
            testId="routine-map-mobile-directions"
          />
        )}
        <ActionButton
          label={`Fechar detalhes ${phrase('da', words.target)} e voltar ao mapa`}
          tooltip="Fechar"
          onClick={view.closeDetail}
        >
          <CloseIcon />
        </ActionButton>
      </Stack>
      {target && <TargetStatusChips view={view} target={target} />}
      <Box
        ref={details}
        tabIndex={-1}
        id="routine-map-mobile-details"
        data-testid="routine-map-mobile-details"
        sx={{ overflowY: 'auto', mt: 1, minHeight: 0 }}
      >
        <MapDetailContent view={view} />
      </Box>
    </Paper>
  );
}

/**
 * With `top` left at auto, the sheet grows upwards from the bottom edge. The smaller of the two
 * height limits applies, and a ratio of 0.5 would give 50% of the container. The flex column with
 * `minHeight: 0` on the details makes them scroll instead of the whole sheet.
 */
const SHEET = {
  position: 'absolute',
  zIndex: 2,
  inset: 'auto 8px calc(8px + env(safe-area-inset-bottom))',
  maxWidth: 560,
  mx: 'auto',
  // leaves the target's marker visible above the sheet
  maxHeight: `min(76dvh, ${SHEET_HEIGHT_RATIO * 100}%)`,
  display: 'flex',
  flexDirection: 'column',
  p: 1.5,
  pr: 0.5,
};
