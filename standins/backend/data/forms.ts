import type { AutomationAction, FormAutomation } from '../../../src/form/authoring/automationRecords';
import type { FormSettings, VisibilityType } from '../../../src/form/authoring/records';
import type { FormSection, FormSnapshot } from '../../../src/form/records/formRecords';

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
  snapshot: FormSnapshot;
}

/** Stages that each use one form, joined by the actions of those forms' automations. */
export interface Process {
  id: string;
  nome: string;
  situacao: 'ATIVO' | 'INATIVO';
  revisoes: { id: string; grafo: ProcessRevisionGraph }[];
}

export interface ProcessRevisionGraph {
  processo: { nome: string };
  revisao: {
    entrada_etapa_id: string;
    runtime_version: number;
    vigente: boolean;
    estado: 'PUBLICADA' | 'RASCUNHO';
  };
  nos: {
    id: string;
    nome: string;
    formulario_id: string;
    entrada: boolean;
    formulario_ativo: boolean;
    formulario_excluido: boolean;
  }[];
  arestas: {
    id: string;
    etapa_origem_id: string;
    etapa_destino_id: string;
    modo: 'NORMAL' | 'RETORNO' | null;
    ordem: number;
    ativa: boolean;
    automacao_ativa: boolean;
    automacao_id: string;
    convergencia: { grupo_id: string; papel: string }[];
  }[];
  acoes_alvo: {
    id: string;
    etapa_origem_id: string;
    ordem: number;
    tipo: AutomationAction['tipo'];
    ativa: boolean;
    automacao_ativa: boolean;
  }[];
  convergencias: { grupo_id: string; etapa_destino_id: string }[];
  alertas: { codigo: string; entidade_tipo: string; entidade_id: string }[];
}
