import { Alert, Button } from '@mui/material';
import type { ReactNode } from 'react';
import type { BaseLayer } from './useBaseLayer';

interface BaseLayerNoticeProps {
  baseLayer: BaseLayer;
  /** What people still have without a connection. */
  offlineText: string;
  /** Another way to what the map shows, such as a list. */
  action?: ReactNode;
  /** How the two notices are found, by what the map shows. */
  testIds?: { offline: string; failed: string };
}

/** Why there is no land under what the map shows. */
export function BaseLayerNotice({ baseLayer, offlineText, action, testIds }: BaseLayerNoticeProps) {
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
        Não foi possível carregar o mapa-base do provedor.
      </Alert>
    )
  );
}
