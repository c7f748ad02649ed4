/** Figures for each team, target, form and user, those with the most executions first. */
import type {
  EvidenceFigures,
  ExecutiveSummary,
  FormFigures,
  TargetFigures,
  TeamFigures,
  UserFigures,
} from '../../../../src/client/records/figures/views';
import { groupBy } from '../../../../src/text/data/groupBy';
import { findPortalLink } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import {
  averageScore,
  completionRate,
  countEvidence,
  countWithStatus,
  distinctIdsOfStarted,
  filterExecutions,
  type Query,
} from './counting';

/**
 * The rate and the average are null, not 0, if the query selects no executions. With 4 executions,
 * of which 3 are finished, taxa_conclusao is 0.75. The average ignores executions without a score
 * and is also null if none has one.
 */
export function executiveSummary(portal: Portal, query: Query): ExecutiveSummary {
  const executions = filterExecutions(portal, query);
  return {
    execucoes_total: executions.length,
    execucoes_finalizadas: countWithStatus(executions, 'FINALIZADA'),
    execucoes_pendentes: countWithStatus(executions, 'PENDENTE'),
    taxa_conclusao: completionRate(executions),
    nota_media: averageScore(executions),
    evidencias_registradas: countEvidence(executions),
  };
}

/**
 * Supplies only the row; figuresPerGroup selects, groups and sorts. The name comes from the
 * Portal's own table, not from the copy in the execution records.
 */
export const teamFigures = (portal: Portal, query: Query) =>
  figuresPerGroup(portal, query, 'equipe_id', (id, executions): TeamFigures | undefined => {
    const team = portal.equipes.get(id);
    // If the id has no entry in the table, this gives undefined, and figuresPerGroup then leaves
    // the group out. The other views rely on the same rule.
    return (
      team && {
        equipe_id: id,
        equipe_nome: team.nome,
        caminho_hierarquico: teamPath(portal, id),
        execucoes_total: executions.length,
        taxa_conclusao: completionRate(executions),
        nota_media: averageScore(executions),
      }
    );
  });

/**
 * Walks from the team up to its topmost ancestor and puts each name in front of those found
 * before: team C under B under A gives "A > B > C".
 */
function teamPath(portal: Portal, id: string): string {
  const names: string[] = [];
  // Ends at the first team whose parent isn't in the table. The links to parents must therefore
  // form a tree, without loops.
  for (let team = portal.equipes.get(id); team; team = portal.equipes.get(team.equipe_pai_id ?? '')) {
    names.unshift(team.nome);
  }
  return names.join(' > ');
}

export const targetFigures = (portal: Portal, query: Query) =>
  figuresPerGroup(portal, query, 'alvo_id', (id, executions): TargetFigures | undefined => {
    const target = portal.alvos.get(id);
    return (
      target && {
        alvo_id: id,
        alvo_nome: target.nome,
        alvo_codigo: target.codigo_externo,
        alvo_cidade: target.cidade,
        alvo_estado: target.estado,
        execucoes_total: executions.length,
        evidencias_registradas: countEvidence(executions),
        nota_media: averageScore(executions),
      }
    );
  });

/**
 * execucoes_total counts all selected executions of the form, but alvos_executados only the
 * different targets of started ones. With 3 started executions at one target and 1 not yet started
 * at another, they are 4 and 1.
 */
export const formFigures = (portal: Portal, query: Query) =>
  figuresPerGroup(portal, query, 'formulario_id', (id, executions): FormFigures | undefined => {
    const form = portal.formularios.get(id);
    return (
      form && {
        formulario_id: id,
        formulario_nome: form.nome,
        execucoes_total: executions.length,
        alvos_executados: distinctIdsOfStarted(executions, 'alvo_id').size,
        nota_media: averageScore(executions),
      }
    );
  });

/**
 * Needs the whole backend data besides the Portal, because accounts are kept outside the Portals.
 * The profiles and teams shown are those of the account's link to this Portal.
 */
export const userFigures = (data: BackendData, portal: Portal, query: Query) =>
  figuresPerGroup(portal, query, 'usuario_id', (id, executions): UserFigures | undefined => {
    const account = data.accounts.get(id);
    const link = account && findPortalLink(account, portal);
    // Joins the names that belong to the ids and skips ids without an entry in the table. If no
    // name remains, or the account has no link to the Portal, the result is null instead of an
    // empty text.
    const namesIn = (table: Portal['equipes'] | Portal['perfis'], ids: string[] = []) =>
      ids.flatMap((each) => table.get(each)?.nome ?? []).join(', ') || null;
    return (
      account && {
        usuario_id: id,
        usuario_nome: account.nome,
        usuario_email: account.email,
        papel_portal: namesIn(portal.perfis, link?.perfil_ids),
        equipes_vinculadas: namesIn(
          portal.equipes,
          link?.equipes.map(({ equipe_id }) => equipe_id),
        ),
        execucoes_total: executions.length,
        evidencias_registradas: countEvidence(executions),
        taxa_conclusao: completionRate(executions),
      }
    );
  });

/**
 * The common path of the views for teams, targets, forms and users: it filters the executions,
 * groups them by one id, and lets rowOf turn each group into a row.
 */
function figuresPerGroup<Row>(
  portal: Portal,
  query: Query,
  key: 'equipe_id' | 'alvo_id' | 'formulario_id' | 'usuario_id',
  rowOf: (id: string, executions: Execution[]) => Row | undefined,
): Row[] {
  // Sorts before the rows are built, while the size of each group is still known, as Row can be of
  // any shape. Groups of equal size keep their order. Executions without the id, and groups for
  // which rowOf returns nothing, yield no row.
  return [...groupBy(filterExecutions(portal, query), ({ record }) => record[key])]
    .sort(([, a], [, b]) => b.length - a.length)
    .flatMap(([id, executions]) => (id && rowOf(id, executions)) || []);
}

/** One row for each execution with evidence, those with the most evidence first. */
export const evidenceFigures = (portal: Portal, query: Query): EvidenceFigures[] =>
  filterExecutions(portal, query)
    .filter(({ midias }) => midias.length > 0)
    .sort((a, b) => b.midias.length - a.midias.length)
    .map(({ record, midias }) => ({
      execucao_id: record.id,
      execucao_status: record.status,
      alvo_nome: record.alvo_nome,
      formulario_nome: record.formulario_nome,
      usuario_nome: record.usuario_nome,
      equipe_nome: record.equipe_nome,
      tipos_midia: [...new Set(midias.map(({ tipo }) => tipo))].join(', '),
      evidencias_total: midias.length,
      evidencias_com_pergunta: midias.filter(({ resposta_id }) => resposta_id).length,
      ultima_evidencia_em:
        midias
          .map(({ created_at }) => created_at)
          .sort()
          .at(-1) ?? null,
      execucao_finalizada_em: record.finalizado_em,
      execucao_iniciada_em: record.iniciado_em,
      execucao_criada_em: record.created_at,
    }));
