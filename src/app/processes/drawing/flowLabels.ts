/** Labels of a process diagram, with the Portal's own terms. */
import type { FlowConnection, FlowDesignation, FlowTargetAction } from '../../../form/records/processRecords';
import { phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';

/** Replaces the default terms in the server's labels with those of the Portal. */
const replaceDefaultTerms = (text: string, words: Partial<Record<string, string>>) =>
  text.replace(/\p{L}+/gu, (word) => words[word] ?? word);

/**
 * The return flag wins over the type. A missing label falls back to the text for creating an
 * execution, so the result is never empty.
 */
export function actionLabel(connection: FlowConnection, words: PortalWords): string {
  const { retornar_tarefa_anterior, destino_nome, tipo, tipo_rotulo } = connection;
  if (retornar_tarefa_anterior) return `Retornar para ${destino_nome || words.execution}`;
  if (tipo === 'CRIAR_EXECUCAO' || !tipo_rotulo) return `Criar ${words.execution}`;
  return replaceDefaultTerms(tipo_rotulo, {
    Execuções: words.Executions,
    execuções: words.executions,
    Execução: words.Execution,
    execução: words.execution,
  });
}

export function targetActionLabel({ tipo, tipo_rotulo }: FlowTargetAction, words: PortalWords): string {
  const { Target, target, Classification, classification } = words;
  // Known types get a fixed text, whatever label the server sent with them.
  const known: Partial<Record<string, string>> = {
    ATIVAR_ALVO: `Ativar ${target}`,
    INATIVAR_ALVO: `Inativar ${target}`,
    ASSOCIAR_CLASSIFICACAO: `Associar ${classification}`,
    DESASSOCIAR_CLASSIFICACAO: `Desassociar ${classification}`,
  };
  const rewordings = {
    Alvo: Target,
    alvo: target,
    Classificação: Classification,
    classificação: classification,
  };
  // `||` rather than `??`, because a missing label arrives here as an empty string, which must
  // give way to the type.
  return known[tipo] ?? (replaceDefaultTerms(tipo_rotulo, rewordings) || tipo);
}

export function assigneeRuleLabel(designation: FlowDesignation, words: PortalWords): string {
  const { regra, regra_rotulo } = designation;
  // The preposition has to agree with the Portal's own noun, as in "da loja", so it can't be
  // copied from the server's label.
  const ofTarget = phrase('da', words.target);
  if (regra === 'RESPONSAVEL_PRINCIPAL_ALVO') return `${words.MainResponsible} ${ofTarget}`;
  if (regra === 'RESPONSAVEL_APOIO_ALVO') return `${words.SupportResponsible} ${ofTarget}`;
  if (!regra_rotulo) return regra;
  // Runs before the single word is replaced: otherwise "do Alvo" would become "do Loja" and no
  // longer match. The lookarounds stand in for `\b`, which doesn't count accented letters as part
  // of a word. The function inserts the term literally, even if it contains a `$`.
  const label = regra_rotulo.replace(/(?<!\p{L})do alvo(?!\p{L})/giu, () => ofTarget);
  return replaceDefaultTerms(label, { Alvo: words.Target });
}

/** Label of a condition, short enough for a line. */
export function conditionShortLabel({ condicao }: FlowConnection): string {
  if (!condicao) return '';
  // The question's title takes precedence over the description; one of only spaces counts as
  // empty.
  const title = condicao.pergunta_titulo.trim();
  if (title) {
    // Tested first, so a title that also matches the next pattern still gets this label.
    if (/reavaliação|rejeição/i.test(title)) return 'Reavaliação';
    if (/firmware|intertravamento|carga/i.test(title)) return 'Falha em Carga';
    return truncateLabel(title);
  }
  // Strips the frame around the answer: "Resposta 'Aprovado' = Sim" becomes "Aprovado". Other
  // comparisons keep their ending, as it carries meaning.
  const answer = condicao.descricao
    .trim()
    .replace(/^resposta\s+['"]?/i, '')
    .replace(/['"]?\s*=\s*sim(?!\p{L})/iu, '');
  // A description such as "Resposta = Sim" leaves nothing after stripping, hence the fallback.
  return truncateLabel(answer.trim()) || 'Condicional';
}

/**
 * A text of 18 characters stays whole; one of 19 becomes 16 and an ellipsis.
 */
const truncateLabel = (text: string) => (text.length > 18 ? `${text.slice(0, 16)}…` : text);

/** Short name of a connection back to an earlier stage, such as "R1". */
export const formatReturnConnectionNumber = (lane: number) => `R${lane + 1}`;

export function getConnectionLabel(connection: FlowConnection, words: PortalWords, lane?: number): string {
  const { is_ciclo, retornar_tarefa_anterior, origem_id, destino_id, condicao } = connection;
  // Comes before the loop check, because a permitted return can carry `is_ciclo` too and would
  // otherwise be labelled as forbidden.
  if (retornar_tarefa_anterior) {
    const reason = condicao ? `⚡ ${conditionShortLabel(connection)}` : '↺ Retorno';
    // Compared with `undefined`, as lane 0 is valid and reads "R1".
    return lane === undefined ? reason : `[${formatReturnConnectionNumber(lane)}] ${reason}`;
  }
  if (is_ciclo) return origem_id === destino_id ? '↺ Auto-ciclo' : '\u26a0\ufe0f Ciclo não autorizado';
  return condicao ? '⚡ Condição' : actionLabel(connection, words);
}

/** Estimates the width in pixels: good enough for the layout, and faster than measuring. */
export const estimateLabelWidth = (text: string) =>
  Math.min(340, Math.max(104, Math.ceil(text.length * 6.4) + 28));
