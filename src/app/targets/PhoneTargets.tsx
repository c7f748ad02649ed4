import { Box, Button } from '@mui/material';
import { useState } from 'react';
import { useAuth } from '../core/session/authContext';
import { TargetEditor } from './list/TargetEditor';
import { TargetsGrid } from './list/TargetsGrid';
import { useExecutionHandOff } from './list/useExecutionHandOff';
import { useTargetChanges } from './list/useTargetChanges';
import { PhoneTargetsScreen } from './phone/PhoneTargetsScreen';

/** Around the phone's own list and map of targets: registering one, and the way to the administration's list. */
export function PhoneTargets() {
  const { hasPermission } = useAuth();
  const [isManaging, setIsManaging] = useState(false);
  const records = useTargetChanges();
  const handOff = useExecutionHandOff(hasPermission('LOCAIS_CRIAR'), records.create);
  return (
    <>
      {/* it keeps its place while people look at the other list */}
      <Box hidden={isManaging}>
        <PhoneTargetsScreen onCreate={records.create} onManage={() => setIsManaging(true)} />
      </Box>
      {isManaging && (
        <>
          <Button onClick={() => setIsManaging(false)}>Voltar para Mapa / Grid</Button>
          <TargetsGrid />
        </>
      )}
      <TargetEditor records={records} onCancel={handOff.leave} onCreated={handOff.leave} />
    </>
  );
}
