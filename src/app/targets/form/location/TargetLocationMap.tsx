/*
 * Shows where a target is, or says why that can't be shown. `useTargetMapPoint` supplies the
 * point, the address and the state of the address search, and the first case that applies decides
 * what is rendered. The map itself is a separate chunk that is requested only once there is a
 * point.
 */
import { Alert, Box, CircularProgress, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useId } from 'react';
import { errorText } from '../../../../client/errors';
import { chunkQuery } from '../../../core/lazyLoading/loadChunk';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import type { TargetPointMapProps } from './TargetPointMap';
import { canLocateTarget, type PlacedTarget, targetPointSourceText } from './targetPoint';
import { useTargetMapPoint } from './useTargetMapPoint';

/** Shows a target on a map: by its coordinates or, without any, by its address. */
export function TargetLocationMap({ target }: { target: PlacedTarget }) {
  const { address, point, search } = useTargetMapPoint(target);
  // Checked before the state of the search, so a point that is already known stays on the map even
  // while a search is running.
  if (point) {
    return (
      <TargetLocationSection address={address} sourceText={targetPointSourceText(point)}>
        <LazyTargetMap name={target.nome || 'Alvo'} address={address} point={point} />
      </TargetLocationSection>
    );
  }
  // Comes before the search messages: a target with nothing to locate it by isn't one whose
  // address could not be found.
  if (!canLocateTarget(target)) return <Alert severity="info">Localização não informada</Alert>;
  if (search.isFetching) return <AddressSearchStatus />;
  // Reached without a point and with no search running. A failed search gives a warning with its
  // own text, while one that found nothing is only information. The address is repeated so that
  // the user can check it.
  return (
    <Alert severity={search.isError ? 'warning' : 'info'}>
      {search.isError ? errorText(search.error) : 'Não foi possível localizar este endereço no mapa.'}
      <Box sx={{ mt: 0.5 }}>{address}</Box>
    </Alert>
  );
}

/**
 * `role="status"` lets screen readers announce the search. The spinner is hidden from them, as the
 * text says the same.
 */
function AddressSearchStatus() {
  return (
    <Box role="status" sx={{ display: 'flex', alignItems: 'center', gap: 2, py: 4 }}>
      <CircularProgress size={24} aria-hidden />
      Localizando endereço...
    </Box>
  );
}

function TargetLocationSection({
  address,
  sourceText,
  children,
}: {
  /**
   * May be empty, for instance if a target has coordinates only. Its line is then left out.
   */
  address: string;
  sourceText: string;
  children: ReactNode;
}) {
  // Links the section to its heading by an id that is unique on the page, as the map can open
  // above a form with sections of its own.
  const headingId = useId();
  return (
    <Stack component="section" aria-labelledby={headingId} spacing={1} sx={{ flex: 1 }}>
      <Typography id={headingId} component="h3" variant="subtitle1">
        Localização
      </Typography>
      {address && <Typography sx={{ overflowWrap: 'anywhere' }}>{address}</Typography>}
      <Typography variant="caption" color="textSecondary">
        {sourceText}
      </Typography>
      {children}
    </Stack>
  );
}

/** Loads the map library on demand, as it is large. */
function LazyTargetMap(map: TargetPointMapProps) {
  // The import has to stay dynamic. Only the props type is imported at the top, which leaves no
  // trace at run time, so the map library isn't pulled into the main bundle.
  const file = useQuery(chunkQuery('target-map', () => import('./TargetPointMap')));
  return (
    <QueryContent query={file} loadingText="Carregando mapa...">
      {({ TargetPointMap }) => <TargetPointMap {...map} />}
    </QueryContent>
  );
}
