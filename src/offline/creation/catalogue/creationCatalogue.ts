/**
 * The phone's copy of what a worker chooses from when creating an execution without a connection: forms with their
 * questions, targets and executors. If an update fails, the older copy stays.
 */
import { normaliseError } from '../../../client/errors';
import type { FormSection } from '../../../form/records/formRecords';
import {
  type ExecutorChoice,
  executorChoice,
  type FormChoice,
  formChoice,
} from '../../../form/records/planningRecords';
import { list, parse, type Schema } from '../../../text/data/schema';
import { readTargetsCatalogRecords } from '../../targets/targetsCatalogRecords';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isExecutionPartlySent } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import { type CachedFormStructure, creationKeys } from '../creationRecords';
import { type CreationVault, withCreationVault } from '../creationVault';
import { deriveEligibleExecutorsOffline, type ExecutorQuery } from './eligibleExecutors';

interface RefreshOptions {
  includeTargets?: boolean;
  /** Maximum age of a form's questions in milliseconds. Younger ones aren't downloaded again. */
  structureMaxAgeMs?: number;
}

const MAX_STRUCTURES = 40;

export class CreationCatalogue {
  constructor(private readonly deps: CreationDeps) {}

  /** Updates the phone's copy from the server. Fails only if the list of forms can't be downloaded or stored. */
  async refresh(
    identity: OfflineIdentity,
    { includeTargets = true, structureMaxAgeMs = 0 }: RefreshOptions = {},
  ): Promise<{ forms: number; structures: number; executors: number }> {
    const { server, isOffline } = this.deps;
    if (isOffline()) return { forms: 0, structures: 0, executors: 0 };
    const vaultSession = this.deps.vaultSession(identity);
    const forms = await server.forms();
    const executors = await server.executors().catch(() => []);
    vaultSession.assertCurrent();
    const offered = forms.slice(0, MAX_STRUCTURES);
    const { fresh, maySeeForms } = await withCreationVault(
      this.deps,
      identity,
      'confirmed',
      async (vault) => {
        const known = await readStoredListItems(vault, creationKeys.forms, formChoice);
        // the server may accept refused executions now that the forms have changed
        if (JSON.stringify(known) !== JSON.stringify(forms)) await vault.resetRefusalBackoff();
        await vault.writeRecord(creationKeys.forms, { items: forms });
        if (executors.length > 0) await vault.writeRecord(creationKeys.executors, { items: executors });
        return {
          fresh: await findRecentlyStoredFormIds(
            vault,
            offered.map(({ formulario_id }) => formulario_id),
            structureMaxAgeMs,
          ),
          maySeeForms: vault.hasPermission('FORMULARIOS_VISUALIZAR'),
        };
      },
    );

    let structures = fresh.size;
    for (const { formulario_id, nome: formulario_nome, geolocalizacao_modo } of offered) {
      if (fresh.has(formulario_id)) continue;
      const structure = await this.downloadFormStructure(formulario_id, maySeeForms);
      vaultSession.assertCurrent();
      if (!structure) continue;
      await this.cacheFormStructure(identity, {
        formulario_id,
        formulario_nome,
        geolocalizacao_modo,
        ...structure,
      });
      structures += 1;
    }
    if (includeTargets) await this.deps.downloadTargets().catch(() => {});
    return { forms: forms.length, structures, executors: executors.length };
  }

  async cacheAvailableForms(identity: OfflineIdentity, items: readonly FormChoice[]): Promise<void> {
    await this.storeIfPossible(identity, (vault) => vault.writeRecord(creationKeys.forms, { items }));
  }

  async readCachedForms(identity: OfflineIdentity): Promise<FormChoice[]> {
    return withCreationVault(this.deps, identity, 'unlock', (vault) =>
      readStoredListItems(vault, creationKeys.forms, formChoice),
    );
  }

  /** Stores the executors that the server offers for this target and form. */
  async cacheTargetExecutors(
    identity: OfflineIdentity,
    targetId: string,
    formId: string,
    items: readonly ExecutorChoice[],
  ): Promise<void> {
    if (!targetId || !formId) return;
    await this.storeIfPossible(identity, (vault) =>
      vault.writeRecord(creationKeys.targetExecutors(targetId, formId), { targetId, formId, items }),
    );
  }

  /** If the phone has no list from the server for this target and form, derives the eligible executors itself. */
  async readCachedTargetExecutors(
    identity: OfflineIdentity,
    { formId, ...question }: ExecutorQuery & { formId: string },
  ): Promise<ExecutorChoice[]> {
    return withCreationVault(this.deps, identity, 'unlock', async (vault) => {
      const { id: targetId } = question.target;
      const offered =
        targetId && formId
          ? await vault.readRecord<{ items: unknown }>(creationKeys.targetExecutors(targetId, formId))
          : null;
      if (offered) return parse(list(executorChoice), offered.items) ?? [];
      const visibleExecutors = await readStoredListItems(vault, creationKeys.executors, executorChoice);
      return deriveEligibleExecutorsOffline({ ...question, visibleExecutors });
    });
  }

