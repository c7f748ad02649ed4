import type { FormAutomation } from '../../../src/form/authoring/automationRecords';
import type { FormSettings, VisibilityType } from '../../../src/form/authoring/records';
import type { FormSection, RawFormSnapshot } from '../../../src/form/records/formRecords';
import type { ProcessRevisionGraph } from '../../../src/form/records/processRecords';

export interface Form extends FormSettings {
  id: string;
  excluido: boolean;
  updated_at: string;
  secoes: FormSection[];
  visibilidade: StoredVisibility;
  /** Null until the automation is saved for the first time. */
  automacao: (FormAutomation & { id: string }) | null;
  /** The snapshot that new executions get. Null after a change of the form, until the next execution needs one. */
  congelado: FrozenForm | null;
}

interface StoredVisibility {
  tipo: VisibilityType;
  equipe_ids: string[];
  usuario_ids: string[];
}

/** An immutable snapshot of a form, shared by all executions that were created from the same state of it. */
export interface FrozenForm {
  formulario_versao_id: string;
  snapshot_criado_em: string;
  snapshot: RawFormSnapshot;
}

/** Stages that each use one form. The automations of these forms lead from one stage to the next. */
export interface Process {
  id: string;
  nome: string;
  situacao: 'ATIVO' | 'INATIVO';
  revisoes: { id: string; grafo: ProcessRevisionGraph }[];
}
