/** The way to a new version of the app: nothing is installed while the server lacks any of the work on this phone. */
import type { UpdateReadiness } from '../../../offline/revalidation/updateReadiness';

export type UpdateStage = 'checking' | 'syncing' | 'downloading' | 'installing';

export const UPDATE_STAGE_TEXTS: Record<UpdateStage, string> = {
  checking: 'Verificando dados registrados.',
  syncing: 'Sincronizando pendências.',
  downloading: 'Baixando nova versão',
  installing: 'Instalando atualização.',
};

interface UpdateSteps {
  stage(stage: UpdateStage): void;
  read(): Promise<UpdateReadiness>;
  sync(): Promise<void>;
  download(): Promise<void>;
  install(): Promise<void>;
}

const LOOKS_WHILE_BUSY = 120;
const LOOK_INTERVAL = 500;

/** What is under way mostly ends by itself: after a sign-in, for one, the day's work is fetched. */
async function readOnceIdle(read: UpdateSteps['read']): Promise<UpdateReadiness> {
  for (let look = 0; look < LOOKS_WHILE_BUSY; look += 1) {
    const readiness = await read();
    if (!readiness.busy) return readiness;
    await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
  }
  return read();
}

/** Work may go on during the download, so the server must have everything before it and after it. */
export async function runAppUpdate({ stage, read, sync, download, install }: UpdateSteps): Promise<void> {
  async function confirmEverything() {
    stage('syncing');
    await sync();
    const { pending, busy } = await readOnceIdle(read);
    if (pending !== 0 || busy) {
      throw new Error(
        'Existem dados pendentes de confirmação ou gravações em andamento. Tente sincronizar novamente.',
      );
    }
  }

  stage('checking');
  if ((await readOnceIdle(read)).busy) throw new Error('Aguarde a gravação dos dados e tente novamente.');
  await confirmEverything();
  stage('downloading');
  await download();
  await confirmEverything();
  stage('installing');
  await install();
}
