/**
 * The sample users, with their teams and access profiles. `npm start` recommends those with a `purpose` for signing in.
 */
import type { GlobalRole } from '../../../../src/client/records/account';
import { SampleRandom } from '../random';
import type { ProfileKey } from './profiles';

/**
 * Has ten characters, some of them digits; the policy overrides of the buildings Portal set
 * `password_min_length` to 10 and `password_require_number` to true.
 */
export const SAMPLE_PASSWORD = 'tovalin123';

export interface SampleUser {
  email: string;
  password: string;
  /** What can be tried as this user. */
  purpose: string;
}

/**
 * A person's place in one Portal. It holds names and keys only; addUsers turns them into the ids
 * of that Portal.
 */
export interface Membership {
  profile: ProfileKey;
  /**
   * Must be spelled as in the team tree of the same Portal, since the id is looked up by this
   * name. Left out for people who belong to no team.
   */
  team?: string;
  /**
   * Counts as false when left out. findStaff lists leaders apart from workers, so a leader isn't
   * among the workers of the own team.
   */
  leads?: boolean;
  /**
   * Switches off the link to this Portal only; the account itself isn't blocked.
   */
  inactive?: boolean;
  /** Also gets the access profile of workers. */
  fills?: boolean;
}

/**
 * An entry of the roster, from which addUsers makes an account. Someone with neither
 * `supermarkets` nor `buildings` gets an account without links, such as the platform's owners.
 */
export interface Person {
  nome: string;
  email: string;
  /**
   * Only people with a purpose appear in SAMPLE_USERS.
   */
  purpose?: string;
  /**
   * Becomes the only entry of the account's global roles. With `SUPORTE`, the links to Portals
   * also get that origin instead of `PORTAL`.
   */
  role?: GlobalRole;
  supermarkets?: Membership;
  buildings?: Membership;
  /**
   * Either state keeps the person out of the crews. Without a password, the account also has no
   * last sign-in.
   */
  state?: 'blocked' | 'without password';
}

/** Each team with its parent team, beginning at the top. */
export type TeamTree = [name: string, parent?: string][];

/**
 * The positions matter: createRoster skips the first two teams, takes the third as the main
 * worker's team and spreads further workers over the rest. A team inserted near the top would
 * change who works where.
 */
export const SUPERMARKET_TEAMS: TeamTree = [
  ['Operações'],
  ['Regional São Paulo', 'Operações'],
  ['Capital', 'Regional São Paulo'],
  ['Interior e Litoral', 'Regional São Paulo'],
  ['Regional Sul', 'Operações'],
  ['Regional Nordeste', 'Operações'],
];
export const BUILDING_TEAMS: TeamTree = [['Campo'], ['Elevadores', 'Campo']];

/**
 * Workers have no `leads`, which makes them members instead of leaders of the team.
 */
const workerIn = (team: string): Membership => ({ profile: 'field', team });
/**
 * A leader gets the profile `reviewer`, which includes the permissions of workers.
 */
const leaderIn = (team: string): Membership => ({ profile: 'reviewer', team, leads: true });

/** Users without a team, who can only look up targets. */
const officeUsers = (...people: [nome: string, mailbox: string][]): Person[] =>
  people.map(([nome, mailbox]) => ({
    nome,
    email: `${mailbox}@sabia.example`,
    supermarkets: { profile: 'reader' },
  }));

/**
 * The order has effects: it decides the identification codes, the values drawn for each account,
 * and who is found first as planner or leader. Someone inserted in the middle shifts the codes and
 * ids of everybody below, so new people belong at the end.
 */
