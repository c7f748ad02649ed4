/** Everything outside the screen that filling an execution touches, handed in so that tests can let it fail. */
import type { ComponentType } from 'react';
import type { ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';
import type { OfflineManualCreationCoordinator } from '../../../offline/creation/coordinator';
import type { LocalFirstRunnerCoordinator } from '../../../offline/localFirst/runner/coordinator';
import type { OfflineOutboxCoordinator } from '../../../offline/outbox/outboxFacade';
import type { RecoveryStore } from '../../../offline/recoveryStore';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { LocationDeps } from '../../core/location/locationDeps';
import type { PhonePreparation } from '../route/phonePreparation';
import type { ServerStateNotice } from '../screen/notices/serverState';
import type { RunnerRights } from '../state/runnerFacts';
import type { RunnerEvidence } from './runnerEvidence';
import type { RunnerServer } from './runnerServer';

/** What the server has of the execution beside its answers, in the cache that all screens share. */
export interface RunnerCache {
  serverMedia(): readonly MediaItem[];
  refreshServerMedia(): Promise<unknown>;
  /** Ends once it is known what the server has, or that it can't tell. */
  serverMediaRead(): Promise<unknown>;
  /** A photo has arrived; its small picture is at hand and need not be downloaded. */
  confirmed(media: MediaItem, preview?: Blob): void;
  /** Lists and other screens show the execution too. */
  executionChanged(): void;
  /** The server takes no more answers: the form is read again, and says what has happened. */
  endedElsewhere(): void;
  /** Takes over what the server made of the execution, so that its result opens at once. */
  finished(structure: ExecutionStructure): void;
}

/** What people see beside the form. */
export interface RunnerStage {
  succeed(text: string): void;
  fail(text: string): void;
  /** Takes away the notice that still stands. */
  clear(): void;
  /** Brings a question into view and puts the focus there. */
  showQuestion(questionId: string): void;
  /** A new page begins at its top. */
  showTop(): void;
  /** Leaves the screen for good: the way back skips it. */
  leaveTo(path: string, state?: object): void;
}

export interface RunnerDeps {
  executionId: string;
  /** Null in a browser, where nothing is kept. */
  identity: OfflineIdentity | null;
  /** Opened from the phone's copy: it is filled as if there were no connection. */
  prefersPhone(): boolean;
  isInAndroidApp: boolean;
  rights: RunnerRights;
  /** Where the visit to this screen came from. */
  returnTo: string;
  /** The Portal's word for an execution, in lower case and with its article. */
  theExecution(): string;

  isOffline(): boolean;
  /** Returns the function that ends the watch. */
  onConnectionChange(listener: () => void): () => void;
  /** Fails when the phone's vault stays closed, as it does out of sight. A browser has none. */
  openVault(access: VaultAccess): Promise<unknown>;
  /** For what is entered and stands in none of the stores below yet. */
  recoveryStore: RecoveryStore;
  /** Executions that are filled on this phone and sent whole. */
  localFirst: LocalFirstRunnerCoordinator;
  /** Answers that travel one by one. */
  outbox: OfflineOutboxCoordinator;
  created: OfflineManualCreationCoordinator;
  server: RunnerServer;
  evidence: RunnerEvidence;
  location: LocationDeps;
  cache: RunnerCache;
  stage: RunnerStage;
  /** What the server has now comes into the form, and in the background into the phone's copy. */
  bringUpToDate(): Promise<unknown>;
  preparation: PhonePreparation;
  announceLocalProgress(): void;
  /** Tells only whoever counts what waits for the server. */
  announceStoredAnswer(): void;
  /** The server has cancelled the execution: the phone's lists and its copy follow. */
  reconcileCancelled(identity: OfflineIdentity, executionId: string): Promise<void>;
  /** In builds that reconcile: the notice about the server, with the way to settle a conflict. */
  ResolvableServerState?: ComponentType<{ notice: ServerStateNotice | null }>;
}
