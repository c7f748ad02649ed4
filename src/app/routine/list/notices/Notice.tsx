import { Alert, type AlertProps } from '@mui/material';

/** What has come of a tap, in sight also of those who are far down in the list. */
export function Notice(props: Pick<AlertProps, 'severity' | 'onClose' | 'children'>) {
  return <Alert {...props} sx={{ position: 'sticky', top: { xs: 64, sm: 72 }, zIndex: 'appBar', mb: 2 }} />;
}
