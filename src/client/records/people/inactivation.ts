/** What still depends on somebody who is to leave a Portal. */

export interface Dependency {
  bloqueadora: boolean;
  quantidade?: number;
  /** The caller has no right to that area, so that neither numbers nor references are told. */
  detalhes_restritos?: boolean;
}

export interface InactivationReport {
  pode_inativar: boolean;
  /** Something is in the way of which the caller may not know. */
  pendencias_restritas: boolean;
  dependencias: {
    estrutura: Dependency;
    alvos: Dependency;
    execucoes: ExecutionDependencies;
    automacoes_formularios: AutomationDependencies;
    processos_planejados: ProcessDependencies;
  };
  /** Only for whoever asks for more references. */
  referencias_pagina?: ReferencePage;
}

export interface ExecutionDependencies extends Dependency {
  por_estado: Record<'PENDENTE' | 'EM_ANDAMENTO' | 'CORRECAO_SOLICITADA', Dependency>;
  /** Open reviews that the person has to decide. */
  revisor: Dependency;
  aguardando_revisao_como_executor: Dependency;
}

export interface AutomationDependencies extends Dependency {
  referencias: AutomationReference[];
  referencias_restantes: number;
  disparos_operacionais: number;
  somente_regularizacao_manual: boolean;
}

export interface ProcessDependencies extends Dependency {
  referencias: ProcessReference[];
  referencias_restantes: number;
  tratamento_administrativo_pendente: boolean;
}

/** CONFIGURACAO_ATIVA for an active setting, anything else for something under way. */
type ReferenceOrigin = 'CONFIGURACAO_ATIVA' | 'DESPACHO_OPERACIONAL';

export interface AutomationReference {
  formulario_codigo: string;
  formulario_nome: string;
  automacao: string;
  acao: string;
  origem: ReferenceOrigin;
}

export interface ProcessReference {
  processo_nome: string;
  formulario_codigo: string;
  formulario_nome: string;
  formulario_destino_codigo: string;
  formulario_destino_nome: string;
  etapa_nome: string;
  acao: string | null;
  origem: ReferenceOrigin;
}

export type ReferencePageOrigin = 'AUTOMACOES_FORMULARIOS' | 'PROCESSOS_AUTOMATIZADOS';

/** Origin and offset are those that were asked for. */
export interface ReferencePage {
  origem: ReferencePageOrigin;
  offset: number;
  referencias: (AutomationReference | ProcessReference)[];
  tem_mais: boolean;
  detalhes_restritos: boolean;
}
