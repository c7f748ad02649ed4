import { Alert, Button } from '@mui/material';
import type { ReactNode } from 'react';
import type { BaseLayer } from './useBaseLayer';

interface BaseLayerNoticeProps {
  baseLayer: BaseLayer;
  /** What people still have without a connection. */
  offlineText: string;
  /** What people can do when the land doesn't come, where the button doesn't say enough. */
  advice?: string;
  /** Another way to what the map shows, such as a list. */
  action?: ReactNode;
  /** How the two notices are found, by what the map shows. */
  testIds?: { offline: string; failed: string };
}

/** Why there is no land under what the map shows. */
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
