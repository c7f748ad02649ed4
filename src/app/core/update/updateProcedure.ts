/** Updates the Android app. The new version is installed only when the server has all data of this phone. */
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

const MAX_POLLS = 120;
const POLL_INTERVAL = 500;

/** Polls until the phone is no longer busy, for instance with the daily download after a sign-in. */
async function waitUntilPhoneIdle(read: UpdateSteps['read']): Promise<UpdateReadiness> {
  for (let poll = 0; poll < MAX_POLLS; poll += 1) {
    const readiness = await read();
    if (!readiness.busy) return readiness;
    await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL));
  }
  return read();
}

/** Syncs before and after the download, as the worker may enter more answers meanwhile. */
export async function runAppUpdate({ stage, read, sync, download, install }: UpdateSteps): Promise<void> {
  async function syncAllData() {
    stage('syncing');
    await sync();
    const { pending, busy } = await waitUntilPhoneIdle(read);
    if (pending !== 0 || busy) {
      throw new Error(
        'Existem dados pendentes de confirmação ou gravações em andamento. Tente sincronizar novamente.',
      );
    }
  }

  stage('checking');
  if ((await waitUntilPhoneIdle(read)).busy)
    throw new Error('Aguarde a gravação dos dados e tente novamente.');
  await syncAllData();
  stage('downloading');
  await download();
  await syncAllData();
  stage('installing');
  await install();
}
