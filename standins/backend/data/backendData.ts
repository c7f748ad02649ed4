/**
 * All that the backend knows. What belongs to a Portal hangs on that Portal, so that a call which looks up
 * an id in its caller's Portal can never find a record of another one.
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

/** Records by their id, in the order in which they were made. */
export type Table<T> = Map<string, T>;

export interface BackendData {
  accounts: Table<Account>;
  portals: Table<Portal>;
  sessions: Table<Session>;
  /** By the hash of the token: whoever reads the data cannot use one. */
  oneTimeTokens: Table<OneTimeToken>;
  /** By e-mail, known or not. */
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
  /** The words that differ from the defaults. */
  vocabulario: StoredVocabulary;
  imagens: { logo: StoredFile | null; icon: StoredFile | null };
  politica: PortalPolicy;
  /** What people arranged on their screens, by person, screen and preference. */
  preferencias: Map<string, unknown>;
  equipes: Table<TeamNode>;
  perfis: Table<AccessProfile>;
  classificacoes: Table<Classification>;
  alvos: Table<Target>;
  categorias_formularios: Table<CategoryRecord>;
  categorias_itens: Table<CategoryRecord>;
  formularios: Table<Form>;
  /** Pictures of questions by path. The bytes behind a path never change, as frozen forms go on using them. */
  imagens_perguntas: Map<string, StoredFile>;
  processos: Table<Process>;
  execucoes: Table<Execution>;
  /** Deleted ones are kept apart: a phone that still holds one must learn what became of it. */
  execucoes_excluidas: Table<Execution>;
  /** Numbers are never used twice, whatever is deleted. */
  ultimo_numero_execucao: number;
  motivos_revisao: Table<ReviewReason>;
  /** Batches and imports by the key under which their client sent them. */
  pedidos_conhecidos: Map<string, KnownRequest>;
}

/** One that is sent again gets the first response, also while that is still being worked out. */
export interface KnownRequest {
  /** Tells a repeated request from another one under the same key. */
  digest: string;
  result: Promise<unknown>;
}

export type StoredVocabulary = { [Term in keyof PortalVocabulary]?: Partial<PortalVocabulary[Term]> };

export function findAccount(data: BackendData, email: string): Account | undefined {
  for (const account of data.accounts.values()) if (account.email === email) return account;
  return undefined;
}

/** For tests, which name people that exist. */
export function accountOf(data: BackendData, email: string): Account {
  const account = findAccount(data, email);
  if (!account) throw new Error(`There is no account "${email}".`);
  return account;
}

/** For tests, which name Portals that exist. */
export function portalNamed(data: BackendData, name: string): Portal {
  const portal = [...data.portals.values()].find((candidate) => candidate.nome === name);
  if (!portal) throw new Error(`There is no Portal "${name}".`);
  return portal;
}
