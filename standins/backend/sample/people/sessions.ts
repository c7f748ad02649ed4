/** Sessions that are already open when the backend starts. */
import { DAY, MINUTE } from '../../clock';
import { type BackendData, getAccountByEmail } from '../../data/backendData';
import type { Session } from '../../data/sessions';
import { SampleRandom } from '../random';

const DEVICES = [
  'Aplicativo no Android',
  'Chrome em Windows',
  'Chrome em Android',
  'Safari em iPhone',
  'Firefox em Linux',
];

/**
 * Each address must belong to an account of the roster. The five sessions of the first user equal
 * `max_sessions_per_user` in the policy of the buildings Portal; her purpose in the roster holds
 * only while both numbers agree.
 */
const OPEN_SESSIONS: [email: string, amount: number][] = [
  ['priscila@ipe.example', 5],
  ['joao@sabia.example', 1],
  ['patricia@sabia.example', 2],
  ['luana@sabia.example', 1],
  ['severino@sabia.example', 1],
];

/**
 * Needs the accounts to be stored already, and changes their last sign-in.
 */
export function addSessions(data: BackendData, now: number): void {
  const random = new SampleRandom('sessions');
  for (const [email, amount] of OPEN_SESSIONS) {
    const account = getAccountByEmail(data, email);
    // With two sessions, the first opened a little over 6 days ago and the second a little over 3.
    // The random part is at most 600 minutes, or 10 hours, so it can't reverse the order.
    for (let index = 0; index < amount; index++) {
      // oldest session first, so that the account keeps the time of its latest sign-in
      const openedAt = now - (amount - index) * 3 * DAY - random.between(1, 600) * MINUTE;
      // The last activity is at most 2000 minutes ago, about 33 hours, while even the newest
      // session opened 3 days ago. Activity thus never precedes the opening.
      const session: Session = {
        id: random.id(),
        usuario_id: account.id,
        empresa_id: account.vinculos[0]?.empresa_id ?? '',
        dispositivo: DEVICES[index % DEVICES.length] ?? '',
        ip: `189.40.${random.between(1, 254)}.${random.between(1, 254)}`,
        criada_em: openedAt,
        ultima_atividade_em: now - random.between(5, 2000) * MINUTE,
        encerrada_em: null,
        duracoes: { access: 15 * MINUTE, refresh: 30 * DAY, absolute: null, inactivity: null },
        refresh_ate: now + 20 * DAY,
        refresh_trocado_em: [],
        serie_access: 0,
      };
      data.sessions.set(session.id, session);
      // Replaces the time that addUsers had drawn.
      account.ultimo_login_em = new Date(openedAt).toISOString();
    }
  }
}