const PEOPLE: Person[] = [
  {
    nome: 'Beatriz Andrade',
    email: 'beatriz@sabia.example',
    purpose: 'administers a Portal that speaks of "Lojas" and "Chamados"',
    supermarkets: { profile: 'admin' },
  },
  {
    nome: 'Thiago Rezende',
    email: 'thiago@sabia.example',
    purpose: 'plans: registers targets, builds forms and hands out the work; fills some of it at a desk',
    supermarkets: { profile: 'planner', fills: true },
  },
  {
    nome: 'Patrícia Nogueira',
    email: 'patricia@sabia.example',
    purpose: 'reviews what João and his team have finished',
    supermarkets: leaderIn('Capital'),
  },
  {
    nome: 'João Batista Ferreira',
    email: 'joao@sabia.example',
    purpose: 'works in the field (try the phone, too)',
    supermarkets: workerIn('Capital'),
  },
  {
    nome: 'Sônia Marques',
    email: 'sonia@sabia.example',
    purpose: 'has hardly any rights: may look up targets, nothing else',
    supermarkets: { profile: 'reader' },
  },
  {
    nome: 'Fernanda Couto',
    email: 'fernanda@sabia.example',
    purpose: 'belongs to two Portals: plans in one, administers the other',
    supermarkets: { profile: 'planner' },
    buildings: { profile: 'admin' },
  },
  {
    nome: 'Priscila Gomes',
    email: 'priscila@ipe.example',
    purpose: 'has as many open sessions as the Portal allows',
    buildings: workerIn('Elevadores'),
  },
  {
    nome: 'Helena Vasconcelos',
    email: 'helena@tovalin.example',
    purpose: 'owns the platform and enters every Portal',
    role: 'PROPRIETARIO',
  },
  {
    nome: 'Otávio Lemos',
    email: 'otavio@tovalin.example',
    purpose: 'gives support for the platform',
    role: 'SUPORTE',
    supermarkets: { profile: 'admin' },
  },

  { nome: 'Renata Figueiredo', email: 'renata@sabia.example', supermarkets: leaderIn('Operações') },
  { nome: 'Marcos Teixeira', email: 'marcos@sabia.example', supermarkets: leaderIn('Regional São Paulo') },
  { nome: 'Rafael Monteiro', email: 'rafael@sabia.example', supermarkets: leaderIn('Interior e Litoral') },
  { nome: 'Cristiane Boff', email: 'cristiane@sabia.example', supermarkets: leaderIn('Regional Sul') },
  {
    nome: 'Everaldo Cavalcanti',
    email: 'everaldo@sabia.example',
    supermarkets: leaderIn('Regional Nordeste'),
  },
  { nome: 'Luana Ribeiro', email: 'luana@sabia.example', supermarkets: workerIn('Capital') },
  { nome: 'Diego Sampaio', email: 'diego@sabia.example', supermarkets: workerIn('Capital') },
  { nome: 'Aline Pacheco', email: 'aline@sabia.example', supermarkets: workerIn('Interior e Litoral') },
  { nome: 'Vinícius Prado', email: 'vinicius@sabia.example', supermarkets: workerIn('Interior e Litoral') },
  { nome: 'Tatiane Moura', email: 'tatiane@sabia.example', supermarkets: workerIn('Interior e Litoral') },
  { nome: 'Fábio Krüger', email: 'fabio@sabia.example', supermarkets: workerIn('Regional Sul') },
  { nome: 'Juliana Zanella', email: 'juliana@sabia.example', supermarkets: workerIn('Regional Sul') },
  { nome: 'Gustavo Hoffmann', email: 'gustavo@sabia.example', supermarkets: workerIn('Regional Sul') },
  { nome: 'Severino Lima', email: 'severino@sabia.example', supermarkets: workerIn('Regional Nordeste') },
  { nome: 'Raíssa Barbosa', email: 'raissa@sabia.example', supermarkets: workerIn('Regional Nordeste') },
  {
    nome: 'Wagner Dias',
    email: 'wagner@sabia.example',
    supermarkets: { ...workerIn('Capital'), inactive: true },
  },
  {
    nome: 'Leandro Pires',
    email: 'leandro@sabia.example',
    supermarkets: workerIn('Regional Sul'),
    state: 'blocked',
  },
  {
    nome: 'Camila Duarte',
    email: 'camila@sabia.example',
    supermarkets: workerIn('Regional Nordeste'),
    state: 'without password',
  },
  { nome: 'Roberto Salgado', email: 'roberto@ipe.example', buildings: { profile: 'admin' } },
  { nome: 'Eliane Castro', email: 'eliane@ipe.example', buildings: leaderIn('Campo') },
  { nome: 'Anderson Reis', email: 'anderson@ipe.example', buildings: workerIn('Elevadores') },
  { nome: 'Márcio Valadares', email: 'marcio@ipe.example', buildings: workerIn('Campo') },

  {
    nome: 'Márcia Antunes',
    email: 'marcia@sabia.example',
    purpose: 'looks after the people: hires them, arranges the teams, hands out the profiles',
    supermarkets: { profile: 'people' },
  },
  ...officeUsers(
    ['Alice Guimarães', 'alice'],
    ['Benedito Freire', 'benedito'],
    ['Célia Damasceno', 'celia'],
    ['Ícaro Menezes', 'icaro'],
    ['Ivone Trindade', 'ivone'],
    ['Jéssica Bittencourt', 'jessica'],
    ['Luís Otávio Braga', 'luis'],
    ['Nair Espíndola', 'nair'],
    ['Paulo Sérgio Aguiar', 'paulo'],
    ['Úrsula Weber', 'ursula'],
  ),
  { nome: 'Davi Prates', email: 'davi@tovalin.example', role: 'PROPRIETARIO' },
  { nome: 'Lígia Bastos', email: 'ligia@tovalin.example', role: 'SUPORTE' },
];

