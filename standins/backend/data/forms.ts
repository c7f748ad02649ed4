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
  /** Null until it is saved for the first time. */
  automacao: (FormAutomation & { id: string }) | null;
  /** What new executions get of this form; null once the form has changed. */
  congelado: FrozenForm | null;
}

interface StoredVisibility {
  tipo: VisibilityType;
  equipe_ids: string[];
  usuario_ids: string[];
}

/** A form as it stood at one moment. All executions created from that state share it, and nothing changes it. */
export interface FrozenForm {
  formulario_versao_id: string;
  snapshot_criado_em: string;
  /** As it is sent. */
  snapshot: RawFormSnapshot;
}

/** Stages that each use one form, joined by the actions of those forms' automations. */
export interface Process {
  id: string;
  nome: string;
  situacao: 'ATIVO' | 'INATIVO';
  revisoes: { id: string; grafo: ProcessRevisionGraph }[];
}
