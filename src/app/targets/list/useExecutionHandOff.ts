import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { isExecutionHandOff, registeredTarget } from './executionHandOff';

/**
 * Opens the form for a new target if the user came from creating an execution. Only then does `leave` go back there.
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

  // only after the form is closed, which would ask whether to discard edits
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
