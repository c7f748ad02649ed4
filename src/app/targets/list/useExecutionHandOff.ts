import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { isExecutionHandOff, registeredTarget } from './executionHandOff';

/**
 * Opens the form for somebody who came to register the target of an execution. `leave` takes them back; without a
 * hand-off it does nothing.
 */
export function useExecutionHandOff(mayCreate: boolean, openForm: () => void) {
  const navigate = useNavigate();
  const { state } = useLocation();
  const [isHandOff] = useState(() => mayCreate && isExecutionHandOff(state));
  const [isLeaving, setIsLeaving] = useState(false);

  const open = useEffectEvent(openForm);
  useEffect(() => {
    if (isHandOff) open();
  }, [isHandOff]);

  // only once the form has gone, which would ask about its edits
  useEffect(() => {
    if (isLeaving) navigate(-1);
  }, [isLeaving, navigate]);

  return {
    leave(createdTargetId = '') {
      if (!isHandOff) return;
      registeredTarget.id = createdTargetId;
      setIsLeaving(true);
    },
  };
}
