import type { CancellableWork } from '../../core/widgets/loading/useCancellableWork';
import { WaitNotice } from '../../core/widgets/loading/WaitNotice';

/** What is being sent has to end before anything else can be done with it. */
export function SendingWait({ patience }: { patience: CancellableWork }) {
  return (
    <WaitNotice
      isWaiting={patience.takesLong}
      text="Aguardando o fim do envio em andamento."
      onStop={patience.stop}
    />
  );
}
