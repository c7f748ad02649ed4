/**
 * Labels of the permissions in the Portal's vocabulary, in the groups and order in which profiles show them. The server
 * decides which permissions a Portal may grant. For codes that are missing here, the server's description is shown.
 */
import { inflect, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

/**
 * One heading with its permissions. `groupPermissions` walks the keys of `labels` to get the
 * display order, so moving an entry in the literal moves its checkbox in the dialog.
 */
export interface CatalogueGroup {
  /**
   * Also the key by which groups are merged: two groups with the same name become one section. A
   * value in `areas` has to match a name here exactly to add its codes to that section; any other
   * text opens a further section at the end.
   */
  name: string;
  /** Permission labels by code, in display order. */
  labels: Readonly<Record<string, string>>;
}

/**
 * Everything the dialog needs to arrange and name permissions. `groupPermissions` reads `groups`
 * and `areas`, `createPermissionNameGetter` reads `groups` and `legacyLabels`, and `explanations`
 * goes to the accordion as it is. Being listed here doesn't make a permission selectable: a code
 * is shown only if the server offers it and `isLegacyPermission` doesn't exclude it.
 */
export interface PermissionCatalogue {
  /**
   * Groups without an offered code are left out of the display. Each code belongs in one group
   * only, as a code listed in two would get a checkbox in both. If a code is in `legacyLabels`
   * too, the label given here wins, because the name getter enters the group labels last.
   */
  groups: readonly CatalogueGroup[];
  /** Labels of codes that are no longer offered. Profiles may still have them, and other permissions depend on them. */
  legacyLabels: Readonly<Record<string, string>>;
  /** Tooltips for labels that need one. */
  explanations: Readonly<Partial<Record<string, string>>>;
  /** Groups for codes that are missing in `groups`, by the first word of the code. */
  areas: Readonly<Partial<Record<string, string>>>;
}

/**
 * Builds the catalogue for one Portal's vocabulary. It is a pure function that creates new objects
 * on each call, so the hook memoises it by `words`. To add a permission, put its code in a group;
 * if its first word is new, an entry in `areas` also gives later codes of that area a home. To
 * retire one, move its label to `legacyLabels` and add the code to `LEGACY_CODES` in
 * `permissionSelection`, since that set, not the label, keeps it out of the dialog and preserves
 * it on saving.
 */
export function permissionCatalogue(words: PortalWords): PermissionCatalogue {
  // These forms stand in the middle of a label, after a verb: a Portal that calls its targets
  // "Pontos de Venda" gets "Criar pontos de venda". The singular and the plural of a word are
  // separate entries, since labels such as "Criar execução" and "Cancelar execuções" need both.
  const { targets, classifications, forms, execution, executions, review, reviews, Routine } = words;
  // The capitalised plurals serve as headings, so the same Portal gets the group "Pontos de
  // venda". The constant is used both as the group's name and as the value in `areas`, which keeps
  // the two equal: an unlisted `LOCAIS_NOVO` thus joins the listed `LOCAIS_CRIAR`.
  const Targets = capitalizeWord(words.Targets);
  // Its area is keyed `TIPOS`, not `TIPOS_LOCAIS`, because the lookup takes only the text before
  // the first underscore: `TIPOS_LOCAIS_CRIAR` gives `TIPOS`.
  const Classifications = capitalizeWord(words.Classifications);
  const Forms = capitalizeWord(words.Forms);
  // A Portal may choose a word that equals a fixed heading, such as "Processos". Both groups then
  // appear as one section, at the place of the group that comes first here, with the codes of
  // "Processos" before those of executions.
  const Executions = capitalizeWord(words.Executions);
  // The area of reviews applies only to codes without a label in any group.
  // `REVISOES_MOTIVOS_GERENCIAR` begins with the same word but stays under "Configurações", where
  // it is listed.
  const Reviews = capitalizeWord(words.Reviews);
  // Words that must agree with a configurable noun go through `inflect` or `phrase`, since a
  // Portal may replace a feminine noun by a masculine one: "As execuções do Portal" becomes "Os
  // chamados do Portal". Words like "pendentes" are the same in both genders and stay literal.
  // These labels are shown unchanged, including "do Portal"; only the server's descriptions have
  // such mentions removed.
  return {
    groups: [
      {
        name: 'Dashboard',
        labels: {
          DASHBOARD_VISUALIZAR: 'Visualizar Dashboard executivo',
          ATIVIDADES_VISUALIZAR: `Visualizar ${Routine}`,
        },
      },
      {
        name: 'Estrutura',
        labels: {
          EQUIPES_CRIAR: 'Criar nós da Estrutura Operacional',
          EQUIPES_DESVINCULAR_USUARIOS: 'Desvincular usuários da Estrutura Operacional',
          EQUIPES_EDITAR: 'Editar nós da Estrutura Operacional',
          EQUIPES_EXCLUIR: 'Inativar nós da Estrutura Operacional',
          EQUIPES_VINCULAR_USUARIOS: 'Vincular usuários à Estrutura Operacional',
          EQUIPES_VISUALIZAR: 'Visualizar Estrutura Operacional',
        },
      },
      {
        name: Targets,
        labels: {
          LOCAIS_CRIAR: `Criar ${targets}`,
          LOCAIS_EDITAR: `Editar ${targets}`,
          LOCAIS_EXCLUIR: `Inativar ${targets}`,
          LOCAIS_EXPORTAR: `Exportar ${targets}`,
          LOCAIS_IMPORTAR: `Importar ${targets}`,
          LOCAIS_VISUALIZAR: `Visualizar ${targets}`,
          ALVOS_VISUALIZAR_SEM_RESPONSAVEL: 'Visualizar Alvos sem responsáveis',
        },
      },
      {
        name: Classifications,
        labels: {
          TIPOS_LOCAIS_CRIAR: `Criar ${classifications}`,
          TIPOS_LOCAIS_EDITAR: `Editar ${classifications}`,
          TIPOS_LOCAIS_EXCLUIR: `Inativar ${classifications}`,
          TIPOS_LOCAIS_VISUALIZAR: `Visualizar ${classifications}`,
        },
      },
      {
        name: Forms,
        labels: {
          FORMULARIOS_CRIAR: `Criar ${forms}`,
          FORMULARIOS_EDITAR: `Editar ${forms}`,
          FORMULARIOS_EXCLUIR: `Inativar ${forms}`,
          FORMULARIOS_PUBLICAR: `Gerenciar disponibilidade de ${forms}`,
          FORMULARIOS_ONDE_USAR_GERENCIAR: `Gerenciar onde usar ${forms}`,
          FORMULARIOS_IMPORTAR_EXPORTAR: `Importar e exportar ${forms}`,
          FORMULARIOS_AUTOMACOES_GERENCIAR: `Gerenciar automações após finalização de ${forms}`,
          FORMULARIOS_VISUALIZAR: `Visualizar ${forms}`,
        },
      },
      {
        name: 'Processos',
        labels: {
          PROCESSOS_VISUALIZAR: 'Visualizar Processos',
          PROCESSOS_CRIAR: 'Criar Processos e rascunhos',
          PROCESSOS_EDITAR: 'Editar Processos e rascunhos',
        },
      },
      {
        name: Executions,
        labels: {
          EXECUCOES_CRIAR_INDIVIDUAL: `Criar ${execution}`,
          EXECUCOES_CRIAR_LOTE: `Criar ${executions} em lote`,
          EXECUCOES_IMPORTAR: `Importar ${executions} por planilha`,
          EXECUCOES_ALTERAR: `Alterar ${executions}`,
          EXECUCOES_CANCELAR: `Cancelar ${executions}`,
          EXECUCOES_EXPORTAR: `Exportar ${executions}`,
          EXECUCOES_FINALIZAR: `Finalizar ${executions}`,
          EXECUCOES_INICIAR: `Iniciar ${executions}`,
          EXECUCOES_RESPONDER: `Responder ${executions}`,
          EXECUCOES_VISUALIZAR: `Visualizar ${executions}`,
          EXECUCOES_VISUALIZAR_AGUARDANDO_REVISAO: 'Visualizar somente aguardando revisão',
          EXECUCOES_VISUALIZAR_CANCELADAS: `Visualizar somente ${inflect('canceladas', executions)}`,
          EXECUCOES_VISUALIZAR_CORRECAO_SOLICITADA: 'Visualizar somente correções solicitadas',
          EXECUCOES_VISUALIZAR_EM_ANDAMENTO: 'Visualizar somente em andamento',
          EXECUCOES_VISUALIZAR_FINALIZADAS: `Visualizar somente ${inflect('finalizadas', executions)}`,
          EXECUCOES_VISUALIZAR_PENDENTES: 'Visualizar somente pendentes',
          EXECUCOES_VISUALIZAR_REPROVADAS: `Visualizar somente ${inflect('reprovadas', executions)}`,
        },
      },
      {
        name: 'Mídias',
        labels: {
          MIDIAS_VISUALIZAR: 'Visualizar e baixar mídias',
          MIDIAS_GERENCIAR: 'Enviar e excluir mídias',
        },
      },
      {
        name: Reviews,
        labels: {
          REVISOES_ALTERAR: `Alterar ${reviews}`,
          REVISOES_FINALIZAR: `Finalizar ${reviews}`,
          REVISOES_REATRIBUIR: `Alterar revisor de ${reviews}`,
          REVISOES_EXPORTAR: `Exportar ${reviews}`,
          REVISOES_VISUALIZAR_PENDENTES: 'Visualizar somente pendentes',
          REVISOES_VISUALIZAR_EM_ANALISE: 'Visualizar somente em análise',
          REVISOES_VISUALIZAR_APROVADAS: `Visualizar somente ${inflect('aprovadas', reviews)}`,
          REVISOES_VISUALIZAR_REPROVADAS: `Visualizar somente ${inflect('reprovadas', reviews)}`,
          REVISOES_VISUALIZAR_AJUSTE_SOLICITADO: 'Visualizar somente correções solicitadas',
          REVISOES_VISUALIZAR_CANCELADAS: `Visualizar somente ${inflect('canceladas', reviews)}`,
        },
      },
      { name: 'Sincronização', labels: { SYNC_EXECUTAR: 'Executar sincronização incremental' } },
      {
        name: 'Usuários',
        labels: {
          USUARIOS_CRIAR: 'Criar usuários na empresa',
          USUARIOS_EDITAR: 'Editar usuários',
          USUARIOS_INATIVAR: 'Inativar usuários',
          USUARIOS_VISUALIZAR: 'Visualizar usuários',
        },
      },
      { name: 'BI', labels: { BI_VISUALIZAR: 'Visualizar indicadores e painéis de BI' } },
      {
        name: 'Perfis',
        labels: {
          PERFIS_ATRIBUIR: 'Atribuir perfis aos usuários',
          PERFIS_CRIAR: 'Criar perfis operacionais',
          PERFIS_EDITAR: 'Editar perfis e permissões',
          PERFIS_EXCLUIR: 'Inativar perfis operacionais',
          PERFIS_VISUALIZAR: 'Visualizar perfis operacionais',
        },
      },
      {
        name: 'Configurações',
        labels: {
          NOMENCLATURAS_GERENCIAR: 'Gerenciar nomenclaturas',
          PORTAL_IDENTIDADE_VISUAL_GERENCIAR: 'Gerenciar identidade visual do Portal',
          REVISOES_MOTIVOS_GERENCIAR: `Gerenciar motivos de ${review}`,
          AUDITORIA_VISUALIZAR: 'Visualizar eventos de auditoria',
        },
      },
      {
        name: 'Segurança',
        labels: {
          SESSOES_GERENCIAR: 'Gerenciar sessões dos usuários',
          POLITICAS_SEGURANCA_GERENCIAR: 'Gerenciar políticas de segurança do Portal',
        },
      },
    ],
    legacyLabels: {
      LOCAIS_GERENCIAR: `Acesso total ao módulo ${Targets}`,
      FORMULARIOS_GERENCIAR: `Gerenciar ${forms} e sua estrutura`,
      EXECUCOES_CRIAR: `Criar ${executions}`,
      EXECUCOES_GERENCIAR_REVISOES: `Gerenciar ${reviews} de ${executions} após a finalização`,
      EXECUCOES_REVISAR: `Revisar ${executions} ${inflect('finalizadas', executions)} pendentes de ${review}`,
      EXECUCOES_ESCOPO_PROPRIAS: `Somente ${phrase('as', executions)} do usuário`,
      EXECUCOES_ESCOPO_EQUIPE: 'Visualizar seus dados e de seus subordinados',
      EXECUCOES_ESCOPO_TODAS: `${phrase('As', executions)} do Portal`,
      REVISOES_ESCOPO_PROPRIAS: `Somente ${phrase('as', reviews)} do usuário`,
      REVISOES_ESCOPO_EQUIPE: 'Visualizar seus dados e de seus subordinados',
      REVISOES_ESCOPO_TODAS: `${phrase('As', reviews)} do Portal`,
      USUARIOS_EXCLUIR: 'Inativar usuários',
      USUARIOS_GERENCIAR: 'Gerenciar usuários',
    },
    explanations: {
      POLITICAS_SEGURANCA_GERENCIAR:
        'Permite configurar as políticas de segurança do Portal (senhas, proteção de login, duração e limites de sessões) dentro dos limites da Plataforma.',
      ATIVIDADES_VISUALIZAR: `Permite acessar a área operacional (${Routine}) com suas pendências de execução e revisão.`,
      NOMENCLATURAS_GERENCIAR: `Permite configurar os nomes exibidos neste portal, como ${Targets}, ${Classifications}, ${capitalizeWord(words.MainResponsible)} e ${capitalizeWord(words.SupportResponsible)}.`,
      REVISOES_MOTIVOS_GERENCIAR: `Permite cadastrar, editar, ordenar e inativar os motivos padronizados para decisões de ${review}.`,
      REVISOES_REATRIBUIR: `Permite alterar o revisor responsável por ${phrase('uma', review)} dentro do escopo permitido.`,
    },
    areas: {
      DASHBOARD: 'Dashboard',
      ATIVIDADES: 'Dashboard',
      BI: 'BI',
      PERFIS: 'Perfis',
      USUARIOS: 'Usuários',
      EQUIPES: 'Estrutura',
      LOCAIS: Targets,
      TIPOS: Classifications,
      FORMULARIOS: Forms,
      PROCESSOS: 'Processos',
      EXECUCOES: Executions,
      REVISOES: Reviews,
      MIDIAS: 'Mídias',
      SYNC: 'Sincronização',
    },
  };
}
