import MyLocationIcon from '@mui/icons-material/MyLocation';
import { Alert, Button, TextField } from '@mui/material';
import { FieldRow } from './TargetFormSection';
import { POSITION_NOTICE } from './useDevicePositionCapture';
import type { TargetForm } from './useTargetForm';

/** Official coordinates of the target: typed in, or taken from the device of a user on site. */
export function TargetCoordinateFields({ form }: { form: TargetForm }) {
  const { isCapturing, notice, capture, cancelCapture, dismissNotice } = form.position;
  const coordinate = (name: 'latitude' | 'longitude') => {
    const field = form.field(name);
    const onChange: typeof field.onChange = (event) => {
      cancelCapture();
      field.onChange(event);
    };
    // no numeric keyboard, as that of iPhones has no minus sign
    return { ...field, onChange };
  };

  return (
    <>
      <FieldRow columns={3}>
        <TextField {...coordinate('latitude')} label="Latitude" />
        <TextField {...coordinate('longitude')} label="Longitude" />
        <TextField
          {...withDecimalKeyboard(form.field('raio_tolerancia_metros'))}
          label="Raio de tolerância (m)"
        />
      </FieldRow>
      {!form.readOnly && (
        <Button
          variant="outlined"
          startIcon={<MyLocationIcon />}
          loading={isCapturing}
          loadingPosition="start"
          onClick={capture}
          sx={{ alignSelf: 'start' }}
        >
          {isCapturing ? 'Captando...' : 'Captar geolocalização'}
        </Button>
      )}
      {notice && (
        <Alert
          data-form-field={POSITION_NOTICE}
          tabIndex={-1}
          severity={notice.severity}
          closeText="Fechar"
          onClose={dismissNotice}
        >
          {notice.text}
        </Alert>
      )}
    </>
  );
}

// not `type="number"`: scrolling would change the value, and text that isn't a number would be lost
function withDecimalKeyboard(field: ReturnType<TargetForm['field']>) {
  return {
    ...field,
    slotProps: { htmlInput: { ...field.slotProps.htmlInput, inputMode: 'decimal' as const } },
  };
}
