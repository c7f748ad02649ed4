/** What a form orders to happen by itself once one of its executions is finished. */
import type { QuestionTypeCode } from '../records/formRecords';

export interface FormAutomation {
  /** Once it was saved. */
  id?: string;
  ativa: boolean;
  acoes: AutomationAction[];
}

export type AutomationActionKind =
  'CRIAR_EXECUCAO' | 'ASSOCIAR_CLASSIFICACAO' | 'DESASSOCIAR_CLASSIFICACAO' | 'ATIVAR_ALVO' | 'INATIVAR_ALVO';

/** Who gets the execution that an action creates. */
export type DesignationRule =
  | 'MESMO_DESIGNADO_ORIGEM'
  | 'RESPONSAVEL_PRINCIPAL_ALVO'
  | 'USUARIO_ESPECIFICO'
  | 'PRIMEIRO_SUPERIOR_DISPONIVEL';

/** A member without a value is absent, never null. */
export interface AutomationAction {
  id: string;
  tipo: AutomationActionKind;
  ativa: boolean;
  programacao_modo: 'DATA_ATUAL' | 'APOS_PERIODO' | 'DEFINIR_FINALIZACAO';
  /** Without one the action always runs. */
  condicao?: AutomationCondition;
  classificacao_id?: string;
  formulario_destino_id?: string;
  designado_regra?: DesignationRule;
  designado_usuario_id?: string;
  /** For whoever reads it; a save ignores it. */
  designado_usuario_nome?: string;
  anexar_pdf_origem?: boolean;
  programacao_quantidade?: number;
  programacao_unidade?: 'DIAS' | 'DIAS_UTEIS';
  aguardar_convergencia?: boolean;
  convergencia_grupo_id?: string;
  convergencia_grupo_nome?: string;
  /** The form itself comes first. */
  convergencia_participante_formulario_ids?: string[];
  retornar_tarefa_anterior?: boolean;
}

export interface AutomationCondition {
  fonte: 'PONTUACAO_FINAL' | 'RESPOSTA';
  pergunta_id?: string;
  pergunta_tipo?: QuestionTypeCode;
  operador: string;
  valor_numero?: number;
  valor_texto?: string;
  valor_booleano?: boolean;
  valor_data?: string;
  valor_hora?: string;
  opcao_id?: string;
  opcao_ids?: string[];
}
