import type { CancellableWork } from '../../core/widgets/loading/useCancellableWork';
import { WaitNotice } from '../../core/widgets/loading/WaitNotice';

/** Shown while an action waits for a running upload. */
export function SendingWait({ patience }: { patience: CancellableWork }) {
  return (
    <WaitNotice
      isWaiting={patience.takesLong}
      text="Aguardando o fim do envio em andamento."
      onStop={patience.stop}
    />
  );
}
