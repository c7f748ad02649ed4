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

/** Work may go on during the download, so the server must have everything before it and after it. */
export async function runAppUpdate({ stage, read, sync, download, install }: UpdateSteps): Promise<void> {
  async function confirmEverything() {
    stage('syncing');
    await sync();
    const { pending, busy } = await read();
    if (pending !== 0 || busy) {
      throw new Error(
        'Existem dados pendentes de confirmação ou gravações em andamento. Tente sincronizar novamente.',
      );
    }
  }

  stage('checking');
  if ((await read()).busy) throw new Error('Aguarde a gravação dos dados e tente novamente.');
  await confirmEverything();
  stage('downloading');
  await download();
  await confirmEverything();
  stage('installing');
  await install();
}
