/*
 * Tells whether an event's position was captured, as a chip with an optional line of detail below
 * it. `describeEventLocation` turns the record into plain texts, separately from the markup, and
 * the component only chooses the colour and leaves out what is empty. The coordinates themselves
 * aren't shown.
 */
import { Box, Chip, Typography } from '@mui/material';
import type { EventLocation } from '../../../../client/records/executionEvents';
import { formatDateTimeWithSeconds } from '../../../../text/time/deviceDateTime';
import { geolocationFailureReason } from './geolocationFailure';

interface LocationNote {
  isCaptured: boolean;
  label: string;
  detail: string;
}

/** Describes whether, when and how accurately the position was captured with an event; null if no capture was tried. */
export function describeEventLocation(location: EventLocation | null): LocationNote | null {
  if (!location) return null;
  const { codigo_erro, precisao_metros, capturado_em, tentativa_em } = location;
  // Makes the comparison below independent of capitals and surrounding spaces, and turns a blank
  // status into an empty one.
  const status = location.status.trim().toUpperCase();
  // An error code without a status still counts as a failed attempt; only the lack of both means
  // that there is nothing to tell.
  if (!status && !codigo_erro) return null;
  if (status === 'CAPTURADA') {
    // An accuracy of 0 is valid, while null and negative values are left out. For example, 12.4
    // gives “precisão ±12 m”.
    const isMeasured = precisao_metros !== null && precisao_metros >= 0;
    const accuracy = isMeasured && `precisão ±${Math.round(precisao_metros)} m`;
    const time = formatDateTimeWithSeconds(capturado_em);
    return {
      isCaptured: true,
      label: 'Localização capturada',
      detail: [accuracy, time && `em ${time}`].filter(Boolean).join(' · '),
    };
  }
  const reason = geolocationFailureReason(status, codigo_erro);
  // Prefers the time of the attempt; `||` also falls back to the other time if the first is an
  // empty string.
  const time = formatDateTimeWithSeconds(tentativa_em || capturado_em);
  return {
    isCaptured: false,
    label: `Localização não capturada${reason && ` (${reason})`}`,
    detail: time && `Tentativa em ${time}`,
  };
}

export function EventLocationChip({ location }: { location: EventLocation | null }) {
  const note = describeEventLocation(location);
  return (
    note && (
      <Box data-testid="execution-event-geolocation">
        <Chip
          size="small"
          variant="outlined"
          color={note.isCaptured ? 'info' : 'warning'}
          label={note.label}
        />
        {note.detail && (
          <Typography variant="caption" component="p" color="textSecondary">
            {note.detail}
          </Typography>
        )}
      </Box>
    )
  );
}
