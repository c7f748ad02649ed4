/** Creates the workers who share the phone, and their planners. */
import { getAccountByEmail } from '../../standins/backend/data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../../standins/backend/sample/portals';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { BrowserSession } from './browserSession';
import { PlannerAccount } from './plannerAccount';
import { Worker } from './worker';

/** João also works in a second Portal, where no data of the first may ever be shown. */
export async function createWorkers(server: TestServer, random: SampleRandom): Promise<Worker[]> {
  const { data } = server.backend;
  // tokens aren't renewed in these tests, and the longest days have many hours
  data.platformPolicy.access_token_minutes_default = 7 * 24 * 60;
  const shops = await PlannerAccount.open(server, random, {
    portal: SUPERMARKETS,
    email: 'thiago@sabia.example',
    forms: ['Produtos próximos do vencimento', 'Treinamento da equipe', 'Anotação de visita'],
    substitute: 'diego@sabia.example',
  });
  const buildings = await PlannerAccount.open(server, random, {
    portal: BUILDINGS,
    email: 'roberto@ipe.example',
    forms: ['Visita técnica', 'Vistoria de elevador'],
    substitute: 'marcio@ipe.example',
  });
  const colleague = getAccountByEmail(data, 'anderson@ipe.example').vinculos[0];
  if (colleague) {
    getAccountByEmail(data, 'joao@sabia.example').vinculos.push({ ...colleague, id: crypto.randomUUID() });
  }
  const worker = (email: string, planner: PlannerAccount) =>
    new Worker(email, planner, random, new BrowserSession(server, random, email, planner), {
      serverId: 'tovalin-test',
      usuarioId: getAccountByEmail(data, email).id,
      empresaId: planner.portal.id,
      canOperateExecutions: true,
    });
  return [
    worker('joao@sabia.example', shops),
    worker('luana@sabia.example', shops),
    worker('joao@sabia.example', buildings),
  ];
}
