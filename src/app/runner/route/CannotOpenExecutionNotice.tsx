import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Alert, type AlertColor, Box, Button } from '@mui/material';
import type { ReactNode } from 'react';
import { useNavigate } from 'react-router';

interface CannotOpenExecutionNoticeProps {
  severity: AlertColor;
  children: ReactNode;
  /** Shown below the message, such as files that the server has refused. */
  more?: ReactNode;
  /** Given if the worker can solve the problem at once. */
  retry?: () => void;
  back?: { label: string; path: string };
}

/** Shown in place of a form that can't be filled now. */
export function CannotOpenExecutionNotice({
  severity,
  children,
  more,
  retry,
  back,
}: CannotOpenExecutionNoticeProps) {
  const navigate = useNavigate();
  return (
    <Box sx={{ display: 'grid', gap: 2, justifyItems: 'start', maxWidth: 640, mx: 'auto', p: 2 }}>
      <Alert severity={severity} sx={{ width: 1 }}>
        {children}
        {retry && (
          <Button color="inherit" variant="outlined" onClick={retry} sx={{ display: 'block', mt: 1 }}>
            Tentar novamente
          </Button>
        )}
      </Alert>
      {more}
      {back && (
        <Button
          variant="outlined"
          startIcon={<ArrowBackIcon />}
          onClick={() => void navigate(back.path, { replace: true })}
        >
          {back.label}
        </Button>
      )}
    </Box>
  );
}
