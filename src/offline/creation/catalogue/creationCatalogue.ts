/**
 * What a worker chooses from when creating an execution without a connection: the forms that they may use, with their
 * questions, the targets, and the people who may carry it out. An older copy is better than none, so whatever can't
 * be renewed stays as it is.
 */
import { normaliseError } from '../../../client/errors';
import type { FormSection } from '../../../form/records/formRecords';
import { readTargetsCatalogRecords } from '../../targets/targetsCatalogRecords';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isSentInPart } from '../createdRefusals';
import {
  type CachedExecutor,
  type CachedForm,
  type CachedFormStructure,
  creationKeys,
  type FormStructureInput,
} from '../creationRecords';
import { type CreationVault, inVault } from '../creationVault';
import type { CreationWorld } from '../creationWorld';
import { deriveEligibleExecutorsOffline, type ExecutorQuestion } from './eligibleExecutors';

interface RefreshOptions {
  includeTargets?: boolean;
  /** Structures that were stored less than this time ago are not read again. */
  structureMaxAgeMs?: number;
}

const MAX_STRUCTURES = 40;
const formIdOf = ({ formulario_id, id }: CachedForm) => formulario_id ?? id ?? '';
function listOf<Item>(answer: Item[] | null | undefined): Item[] {
  return Array.isArray(answer) ? answer : [];
}

export class CreationCatalogue {
  constructor(private readonly world: CreationWorld) {}

  /** Fails only when the forms can't be read or stored. */
  async refresh(
    identity: OfflineIdentity,
    { includeTargets = true, structureMaxAgeMs = 0 }: RefreshOptions = {},
  ): Promise<{ forms: number; structures: number; executors: number }> {
    const { server, isOffline } = this.world;
    if (isOffline()) return { forms: 0, structures: 0, executors: 0 };
    const period = this.world.period(identity);
    const forms = listOf(await server.forms());
    const executors = listOf(await server.executors().catch(() => null));
    period.assertCurrent();
    const offered = forms.slice(0, MAX_STRUCTURES).filter(formIdOf);
    const { fresh, maySeeForms } = await inVault(this.world, identity, 'confirmed', async (vault) => {
      const known = await readItems<CachedForm>(vault, creationKeys.forms);
      // what was refused for the sake of a form may be welcome now
      if (JSON.stringify(known) !== JSON.stringify(forms)) await vault.askAgain();
      await vault.write(creationKeys.forms, { items: forms });
      if (executors.length > 0) await vault.write(creationKeys.executors, { items: executors });
      return {
        fresh: await freshStructures(vault, offered.map(formIdOf), structureMaxAgeMs),
        maySeeForms: vault.allows('FORMULARIOS_VISUALIZAR'),
      };
    });

    let structures = fresh.size;
    for (const form of offered.filter((candidate) => !fresh.has(formIdOf(candidate)))) {
      const structure = await this.readStructure(formIdOf(form), maySeeForms);
      period.assertCurrent();
      if (!structure) continue;
      const { nome: formulario_nome, geolocalizacao_modo } = form;
      await this.cacheFormStructure(identity, {
        formulario_id: formIdOf(form),
        formulario_nome,
        geolocalizacao_modo,
        ...structure,
      });
      structures += 1;
    }
    if (includeTargets) await this.world.downloadTargets().catch(() => {});
    return { forms: forms.length, structures, executors: executors.length };
  }

  async cacheAvailableForms(identity: OfflineIdentity, items: readonly CachedForm[]): Promise<void> {
    await this.keep(identity, (vault) => vault.write(creationKeys.forms, { items }));
  }

  async readCachedForms(identity: OfflineIdentity): Promise<CachedForm[]> {
    return inVault(this.world, identity, 'unlock', (vault) =>
      readItems<CachedForm>(vault, creationKeys.forms),
    );
  }

  /** As the server gave them for this target and form. */
  async cacheTargetExecutors(
    identity: OfflineIdentity,
    targetId: string,
    formId: string,
    items: readonly CachedExecutor[],
  ): Promise<void> {
    if (!targetId || !formId) return;
    await this.keep(identity, (vault) =>
      vault.write(creationKeys.targetExecutors(targetId, formId), { targetId, formId, items }),
    );
  }

  /** Where the server was never asked about this target, those whom the phone thinks eligible. */
  async readCachedTargetExecutors(
    identity: OfflineIdentity,
    { formId, ...question }: ExecutorQuestion & { formId: string },
  ): Promise<CachedExecutor[]> {
    return inVault(this.world, identity, 'unlock', async (vault) => {
      const { id: targetId } = question.target;
      const offered =
        targetId && formId
          ? await vault.read<{ items: CachedExecutor[] }>(creationKeys.targetExecutors(targetId, formId))
          : null;
      if (Array.isArray(offered?.items)) return offered.items;
      const visibleExecutors = await readItems<CachedExecutor>(vault, creationKeys.executors);
      return deriveEligibleExecutorsOffline({ ...question, visibleExecutors });
    });
  }

