/** Everything outside the screen that filling an execution uses, injected so that tests can replace it. */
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
import type { ServerConflictNotice } from '../screen/notices/serverConflictNotice';
import type { RunnerRights } from '../state/runnerFacts';
import type { RunnerEvidence } from './runnerEvidence';
import type { RunnerServer } from './runnerServer';

/** Data of the execution in the query cache that all screens share. */
export interface RunnerCache {
  serverMedia(): readonly MediaItem[];
  refreshServerMedia(): Promise<unknown>;
  /** Resolves when the server's photos were loaded, or loading them has failed. */
  serverMediaRead(): Promise<unknown>;
  /** Adds a photo that was just uploaded. With `preview`, it needn't be downloaded. */
  confirmed(media: MediaItem, preview?: Blob): void;
  /** Invalidates lists and other screens that show the execution. */
  executionChanged(): void;
  /** Reloads the form, which then shows why the server accepts no more answers. */
  endedElsewhere(): void;
  /**
   * Stores the server's response to the finish, so that the result opens without loading, and keeps the phone from
   * opening its own copy again.
   */
  finished(structure: ExecutionStructure): void;
}

/** Notices, scrolling and navigation around the form. */
export interface RunnerStage {
  succeed(text: string): void;
  fail(text: string): void;
  /** Hides the present notice. */
  clear(): void;
  /** Scrolls to a question and focuses it. */
  showQuestion(questionId: string): void;
  /** Scrolls to the top after a page change. */
  showTop(): void;
  /** Leaves the screen and replaces it in the history, so that the back button skips it. */
  leaveTo(path: string, state?: object): void;
}

export interface RunnerDeps {
  executionId: string;
  /** Owner of the data in the vault; null without a vault, as in a browser. */
  identity: OfflineIdentity | null;
  /** Whether the phone's copy of the execution was opened. It is filled without the server, even with a connection. */
  prefersPhone(): boolean;
  isInAndroidApp: boolean;
  rights: RunnerRights;
  /** Address of the screen to return to. */
  returnTo: string;
  /** The Portal's word for an execution, in lower case and with its article. */
  theExecution(): string;

  isOffline(): boolean;
  /** Returns the function that unsubscribes. */
  onConnectionChange(listener: () => void): () => void;
  /**
   * Rejects if the vault stays closed, for example while the app is hidden. Resolves in a browser, which has no vault.
   */
  openVault(access: VaultAccess): Promise<unknown>;
  /** Stores unsaved entries until one of the stores below has saved them. */
  recoveryStore: RecoveryStore;
  /** Executions that are filled on this phone and sent as a whole. */
  localFirst: LocalFirstRunnerCoordinator;
  /** Answers that are sent one by one. */
  outbox: OfflineOutboxCoordinator;
  created: OfflineManualCreationCoordinator;
  server: RunnerServer;
  evidence: RunnerEvidence;
  location: LocationDeps;
  cache: RunnerCache;
  stage: RunnerStage;
  /** Updates the form with the server's version of the execution, and in the background also the phone's copy. */
  bringUpToDate(): Promise<unknown>;
  preparation: PhonePreparation;
  announceLocalProgress(): void;
  /** Updates only the count of changes that wait to be sent. */
  announceStoredAnswer(): void;
  /** Removes an execution that the server has cancelled from the phone's lists and its work package. */
  reconcileCancelled(identity: OfflineIdentity, executionId: string): Promise<void>;
  /** Notice about the server's version with buttons to resolve a conflict, in builds that support it. */
  ResolvableServerState?: ComponentType<{ notice: ServerConflictNotice | null }>;
}
