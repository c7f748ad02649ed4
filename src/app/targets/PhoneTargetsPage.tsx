import { Box, Button } from '@mui/material';
import { Suspense, useState } from 'react';
import { lazyComponent } from '../core/lazyLoading/lazyComponent';
import { useAuth } from '../core/session/authContext';
import { CenteredLoader } from '../core/widgets/loading/CenteredLoader';
import { TargetEditor } from './list/TargetEditor';
import { useTargetActions } from './list/useTargetActions';
import { useTargetCreationFromExecution } from './list/useTargetCreationFromExecution';
import { PhoneTargetsScreen } from './phone/PhoneTargetsScreen';

const TargetsGrid = lazyComponent(() => import('./list/TargetsGrid'), 'TargetsGrid');

/** The targets page on phones: the worker's list with a form for new targets, or the administrators' list. */
export function PhoneTargetsPage() {
  const { hasPermission } = useAuth();
  const [isManaging, setIsManaging] = useState(false);
  const records = useTargetActions();
  const creationRequest = useTargetCreationFromExecution(hasPermission('LOCAIS_CRIAR'), records.create);
  return (
    <>
      {/* hidden, not unmounted, to keep its state while the other list is open */}
      <Box hidden={isManaging}>
        <PhoneTargetsScreen onCreate={records.create} onManage={() => setIsManaging(true)} />
      </Box>
      {isManaging && (
        <>
          <Button onClick={() => setIsManaging(false)}>Voltar para Mapa / Grid</Button>
          <Suspense fallback={<CenteredLoader message="Carregando..." />}>
            <TargetsGrid />
          </Suspense>
        </>
      )}
      <TargetEditor
        records={records}
        onCancel={creationRequest.returnToExecution}
        onCreated={creationRequest.returnToExecution}
      />
    </>
  );
}
