import { Alert, Button } from '@mui/material';
import type { ReactNode } from 'react';
import type { BaseLayer } from './useBaseLayer';

interface BaseLayerNoticeProps {
  baseLayer: BaseLayer;
  /** Says what the map still shows without a connection. */
  offlineText: string;
  /** What the user can do instead of retrying when the background map fails to load. */
  advice?: string;
  /** A button that shows the same data without the map, such as in a list. */
  action?: ReactNode;
  testIds?: { offline: string; failed: string };
}

/** Tells the user why the background map is missing: no connection, or a failed download. */
export function BaseLayerNotice(props: BaseLayerNoticeProps) {
  const { baseLayer, offlineText, advice, action, testIds } = props;
  const { isOffline, hasFailed, retry } = baseLayer;
  if (isOffline) {
    return (
      <Alert severity="warning" action={action} data-testid={testIds?.offline}>
        {offlineText}
      </Alert>
    );
  }
  return (
    hasFailed && (
      <Alert
        severity="warning"
        data-testid={testIds?.failed}
        action={
          <>
            <Button color="inherit" size="small" onClick={retry}>
              Tentar
            </Button>
            {action}
          </>
        }
      >
        Não foi possível carregar o mapa-base do provedor. {advice}
      </Alert>
    )
  );
}
