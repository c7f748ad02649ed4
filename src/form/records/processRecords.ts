/**
 * Processes connect stages that each use one form. The server sends a process as a `processRevisionGraph`, from which a
 * `flowGraph` is built to draw it; for the automation of single forms it sends the `flowGraph` itself.
 */
import {
  choice,
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  orNull,
  parse,
  record,
  required,
  type Schema,
  text,
  transform,
  unchecked,
} from '../../text/data/schema';

const processStage = record({
  id,
  nome: text(),
  formulario_id: text(),
  entrada: flag(),
  formulario_ativo: flag(true),
  formulario_excluido: flag(),
});
export type ProcessStage = Infer<typeof processStage>;

/**
 * Null in processes that were saved before transitions had modes. Undefined if missing or unknown, so that no direction
 * is assumed.
 */
const transitionMode = transform(unchecked, (sent) =>
  sent === null ? null : parse(optional(required.choice(['NORMAL', 'RETORNO'])), sent),
);

const processTransition = record({
  id,
  etapa_origem_id: text(),
  etapa_destino_id: text(),
  modo: transitionMode,
  ordem: number(),
  ativa: flag(true),
  automacao_ativa: flag(true),
  automacao_id: text(),
  /**
   * Convergence groups of the transition. With the role CHEGADA, the transition leads to the stage where the group
   * converges.
   */
  convergencia: list(record({ grupo_id: text(), papel: text() })),
});
export type ProcessTransition = Infer<typeof processTransition>;

const processTargetAction = record({
  id,
  etapa_origem_id: text(),
  ordem: number(),
  tipo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
});
export type ProcessTargetAction = Infer<typeof processTargetAction>;

export const processRevisionGraph = record({
  processo: orDefaults(record({ nome: text() })),
  revisao: orDefaults(
    record({
      entrada_etapa_id: text(),
      runtime_version: number(),
      vigente: flag(),
      estado: choice(['PUBLICADA', 'RASCUNHO'], 'RASCUNHO'),
    }),
  ),
  nos: list(processStage),
  arestas: list(processTransition),
  acoes_alvo: list(processTargetAction),
  /** Stages that wait until all preceding executions are finished. */
  convergencias: list(record({ grupo_id: text(), etapa_destino_id: text() })),
  alertas: list(record({ codigo: text(), entidade_tipo: text(), entidade_id: text() })),
});
export type ProcessRevisionGraph = Infer<typeof processRevisionGraph>;

/** Marks a member that only graphs of single forms have, not those of processes. */
const markAsOnlyInFormGraphs = <Value>(description: Schema<Value>): Schema<Value | undefined> => description;

const flowForm = record({ id: text(), codigo: text(), nome: text(), ativo: flag(true) });
export type FlowForm = Infer<typeof flowForm>;

const flowStage = record({
  ...flowForm.members,
  id,
  automacao_id: text(),
  automacao_ativa: markAsOnlyInFormGraphs(flag()),
  is_raiz: flag(),
  /** The stage uses the form for which the graph was requested. */
  is_selecionado: flag(),
  /** Column in which the stage is drawn, from 0. */
  nivel: number(),
  total_acoes: number(),
  total_acoes_criar_execucao: number(),
  total_acoes_alvo: number(),
  exige_revisao_superior: flag(),
  formulario_id: text(),
  /** Number of stages that use this form. */
  formulario_reuso: number(1),
});
export type FlowStage = Infer<typeof flowStage>;

const flowAlert = record({
  tipo: text(),
  nivel: choice(['error', 'warning'], 'warning'),
  /** Id of the stage that shows the alert, or empty. */
  formulario_id: text(),
  acao_id: text(),
  entidade_tipo: text(),
  entidade_id: text(),
  mensagem: text(),
});
export type FlowAlert = Infer<typeof flowAlert>;

const flowOrigin = { origem_id: text(), origem_codigo: text(), origem_nome: text() };
/** Origin and destination of a connection. A connection without a destination leads nowhere. */
const flowEnds = { ...flowOrigin, destino_id: text(), destino_codigo: text(), destino_nome: text() };

const flowCondition = record({
  /** The condition as a complete sentence. */
  descricao: text(),
  operador_rotulo: text(),
  pergunta_titulo: text(),
  pergunta_tipo: text(),
});
export type FlowCondition = Infer<typeof flowCondition>;

const flowDesignation = record({
  regra: text(),
  regra_rotulo: text(),
  usuario_id: text(),
  usuario_nome: text(),
  usuario_codigo: text(),
});
export type FlowDesignation = Infer<typeof flowDesignation>;

const flowConnection = record({
  id,
  ...flowEnds,
  ordem: number(),
  tipo: text(),
  tipo_rotulo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
  anexar_pdf_origem: markAsOnlyInFormGraphs(flag()),
  aguardar_convergencia: flag(),
  /** The connection returns the work to an earlier stage on purpose. */
  retornar_tarefa_anterior: flag(),
  convergencia_grupo_id: text(),
  convergencia_grupo_nome: text(),
  designado: markAsOnlyInFormGraphs(orNull(flowDesignation)),
  /** Null if the connection always applies. */
  condicao: markAsOnlyInFormGraphs(orNull(flowCondition)),
  /** The connection closes a loop, on purpose or by mistake. */
  is_ciclo: flag(),
  alertas: list(flowAlert),
});
export type FlowConnection = Infer<typeof flowConnection>;

const flowTargetAction = record({
  id,
  ...flowOrigin,
  ordem: number(),
  tipo: text(),
  tipo_rotulo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
  classificacao: orNull(record({ nome: required.text })),
  condicao: markAsOnlyInFormGraphs(orNull(flowCondition)),
  alertas: list(flowAlert),
});
export type FlowTargetAction = Infer<typeof flowTargetAction>;

const flowCycle = record({
  ...flowEnds,
  /** Connection that closes the loop. */
  acao_id: text(),
  caminho: list(required.text),
  descricao: text(),
  /** RETORNO_TAREFA_ANTERIOR is a loop on purpose. */
  tipo: text(),
  mensagem: text(),
});
export type FlowCycle = Infer<typeof flowCycle>;

/** Graph of stages or forms, and the connections between them. */
export const flowGraph = record({
  formulario_origem: orDefaults(flowForm),
  formulario_selecionado: orDefaults(flowForm),
  formularios_raiz: list(flowForm),
  modo: choice(['cadeia', 'local'], 'cadeia'),
  profundidade_maxima: number(),
  nos: list(flowStage),
  arestas: list(flowConnection),
  acoes_alvo: list(flowTargetAction),
  ciclos: list(flowCycle),
  alertas: list(flowAlert),
});
export type FlowGraph = Infer<typeof flowGraph>;

/** A process stage that uses a given form. */
const formProcessLink = record({
  processo: orDefaults(record({ id: text(), nome: text(), situacao: text() })),
  revisao: orDefaults(record({ id: text() })),
  etapa: orDefaults(record({ id: text() })),
});
export type FormProcessLink = Infer<typeof formProcessLink>;

export const formProcessLinks = orDefaults(
  record({
    pagina: orDefaults(record({ total: optional(required.number) })),
    totais: orDefaults(record({ processos: number(), etapas: number() })),
    itens: list(formProcessLink),
  }),
);
export type FormProcessLinks = Infer<typeof formProcessLinks>;
