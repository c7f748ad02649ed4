/** Forms as whoever builds them reads them; what a form asks stands in `formRecords.ts`. */
import type { GeolocationMode, QuestionTypeCode } from '../records/formRecords';

/** Of forms, and of items too. */
export interface CategoryRecord {
  id: string;
  nome: string;
  ativo: boolean;
}

/** Who may execute a form: everybody, the people of some teams, or some people. */
export type VisibilityType = 'TODOS' | 'ESTRUTURAS_ESPECIFICAS' | 'USUARIOS_ESPECIFICOS';

/** The members that are saved with the form itself. */
export interface FormSettings {
  /** Unique in its Portal. */
  codigo: string;
  nome: string;
  descricao: string | null;
  categoria_id: string;
  ativo: boolean;
  geolocalizacao_modo: GeolocationMode;
  mostrar_pontuacao: boolean;
  exige_revisao_superior: boolean;
  dispensar_revisao_quando_executor_revisor: boolean;
}

export interface FormRecord extends FormSettings {
  id: string;
  visibilidade_tipo: VisibilityType;
  /** Changes with the settings only, not with sections and questions. */
  updated_at: string;
}

/** What a saved change answers. */
export interface SavedForm extends FormRecord {
  pendingExecutions: { total: number };
}

export interface FormListItem extends FormRecord {
  categoria_nome: string;
  tem_pontuacao: boolean;
  execucoes_total: number;
  execucoes_pendentes: number;
  execucoes_em_andamento: number;
  execucoes_finalizadas: number;
  execucoes_canceladas: number;
}

export interface FormVisibility {
  visibilidade_tipo: VisibilityType;
  /** Kept under every type, as the people are. */
  estruturas: { id: string }[];
  usuarios: { usuario_id: string }[];
}

export interface VisibilityUserOption {
  id: string;
  nome: string;
  codigo_identificacao: string | null;
  email: string | null;
}

export interface QuestionTypeRecord {
  id: string;
  codigo: QuestionTypeCode;
  /** A sentence that explains it. */
  descricao: string;
}
