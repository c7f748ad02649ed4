import { Box, Button } from '@mui/material';
import { useState } from 'react';
import { useAuth } from '../core/session/authContext';
import { TargetEditor } from './list/TargetEditor';
import { TargetsGrid } from './list/TargetsGrid';
import { useTargetActions } from './list/useTargetActions';
import { useTargetCreationFromExecution } from './list/useTargetCreationFromExecution';
import { PhoneTargetsScreen } from './phone/PhoneTargetsScreen';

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
          <TargetsGrid />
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
