/** Schemas for what still depends on a user who is to be deactivated in a Portal. */
import { flag, type Infer, list, number, orDefaults, orNull, record, text } from '../../../text/data/schema';

const dependency = record({
  bloqueadora: flag(),
  quantidade: number(),
  /** Whether numbers and references are missing, because the current user has no permission for that area. */
  detalhes_restritos: flag(),
});
export type Dependency = Infer<typeof dependency>;

/** A form's automation or a process step that names the user. */
const reference = record({
  processo_nome: text(),
  formulario_codigo: text(),
  formulario_nome: text(),
  formulario_destino_codigo: text(),
  formulario_destino_nome: text(),
  etapa_nome: text(),
  automacao: text(),
  acao: text(),
  /**
   * CONFIGURACAO_ATIVA if the user is named in an active setting, any other value if only in an automation that is
   * running.
   */
  origem: text(),
});
export type Reference = Infer<typeof reference>;

const referring = { ...dependency.members, referencias: list(reference), referencias_restantes: number() };

export type ReferencePageOrigin = 'AUTOMACOES_FORMULARIOS' | 'PROCESSOS_AUTOMATIZADOS';

const referencePage = record({
  /** `origem` and `offset` are those of the request. */
  origem: text(),
  offset: number(null),
  referencias: list(reference),
  tem_mais: flag(),
  detalhes_restritos: flag(),
});
export type ReferencePage = Infer<typeof referencePage>;

export const inactivationReport = record({
  pode_inativar: flag(),
  /** Whether something prevents the deactivation that the current user may not see. */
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
          /** Open reviews that the user has to decide. */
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
  /** Only set if more references were requested. */
  referencias_pagina: orNull(referencePage),
});
export type InactivationReport = Infer<typeof inactivationReport>;
