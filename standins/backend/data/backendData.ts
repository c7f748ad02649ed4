/**
 * All data of the backend. Records of a Portal are stored in that Portal, so that looking up an id in the caller's
 * Portal never finds a record of another one.
 */
import type { PlatformPortal } from '../../../src/client/records/people/platform';
import type { PortalVocabulary } from '../../../src/client/records/portal';
import type { PlatformPolicy } from '../../../src/client/records/securityPolicy';
import type { CategoryRecord, QuestionTypeRecord } from '../../../src/form/authoring/records';
import type { ReviewReason } from '../../../src/form/records/reviewRecords';
import type { Execution } from './executions';
import type { StoredFile } from './files';
import type { Form, Process } from './forms';
import type { AccessProfile, Account, TeamNode } from './people';
import type { PortalPolicy } from './policies';
import type {
  Device,
  OneTimeToken,
  PushInstallation,
  SentPushMessage,
  Session,
  SignInFailures,
} from './sessions';
import type { Classification, Target } from './targets';

/** Records by id, in the order of their creation. */
export type Table<T> = Map<string, T>;

export interface BackendData {
  accounts: Table<Account>;
  portals: Table<Portal>;
  sessions: Table<Session>;
  /** Keyed by the token's hash, so that reading the data gives nobody a usable token. */
  oneTimeTokens: Table<OneTimeToken>;
  /** By e-mail, also for e-mails without an account. */
  signInFailures: Map<string, SignInFailures>;
  devices: Table<Device>;
  installations: Table<PushInstallation>;
  /** Oldest first. */
  pushMessages: SentPushMessage[];
  questionTypes: QuestionTypeRecord[];
  platformPolicy: PlatformPolicy;
}

type CountedOfPortal = 'usuarios_vinculados_count' | 'pode_excluir' | 'bloqueios_exclusao';

export interface Portal extends Omit<PlatformPortal, CountedOfPortal> {
  /** Only the terms that differ from the default vocabulary. */
  vocabulario: StoredVocabulary;
  imagens: { logo: StoredFile | null; icon: StoredFile | null };
  politica: PortalPolicy;
  /** Users' settings for screens, such as the order of columns, by user, screen and name. */
  preferencias: Map<string, unknown>;
  equipes: Table<TeamNode>;
  perfis: Table<AccessProfile>;
  classificacoes: Table<Classification>;
  alvos: Table<Target>;
  categorias_formularios: Table<CategoryRecord>;
  categorias_itens: Table<CategoryRecord>;
  formularios: Table<Form>;
  /** Images of questions by path. The bytes behind a path never change, as frozen forms still refer to them. */
  imagens_perguntas: Map<string, StoredFile>;
  processos: Table<Process>;
  execucoes: Table<Execution>;
  /** Deleted executions are kept: a phone that still has one asks what became of it. */
  execucoes_excluidas: Table<Execution>;
  /** The highest number given so far. Numbers of deleted executions aren't reused. */
  ultimo_numero_execucao: number;
  motivos_revisao: Table<ReviewReason>;
  /** Requests for batches and imports, by user and idempotency key. */
  pedidos_conhecidos: Map<string, KnownRequest>;
}

/** A request with an idempotency key. Repeating it returns the first result, even while that is still computed. */
export interface KnownRequest {
  /** Hash of the request's content, to refuse another request with the same key. */
  digest: string;
  result: Promise<unknown>;
}

export type StoredVocabulary = { [Term in keyof PortalVocabulary]?: Partial<PortalVocabulary[Term]> };

export function findAccountByEmail(data: BackendData, email: string): Account | undefined {
  for (const account of data.accounts.values()) if (account.email === email) return account;
  return undefined;
}

/** For tests: throws if there is no such account. */
export function getAccountByEmail(data: BackendData, email: string): Account {
  const account = findAccountByEmail(data, email);
  if (!account) throw new Error(`There is no account "${email}".`);
  return account;
}

/** For tests: throws if there is no such Portal. */
export function getPortalByName(data: BackendData, name: string): Portal {
  const portal = [...data.portals.values()].find((candidate) => candidate.nome === name);
  if (!portal) throw new Error(`There is no Portal "${name}".`);
  return portal;
}