  async cacheFormStructure(identity: OfflineIdentity, structure: FormStructureInput): Promise<void> {
    const { formulario_id, sections } = structure;
    if (!formulario_id || !sections?.length) return;
    const record: CachedFormStructure = {
      formulario_id,
      formulario_nome: structure.formulario_nome ?? '',
      geolocalizacao_modo: structure.geolocalizacao_modo || 'NAO_EXIGE',
      sections,
      source: structure.source ?? 'runtime',
    };
    await this.keep(identity, (vault) => writeStructure(vault, record));
  }

  /** None while the phone has no sound copy of them. */
  async readCachedTargets(identity: OfflineIdentity) {
    return inVault(this.world, identity, 'unlock', async ({ entries }) => {
      const catalogue = await readTargetsCatalogRecords(entries).catch(() => null);
      return catalogue?.targets ?? [];
    });
  }

  /** Whoever hands it over goes on without it: what can't be stored now is read again another time. */
  private async keep(
    identity: OfflineIdentity,
    write: (vault: CreationVault) => Promise<void>,
  ): Promise<void> {
    try {
      await inVault(this.world, identity, 'local', write);
    } catch {}
  }

  private async readStructure(
    formId: string,
    maySeeForms: boolean,
  ): Promise<Pick<CachedFormStructure, 'sections' | 'source'> | null> {
    const { server } = this.world;
    const orNone = (sections: FormSection[], source: CachedFormStructure['source']) =>
      sections.length > 0 ? { sections, source } : null;
    try {
      const answer = await server.structure(formId);
      const sections = Array.isArray(answer) ? answer : listOf(answer?.sections);
      return orNone(sections, 'manual-endpoint');
    } catch (failure) {
      if (normaliseError(failure).status !== 404 || !maySeeForms) return null;
      const sections = await server.livingStructure(formId).catch(() => null);
      return orNone(listOf(sections), 'formularios-endpoint');
    }
  }
}

async function readItems<Item>(vault: CreationVault, key: string): Promise<Item[]> {
  return (await vault.read<{ items: Item[] }>(key))?.items ?? [];
}

/** Of those that the server gave for new executions. */
interface StructureTimes {
  storedAt: Record<string, string>;
}

/** The form may have changed since an execution was created: what comes from one only fills a gap. */
const FROZEN_SOURCES: readonly string[] = ['work-package', 'runner-online'];

async function writeStructure(vault: CreationVault, structure: CachedFormStructure): Promise<void> {
  const { formulario_id, source } = structure;
  if (!vault.allows('EXECUCOES_CRIAR_INDIVIDUAL')) return;
  const times = await vault.read<StructureTimes>(creationKeys.structureTimes);
  const isFrozen = FROZEN_SOURCES.includes(source);
  if (isFrozen && times?.storedAt[formulario_id]) return;
  await keepForBegun(vault, structure);
  await vault.write(creationKeys.formStructure(formulario_id), structure);
  if (isFrozen) return;
  await vault.write(creationKeys.structureTimes, {
    storedAt: { ...times?.storedAt, [formulario_id]: vault.now },
  });
}

/** Whoever has begun to fill an execution goes on with its questions, and finds all that was answered. */
async function keepForBegun(
  vault: CreationVault,
  { formulario_id, sections }: CachedFormStructure,
): Promise<void> {
  const begun = (await vault.executions()).filter(
    (entry) =>
      entry.formulario_id === formulario_id &&
      entry.localStatus !== 'PENDENTE' &&
      (entry.syncState !== 'SYNCED' || isSentInPart(entry)),
  );
  const former = begun.length > 0 ? await vault.formStructure(formulario_id) : null;
  if (!former || JSON.stringify(former.sections) === JSON.stringify(sections)) return;
  for (const { localId } of begun) {
    const key = creationKeys.ownStructure(localId);
    if (!(await vault.read(key))) await vault.write(key, former);
  }
}

async function freshStructures(
  vault: CreationVault,
  formIds: readonly string[],
  maxAge: number,
): Promise<Set<string>> {
  const times = await vault.read<StructureTimes>(creationKeys.structureTimes);
  const isFresh = (formId: string) => {
    const age = Date.now() - Date.parse(times?.storedAt[formId] ?? '');
    return age >= 0 && age < maxAge;
  };
  return new Set(formIds.filter(isFresh));
}
