/** Creates the workers who share the phone, and their planners. */
import { getAccountByEmail } from '../../standins/backend/data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../../standins/backend/sample/portals';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { Desk } from './desk';
import { Office } from './office';
import { Worker } from './worker';

/** João also works in a second Portal, where no data of the first may ever be shown. */
export async function meetCrew(server: TestServer, dice: SampleRandom): Promise<Worker[]> {
  const { data } = server.backend;
  // tokens aren't renewed in these tests, and the longest days have many hours
  data.platformPolicy.access_token_minutes_default = 7 * 24 * 60;
  const shops = await Office.open(server, dice, {
    portal: SUPERMARKETS,
    planner: 'thiago@sabia.example',
    forms: ['Produtos próximos do vencimento', 'Treinamento da equipe', 'Anotação de visita'],
    standIn: 'diego@sabia.example',
  });
  const buildings = await Office.open(server, dice, {
    portal: BUILDINGS,
    planner: 'roberto@ipe.example',
    forms: ['Visita técnica'],
    standIn: 'marcio@ipe.example',
  });
  const colleague = getAccountByEmail(data, 'anderson@ipe.example').vinculos[0];
  if (colleague) {
    getAccountByEmail(data, 'joao@sabia.example').vinculos.push({ ...colleague, id: crypto.randomUUID() });
  }
  const worker = (email: string, office: Office) =>
    new Worker(email, office, dice, new Desk(server, dice, email, office), {
      serverId: 'tovalin-test',
      usuarioId: getAccountByEmail(data, email).id,
      empresaId: office.portal.id,
      canOperateExecutions: true,
    });
  return [
    worker('joao@sabia.example', shops),
    worker('luana@sabia.example', shops),
    worker('joao@sabia.example', buildings),
  ];
}
