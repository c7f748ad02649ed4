/**
 * Processes join stages that each use one form. The server tells a revision of a process as it keeps it; what follows
 * from the automation of single forms it tells as the picture that is drawn of either.
 */
import {
  asSent,
  choice,
  type Description,
  derived,
  flag,
  id,
  list,
  needed,
  number,
  optional,
  orNull,
  type Read,
  read,
  record,
  text,
  whole,
} from '../../text/data/door';

const processStage = record({
  id,
  nome: text(),
  formulario_id: text(),
  entrada: flag(),
  formulario_ativo: flag(true),
  formulario_excluido: flag(),
});
export type ProcessStage = Read<typeof processStage>;

/** Null in processes from before there were modes. Without a word of it nobody knows where the transition leads. */
const transitionMode = derived(asSent, (sent) =>
  sent === null ? null : read(optional(needed.choice(['NORMAL', 'RETORNO'])), sent),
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
  /** With the role CHEGADA it arrives where the group comes together. */
  convergencia: list(record({ grupo_id: text(), papel: text() })),
});
export type ProcessTransition = Read<typeof processTransition>;

const processTargetAction = record({
  id,
  etapa_origem_id: text(),
  ordem: number(),
  tipo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
});
export type ProcessTargetAction = Read<typeof processTargetAction>;

export const processRevisionGraph = record({
  processo: whole(record({ nome: text() })),
  revisao: whole(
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
  /** Stages that wait until all the executions before them are finished. */
  convergencias: list(record({ grupo_id: text(), etapa_destino_id: text() })),
  alertas: list(record({ codigo: text(), entidade_tipo: text(), entidade_id: text() })),
});
export type ProcessRevisionGraph = Read<typeof processRevisionGraph>;

/** Known only where forms are told with their automation: the picture of a process says nothing of it. */
const ofForms = <Value>(description: Description<Value>): Description<Value | undefined> => description;

const flowForm = record({ id: text(), codigo: text(), nome: text(), ativo: flag(true) });
export type FlowForm = Read<typeof flowForm>;

const flowStage = record({
  ...flowForm.members,
  id,
  automacao_id: text(),
  automacao_ativa: ofForms(flag()),
  is_raiz: flag(),
  /** It uses the form that was asked for. */
  is_selecionado: flag(),
  /** The column in which it stands, counted from 0. */
  nivel: number(),
  total_acoes: number(),
  total_acoes_criar_execucao: number(),
  total_acoes_alvo: number(),
  exige_revisao_superior: flag(),
  formulario_id: text(),
  /** How many stages use this form. */
  formulario_reuso: number(1),
});
export type FlowStage = Read<typeof flowStage>;

const flowAlert = record({
  tipo: text(),
  nivel: choice(['error', 'warning'], 'warning'),
  /** The stage that shows it, or empty. */
  formulario_id: text(),
  acao_id: text(),
  entidade_tipo: text(),
  entidade_id: text(),
  mensagem: text(),
});
export type FlowAlert = Read<typeof flowAlert>;

const flowOrigin = { origem_id: text(), origem_codigo: text(), origem_nome: text() };
/** Without a destination the connection leads nowhere. */
const flowEnds = { ...flowOrigin, destino_id: text(), destino_codigo: text(), destino_nome: text() };

const flowCondition = record({
  /** A finished sentence. */
  descricao: text(),
  operador_rotulo: text(),
  pergunta_titulo: text(),
  pergunta_tipo: text(),
});
export type FlowCondition = Read<typeof flowCondition>;

const flowDesignation = record({
  regra: text(),
  regra_rotulo: text(),
  usuario_id: text(),
  usuario_nome: text(),
  usuario_codigo: text(),
});
export type FlowDesignation = Read<typeof flowDesignation>;

const flowConnection = record({
  id,
  ...flowEnds,
  ordem: number(),
  tipo: text(),
  tipo_rotulo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
  anexar_pdf_origem: ofForms(flag()),
  aguardar_convergencia: flag(),
  /** It sends the work back, which is as it should be. */
  retornar_tarefa_anterior: flag(),
  convergencia_grupo_id: text(),
  convergencia_grupo_nome: text(),
  designado: ofForms(orNull(flowDesignation)),
  /** Null where it always leads on. */
  condicao: ofForms(orNull(flowCondition)),
  /** It closes a loop, by a return or by mistake. */
  is_ciclo: flag(),
  alertas: list(flowAlert),
});
export type FlowConnection = Read<typeof flowConnection>;

const flowTargetAction = record({
  id,
  ...flowOrigin,
  ordem: number(),
  tipo: text(),
  tipo_rotulo: text(),
  ativa: flag(true),
  automacao_ativa: flag(true),
  classificacao: orNull(record({ nome: needed.text })),
  condicao: ofForms(orNull(flowCondition)),
  alertas: list(flowAlert),
});
export type FlowTargetAction = Read<typeof flowTargetAction>;

const flowCycle = record({
  ...flowEnds,
  /** The connection that closes it. */
  acao_id: text(),
  caminho: list(needed.text),
  descricao: text(),
  /** RETORNO_TAREFA_ANTERIOR is as it should be. */
  tipo: text(),
  mensagem: text(),
});
export type FlowCycle = Read<typeof flowCycle>;

/** Stages, or forms, and what leads from one to the next. */
export const flowGraph = record({
  formulario_origem: whole(flowForm),
  formulario_selecionado: whole(flowForm),
  formularios_raiz: list(flowForm),
  modo: choice(['cadeia', 'local'], 'cadeia'),
  profundidade_maxima: number(),
  nos: list(flowStage),
  arestas: list(flowConnection),
  acoes_alvo: list(flowTargetAction),
  ciclos: list(flowCycle),
  alertas: list(flowAlert),
});
export type FlowGraph = Read<typeof flowGraph>;

/** A stage that uses a form. */
const formProcessLink = record({
  processo: whole(record({ id: text(), nome: text(), situacao: text() })),
  revisao: whole(record({ id: text() })),
  etapa: whole(record({ id: text() })),
});
export type FormProcessLink = Read<typeof formProcessLink>;

export const formProcessLinks = whole(
  record({
    pagina: whole(record({ total: optional(needed.number) })),
    totais: whole(record({ processos: number(), etapas: number() })),
    itens: list(formProcessLink),
  }),
);
export type FormProcessLinks = Read<typeof formProcessLinks>;
