import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { handOffReturn, readExecutionHandOff } from './executionHandOff';

/**
 * Opens the form for somebody who came to register the target of an execution. `leave` takes them back; without a
 * hand-off it does nothing.
 */
export function useExecutionHandOff(mayCreate: boolean, openForm: () => void) {
  const navigate = useNavigate();
  const { state } = useLocation();
  const [carried] = useState(() => (mayCreate ? readExecutionHandOff(state) : null));
  const [way, setWay] = useState<ReturnType<typeof handOffReturn> | null>(null);

  const open = useEffectEvent(openForm);
  useEffect(() => {
    if (carried) open();
  }, [carried]);

  // only once the form has gone, which would ask about its edits
  useEffect(() => {
    if (way) navigate(way.path, way.options);
  }, [way, navigate]);

  return {
    leave(createdTargetId?: string) {
      if (carried) setWay(handOffReturn(carried, createdTargetId));
    },
  };
}
