/** What a form's automation has done after an execution was finished, as timelines tell it. */

/** An execution that is named beside another record. */
export interface ExecutionRef {
  id: string | null;
  numero: number | string;
  formulario_nome: string | null;
  /** Worked out for whoever reads it. */
  pode_acessar: boolean;
}

export type AutomationActionType =
  'CRIAR_EXECUCAO' | 'ASSOCIAR_CLASSIFICACAO' | 'DESASSOCIAR_CLASSIFICACAO' | 'ATIVAR_ALVO' | 'INATIVAR_ALVO';

export type AutomationStatus =
  'PENDENTE' | 'PROCESSANDO' | 'AGUARDANDO_CONVERGENCIA' | 'CONCLUIDO' | 'FALHOU';

export interface AutomationOutcome {
  ordem: number;
  tipo: AutomationActionType;
  status: AutomationStatus;
  formulario_nome: string | null;
  classificacao_nome: string | null;
  execucao_relacionada: ExecutionRef | null;
  aguardando_convergencia: boolean;
  convergencia_liberada: boolean;
  retorno_nova_rodada: boolean;
  programacao: { data_programada: string; modo: string } | null;
  condicao: AutomationConditionOutcome | null;
}

/** The condition of an action, with what the answers held. */
export interface AutomationConditionOutcome {
  /** A finished sentence. */
  descricao: string;
  fonte?: 'PONTUACAO_FINAL' | 'RESPOSTA';
  operador?: string;
  pergunta_titulo?: string | null;
  pergunta_tipo?: string | null;
  valor_texto?: string | null;
  valor_numero?: number | null;
  valor_booleano?: boolean | null;
  valor_data?: string | null;
  valor_hora?: string | null;
  valor_observado?: unknown;
  opcao_titulo?: string | null;
  opcoes_observadas?: { titulo: string }[];
}