  async cacheFormStructure(identity: OfflineIdentity, structure: CachedFormStructure): Promise<void> {
    const isUsable = structure.formulario_id && structure.sections.length > 0;
    if (isUsable) await this.storeIfPossible(identity, (vault) => writeFormStructure(vault, structure));
  }

  /** Returns no targets while the phone has no valid copy of them. */
  async readCachedTargets(identity: OfflineIdentity) {
    return withCreationVault(this.deps, identity, 'unlock', async ({ entries }) => {
      const catalogue = await readTargetsCatalogRecords(entries).catch(() => null);
      return catalogue?.targets ?? [];
    });
  }

  /** Ignores a failure to store, as the data can be downloaded again. */
  private async storeIfPossible(
    identity: OfflineIdentity,
    write: (vault: CreationVault) => Promise<void>,
  ): Promise<void> {
    try {
      await withCreationVault(this.deps, identity, 'local', write);
    } catch {}
  }

  private async downloadFormStructure(
    formId: string,
    maySeeForms: boolean,
  ): Promise<Pick<CachedFormStructure, 'sections' | 'source'> | null> {
    const { server } = this.deps;
    const nullIfEmpty = (sections: FormSection[], source: CachedFormStructure['source']) =>
      sections.length > 0 ? { sections, source } : null;
    try {
      return nullIfEmpty(await server.structure(formId), 'manual-endpoint');
    } catch (failure) {
      if (normaliseError(failure).status !== 404 || !maySeeForms) return null;
      return nullIfEmpty(await server.adminFormStructure(formId).catch(() => []), 'formularios-endpoint');
    }
  }
}

async function readStoredListItems<Item>(
  vault: CreationVault,
  key: string,
  item: Schema<Item>,
): Promise<Item[]> {
  return parse(list(item), (await vault.readRecord<{ items: unknown }>(key))?.items) ?? [];
}

/** Download dates by form id, only for structures that the server gave for new executions. */
interface StructureTimes {
  storedAt: Record<string, string>;
}

/**
 * Sources that are existing executions, so their questions may be outdated. Stored only if the phone has no questions
 * for new executions.
 */
const FROZEN_SOURCES: readonly string[] = ['work-package', 'runner-online'];

async function writeFormStructure(vault: CreationVault, structure: CachedFormStructure): Promise<void> {
  const { formulario_id, source } = structure;
  if (!vault.hasPermission('EXECUCOES_CRIAR_INDIVIDUAL')) return;
  const times = await vault.readRecord<StructureTimes>(creationKeys.structureTimes);
  const isFrozen = FROZEN_SOURCES.includes(source);
  if (isFrozen && times?.storedAt[formulario_id]) return;
  await keepOldFormForStartedExecutions(vault, structure);
  await vault.writeRecord(creationKeys.formStructure(formulario_id), structure);
  if (isFrozen) return;
  await vault.writeRecord(creationKeys.structureTimes, {
    storedAt: { ...times?.storedAt, [formulario_id]: vault.now },
  });
}

/** Keeps the former questions for executions that the worker has started, so that no answer loses its question. */
async function keepOldFormForStartedExecutions(
  vault: CreationVault,
  { formulario_id, sections }: CachedFormStructure,
): Promise<void> {
  const begun = (await vault.listExecutions()).filter(
    (entry) =>
      entry.formulario_id === formulario_id &&
      entry.localStatus !== 'PENDENTE' &&
      (entry.syncState !== 'SYNCED' || isExecutionPartlySent(entry)),
  );
  const former = begun.length > 0 ? await vault.readFormStructure(formulario_id) : null;
  if (!former || JSON.stringify(former.sections) === JSON.stringify(sections)) return;
  for (const { localId } of begun) {
    const key = creationKeys.executionStructure(localId);
    if (!(await vault.readRecord(key))) await vault.writeRecord(key, former);
  }
}

async function findRecentlyStoredFormIds(
  vault: CreationVault,
  formIds: readonly string[],
  maxAge: number,
): Promise<Set<string>> {
  const times = await vault.readRecord<StructureTimes>(creationKeys.structureTimes);
  const isFresh = (formId: string) => {
    const age = Date.now() - Date.parse(times?.storedAt[formId] ?? '');
    return age >= 0 && age < maxAge;
  };
  return new Set(formIds.filter(isFresh));
}
