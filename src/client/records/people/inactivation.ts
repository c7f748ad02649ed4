/** What still depends on somebody who is to leave a Portal. */
import { flag, type Infer, list, number, orDefaults, orNull, record, text } from '../../../text/data/schema';

const dependency = record({
  bloqueadora: flag(),
  quantidade: number(),
  /** The caller has no right to that area, so that neither numbers nor references are told. */
  detalhes_restritos: flag(),
});
export type Dependency = Infer<typeof dependency>;

/** A place that names the person: the automation of a form, or a stage of a process. */
const reference = record({
  processo_nome: text(),
  formulario_codigo: text(),
  formulario_nome: text(),
  formulario_destino_codigo: text(),
  formulario_destino_nome: text(),
  etapa_nome: text(),
  automacao: text(),
  acao: text(),
  /** CONFIGURACAO_ATIVA for an active setting, anything else for something under way. */
  origem: text(),
});
export type Reference = Infer<typeof reference>;

const referring = { ...dependency.members, referencias: list(reference), referencias_restantes: number() };

export type ReferencePageOrigin = 'AUTOMACOES_FORMULARIOS' | 'PROCESSOS_AUTOMATIZADOS';

const referencePage = record({
  /** As it was asked for, and so is the offset. */
  origem: text(),
  offset: number(null),
  referencias: list(reference),
  tem_mais: flag(),
  detalhes_restritos: flag(),
});
export type ReferencePage = Infer<typeof referencePage>;

export const inactivationReport = record({
  pode_inativar: flag(),
  /** Something is in the way of which the caller may not know. */
  pendencias_restritas: flag(),
  dependencias: orDefaults(
    record({
      estrutura: orDefaults(dependency),
      alvos: orDefaults(dependency),
      execucoes: orDefaults(
        record({
          ...dependency.members,
          por_estado: orDefaults(
            record({
              PENDENTE: orDefaults(dependency),
              EM_ANDAMENTO: orDefaults(dependency),
              CORRECAO_SOLICITADA: orDefaults(dependency),
            }),
          ),
          /** Open reviews that the person has to decide. */
          revisor: orDefaults(dependency),
          aguardando_revisao_como_executor: orDefaults(dependency),
        }),
      ),
      automacoes_formularios: orDefaults(
        record({ ...referring, disparos_operacionais: number(), somente_regularizacao_manual: flag() }),
      ),
      processos_planejados: orDefaults(record({ ...referring, tratamento_administrativo_pendente: flag() })),
    }),
  ),
  /** Only for whoever asks for more references. */
  referencias_pagina: orNull(referencePage),
});
export type InactivationReport = Infer<typeof inactivationReport>;