/**
 * Drops people without a purpose, and lets the type checker see that `purpose` is a string in the
 * result.
 */
export const SAMPLE_USERS: SampleUser[] = PEOPLE.flatMap(({ email, purpose }) =>
  purpose ? [{ email, password: SAMPLE_PASSWORD, purpose }] : [],
);

/**
 * Split at spaces, so each first name has to be a single word.
 */
const FIRST_NAMES =
  'Adriana Alexandre Amanda André Bianca Bruno Caio Carla Daniela Edson Elaine Felipe Gabriela Hugo Isabela Jorge Karina Leonardo Lívia Marcelo Natália Otávio Paula Ricardo Sabrina Samuel Sílvia Tiago Vanessa Yuri'.split(
    ' ',
  );
const LAST_NAMES =
  'Almeida Azevedo Bastos Brito Campos Cardoso Carvalho Cunha Farias Freitas Guimarães Lacerda Leite Machado Martins Medeiros Melo Nascimento Neves Nunes Oliveira Peixoto Queiroz Ramos Rocha Santana Siqueira Tavares Viana Xavier'.split(
    ' ',
  );

/** Size of the main sample worker's team: as many as one leader can manage. */
const MAX_TEAM_SIZE = 60;

/** All users above, and additional workers of the supermarkets. */
export function createRoster(moreWorkers: number): Person[] {
  // A generator of its own, so the number of additional workers doesn't disturb values drawn for
  // other subjects.
  const random = new SampleRandom('field workers');
  // Gives "Capital" as the own team, and "Interior e Litoral", "Regional Sul" and "Regional
  // Nordeste" as the others.
  const [ownTeam = '', ...teams] = SUPERMARKET_TEAMS.slice(2).map(([name]) => name);
  // Finds the four people above who work in "Capital". The inactive one counts, too; the leader
  // doesn't.
  const colleagues = PEOPLE.filter(
    ({ supermarkets }) => supermarkets?.team === ownTeam && !supermarkets.leads,
  );
  // With four colleagues, 60 - 4 = 56 places are free: the workers with index 0 to 55 join
  // "Capital", and from index 56 on a team is drawn from the other three. Full names can occur
  // twice, but the number in the email address keeps that unique.
  const more = Array.from({ length: moreWorkers }, (_, index) => ({
    nome: `${random.pick(FIRST_NAMES)} ${random.pick(LAST_NAMES)} ${random.pick(LAST_NAMES)}`,
    email: `equipe${index + 1}@sabia.example`,
    supermarkets: workerIn(index < MAX_TEAM_SIZE - colleagues.length ? ownTeam : random.pick(teams)),
  }));
  // The named people come first, so their codes and ids are the same whatever `moreWorkers` is.
  return [...PEOPLE, ...more];
}
