/** Creates accounts, teams and access profiles of the sample users. */
import type { BackendData, Portal } from '../../data/backendData';
import type { Account, PortalLink } from '../../data/people';
import { hashPassword } from '../../passwords';
import type { SamplePortals } from '../portals';
import { SampleRandom } from '../random';
import { type SampleTime, toIsoTime } from '../time';
import { addProfiles, type ProfileKey } from './profiles';
import {
  BUILDING_TEAMS,
  createRoster,
  type Membership,
  type Person,
  SAMPLE_PASSWORD,
  SUPERMARKET_TEAMS,
  type TeamTree,
} from './roster';

/** A team of workers with its leader. */
export interface Crew {
  equipe_id: string;
  nome: string;
  leader: Account;
  workers: Account[];
}

/**
 * What findStaff hands to the code that creates work: people who have a password, an active link
 * to this Portal and no block. A team without such workers has no entry in `crews`.
 */
export interface Staff {
  portal: Portal;
  crews: Crew[];
  planner: Account;
}

interface SampleStaff {
  supermarkets: Staff;
  buildings: Staff;
}

/**
 * Fills `data.accounts` as well as the teams and profiles of both Portals, and returns the people
 * who can be given work. Teams and profiles come first, because the links of the accounts refer to
 * their ids.
 */
export function addUsers(
  data: BackendData,
  portals: SamplePortals,
  moreWorkers: number,
  time: SampleTime,
): SampleStaff {
  const random = new SampleRandom('people');
  const supermarkets = addTeamsAndProfiles(portals.supermarkets, SUPERMARKET_TEAMS, random);
  const buildings = addTeamsAndProfiles(portals.buildings, BUILDING_TEAMS, random);
  const createdAt = toIsoTime(time.at(-400, 9));
  // Hashed once, so all accounts that have a password store the same value.
  const password = hashPassword(SAMPLE_PASSWORD, random.id());

  for (const [index, person] of createRoster(moreWorkers).entries()) {
    // Codes follow the position in the roster: the first person gets 1001, the third 1003. Someone
    // who belongs to both Portals has the same code in each.
    const code = String(1001 + index);
    // Gives an empty list for a Portal the person doesn't belong to, and draws no id then.
    const linkIn = (portal: PreparedPortal, place: Membership | undefined) =>
      place ? [buildPortalLink(portal, place, person, { id: random.id(), code, createdAt })] : [];
    // The properties are evaluated from top to bottom, and each draw moves the shared generator
    // on. Moving a line that draws, or adding one, changes the ids and phone numbers of everyone
    // who follows.
    const account: Account = {
      id: random.id(),
      nome: person.nome,
      email: person.email,
      telefone: `(${random.pick([11, 13, 19, 41, 51, 81])}) 9${random.between(6000, 9999)}-${random.between(1000, 9999)}`,
      senha: person.state === 'without password' ? null : password,
      bloqueio:
        person.state === 'blocked'
          ? { motivo: 'Aparelho extraviado', em: toIsoTime(time.at(-5, 14)), por_usuario_id: null }
          : null,
      papeis_globais: person.role ? [person.role] : [],
      foto: null,
      vinculos: [...linkIn(supermarkets, person.supermarkets), ...linkIn(buildings, person.buildings)],
      ultimo_login_em:
        person.state === 'without password'
          ? null
          : toIsoTime(time.at(-random.between(6, 12), 7, random.between(0, 59))),
      created_at: createdAt,
      updated_at: createdAt,
    };
    data.accounts.set(account.id, account);
  }
  // Must wait for the loop, as findStaff reads the stored accounts.
  return { supermarkets: findStaff(data, supermarkets), buildings: findStaff(data, buildings) };
}

interface PreparedPortal {
  portal: Portal;
  profiles: Record<ProfileKey, string>;
  /** Team ids by name. */
  teams: Map<string, string>;
}

function addTeamsAndProfiles(portal: Portal, tree: TeamTree, random: SampleRandom): PreparedPortal {
  // All ids are drawn before any team is stored, so a team can refer to its parent wherever that
  // stands in the tree. Names have to be unique within a tree, as they are the keys here.
  const teams = new Map(tree.map(([name]) => [name, random.id()]));
  for (const [name, parent] of tree) {
    const id = teams.get(name) ?? '';
    portal.equipes.set(id, {
      id,
      nome: name,
      descricao: null,
      equipe_pai_id: teams.get(parent ?? '') ?? null,
      ativo: true,
      excluida: false,
    });
  }
  return { portal, profiles: addProfiles(portal), teams };
}

function buildPortalLink(
  { portal, profiles, teams }: PreparedPortal,
  place: Membership,
  person: Person,
  { id, code, createdAt }: { id: string; code: string; createdAt: string },
): PortalLink {
  // A place without a team finds nothing here, and the link then gets an empty `equipes`.
  const teamId = teams.get(place.team ?? '');
  // `fills` adds a second profile: a planner who also fills forms gets the ids of `planner` and
  // `field`, in this order.
  return {
    id,
    empresa_id: portal.id,
    codigo_identificacao: code,
    ativo: !place.inactive,
    origem: person.role === 'SUPORTE' ? 'SUPORTE' : 'PORTAL',
    perfil_ids: [profiles[place.profile], ...(place.fills ? [profiles.field] : [])],
    equipes: teamId ? [{ equipe_id: teamId, lider: place.leads ?? false }] : [],
    created_at: createdAt,
    updated_at: createdAt,
  };
}

/**
 * Derives the staff from the stored accounts instead of the roster, so that it holds the same
 * Account objects as `data.accounts`.
 */
function findStaff(data: BackendData, { portal, profiles }: PreparedPortal): Staff {
  const active = [...data.accounts.values()].flatMap((account) => {
    const link = account.vinculos.find(({ empresa_id, ativo }) => empresa_id === portal.id && ativo);
    return link && !account.bloqueio && account.senha ? [{ account, link }] : [];
  });
  // Keeps the order of the accounts, which is that of the roster; with several leaders in a team,
  // the first one counts.
  const membersOf = (teamId: string, lider: boolean) =>
    active
      .filter(({ link }) => link.equipes.some((team) => team.equipe_id === teamId && team.lider === lider))
      .map(({ account }) => account);
  // Climbs to the parent team until someone leads. "Elevadores" has no leader of its own, so the
  // leader of "Campo" is taken. Above the top team the id is null and the search ends with
  // undefined; the parents must not form a circle.
  const leaderOf = (teamId: string | null): Account | undefined =>
    teamId === null
      ? undefined
      : (membersOf(teamId, true)[0] ?? leaderOf(portal.equipes.get(teamId)?.equipe_pai_id ?? null));

  // "Operações" has a leader but no direct workers, so it yields no crew.
  const crews = [...portal.equipes.values()].flatMap(({ id, nome }) => {
    const [leader, workers] = [leaderOf(id), membersOf(id, false)];
    return leader && workers.length > 0 ? [{ equipe_id: id, nome, leader, workers }] : [];
  });
  const holderOf = (profileId: string) => active.find(({ link }) => link.perfil_ids.includes(profileId));
  // The administrator is the fallback: in the buildings Portal nobody has the profile `planner`,
  // so the first active administrator of the roster plans there.
  const planner = holderOf(profiles.planner) ?? holderOf(profiles.admin);
  if (!planner) throw new Error(`Nobody plans the work of ${portal.nome}.`);
  return { portal, crews, planner: planner.account };
}
