/*
 * Edits where a target is, by address and by coordinates, and previews the place on a map. The
 * fields write to the shared form, and the map gets its target from the same values on each
 * render. It thus shows what is typed now, before anything is saved.
 */
import MapIcon from '@mui/icons-material/Map';
import { Button, TextField } from '@mui/material';
import { useState } from 'react';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { TargetLocationMapDialog } from './location/TargetLocationMapDialog';
import { canLocateTarget } from './location/targetPoint';
import { TargetCoordinateFields } from './TargetCoordinateFields';
import { FieldRow, TargetFormSection } from './TargetFormSection';
import { toTargetSaveRequest } from './targetForm';
import type { TargetForm } from './useTargetForm';

/** Address and coordinates of the target, with a map of the unsaved values. */
export function TargetLocationFields({ form, words }: { form: TargetForm; words: PortalWords }) {
  const [isMapOpen, setMapOpen] = useState(false);
  // Converted in the same way as for saving, so the button and the map judge the values that a
  // save would send and not the raw text of the fields.
  const target = toTargetSaveRequest(form.values);
  // The address fills two rows of four columns: `endereco` spans two beside `cep` and `numero`,
  // and the other four fields take the second row. Another field would start a third row.
  return (
    <TargetFormSection
      title="Endereço e geolocalização"
      action={
        <Button
          startIcon={<MapIcon />}
          aria-label={`Abrir mapa — ${words.Target}`}
          disabled={!canLocateTarget(target)}
          onClick={() => setMapOpen(true)}
        >
          Mapa
        </Button>
      }
    >
      <FieldRow columns={4}>
        <TextField {...form.field('cep')} label="CEP" />
        <TextField {...form.field('endereco')} label="Endereço" sx={{ gridColumn: { sm: 'span 2' } }} />
        <TextField {...form.field('numero')} label="Número" />
        <TextField {...form.field('complemento')} label="Complemento" />
        <TextField {...form.field('bairro')} label="Bairro" />
        <TextField {...form.field('cidade')} label="Cidade" />
        <TextField {...form.field('estado')} label="UF" />
      </FieldRow>
      <TargetCoordinateFields form={form} />
      <TargetLocationMapDialog
        open={isMapOpen}
        target={target}
        targetLabel={words.target}
        onClose={() => setMapOpen(false)}
      />
    </TargetFormSection>
  );
}
