/** A form on its way to another Portal: a signed file, which the server describes before it takes it in. */
import type { AutomationActionKind, DesignationRule } from './automationRecords';
import type { VisibilityType } from './records';

/** Something that the package only knows by its name. */
export interface PackageReference {
  /** FOUND when this Portal has it. */
  status: string;
  id?: string;
  sugerida: string;
}

export interface PackageAction {
  ordem: number;
  tipo: AutomationActionKind;
  formularioSugerido?: { codigo: string; nome: string };
  /** This Portal's form of that kind. */
  candidato?: { id: string };
  designadoRegra?: DesignationRule;
  designadoCandidato?: { id: string; identificacao_label: string };
  designadoUsuarioSugerido?: { nome: string };
}

export interface PackagePreview {
  codigoOrigem: string;
  /** Not in use here. */
  codigoNovoSugerido: string;
  pacote: { versaoFormato: string };
  /** Any one of them stops the import. */
  bloqueios: string[];
  avisos: string[];
  formulario: {
    nome: string;
    descricao: string | null;
    configuracoes: { visibilidadeTipo: VisibilityType };
    resumo: Record<
      | 'totalSecoes'
      | 'totalPerguntas'
      | 'totalOpcoes'
      | 'totalRegras'
      | 'totalAutomacoes'
      /** Pictures that explain questions. */
      | 'totalAssets',
      number
    >;
  };
  dependencias: {
    categoria: PackageReference;
    classificacoes: PackageReference[];
    automacoes: PackageAction[];
  };
}

/** What takes the place of the package's references in this Portal. */
export interface PackageMappings {
  codigo: string;
  categoria_id: string;
  /** By their names in the package; an empty one is left out, with the actions that use it. */
  classificacoes: Record<string, string>;
  automacoes: ActionMapping[];
}

export interface ActionMapping {
  ordem: number;
  /** An action that nobody has confirmed comes in switched off. */
  confirmado: boolean;
  formulario_destino_id?: string;
  designado_usuario_id?: string;
}

/** What automations, and so packages too, can refer to in this Portal. */
export interface ReferenceOptions {
  formularios: { id: string; codigo: string; nome: string }[];
  classificacoes: { id: string; nome: string }[];
  usuarios: {
    id: string;
    nome: string;
    identificacao_label: string;
    /** The forms that this person may execute. */
    formulario_ids: string[];
  }[];
}
