import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { isTargetCreationRequest, registeredTarget } from './targetCreationRequest';

/**
 * Opens the form for a new target if the user came from creating an execution. Only in that case, `returnToExecution`
 * goes back to the execution.
 */
export function useTargetCreationFromExecution(mayCreate: boolean, openForm: () => void) {
  const navigate = useNavigate();
  const { state } = useLocation();
  const [isRequested] = useState(() => mayCreate && isTargetCreationRequest(state));
  const [isLeaving, setIsLeaving] = useState(false);

  const open = useEffectEvent(openForm);
  useEffect(() => {
    if (isRequested) open();
  }, [isRequested]);

  // goes back only once the form is closed, as an open form would ask whether to discard edits
  useEffect(() => {
    if (isLeaving) navigate(-1);
  }, [isLeaving, navigate]);

  return {
    returnToExecution(createdTargetId = '') {
      if (!isRequested) return;
      registeredTarget.id = createdTargetId;
      setIsLeaving(true);
    },
  };
}
