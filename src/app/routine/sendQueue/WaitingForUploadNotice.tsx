import type { CancellableWork } from '../../core/widgets/loading/useCancellableWork';
import { WaitNotice } from '../../core/widgets/loading/WaitNotice';

/** Shown while an action waits for a running upload. */
export function WaitingForUploadNotice({ cancellableWork }: { cancellableWork: CancellableWork }) {
  return (
    <WaitNotice
      isWaiting={cancellableWork.takesLong}
      text="Aguardando o fim do envio em andamento."
      onStop={cancellableWork.stop}
    />
  );
}
