/*
 * Summarizes a package and proposes records of the Portal that fit it, without changing anything.
 * The sections are flattened into one list of questions, from which options and rules are
 * totalled. The category, the classifications and the destination forms are all matched through
 * findActiveByName, which skips inactive records. The ids found are mere proposals: the import
 * works with the choices the user sends, by name for classifications and by the same ordem,
 * counted from 1, for other actions.
 */
import { ROUTINE_TEXT_COLLATOR } from '../../../../src/text/collation';
import type { Portal, Table } from '../../data/backendData';
import { findUnusedCode } from '../settings';
import type { FormPackage, PackedAction } from './content';

/** Shows what would be imported, and which records of this Portal match the names in the package. */
export function previewFormPackage(portal: Portal, { content, images }: FormPackage) {
  const { formulario, categoria, secoes, automacao, versao, visibilidade_tipo } = content;
  const questions = secoes.flatMap((section) => section.questions);
  const actions = automacao?.acoes ?? [];
  const total = (count: (question: (typeof questions)[number]) => number) =>
    questions.reduce((sum, question) => sum + count(question), 0);
  // The suggested code equals the original one if it is free here. Each classification name is
  // listed once, as one choice applies to all actions that carry it.
  return {
    codigoOrigem: formulario.codigo,
    codigoNovoSugerido: findUnusedCode(portal, formulario.codigo),
    pacote: { versaoFormato: versao },
    bloqueios: [],
    avisos: [],
    formulario: {
      nome: formulario.nome,
      descricao: formulario.descricao,
      configuracoes: { visibilidadeTipo: visibilidade_tipo },
      resumo: {
        totalSecoes: secoes.length,
        totalPerguntas: questions.length,
        totalOpcoes: total(({ options }) => options.length),
        totalRegras: total(({ rules }) => rules.length),
        totalAutomacoes: actions.length,
        totalAssets: images.size,
      },
    },
    dependencias: {
      categoria: findReference(portal.categorias_formularios, categoria),
      classificacoes: [...new Set(actions.flatMap(({ classificacao }) => classificacao ?? []))].map((name) =>
        findReference(portal.classificacoes, name),
      ),
      automacoes: actions.map((action, index) => ({ ordem: index + 1, ...previewAction(portal, action) })),
    },
  };
}

function previewAction(portal: Portal, { tipo, formulario_destino, designado_regra }: PackedAction) {
  // Matches by name alone; the code in the package isn't compared.
  const candidate = formulario_destino && findActiveByName(portal.formularios, formulario_destino.nome);
  return {
    tipo,
    ...(formulario_destino && { formularioSugerido: formulario_destino }),
    ...(candidate && { candidato: { id: candidate.id } }),
    ...(designado_regra && { designadoRegra: designado_regra }),
  };
}

function findActiveByName<Named extends { nome: string; ativo: boolean }>(
  records: Table<Named>,
  name: string,
) {
  // If several active records match, the first one in the table's order is taken.
  return [...records.values()].find(
    ({ nome, ativo }) => ativo && ROUTINE_TEXT_COLLATOR.compare(nome, name) === 0,
  );
}

function findReference(records: Table<{ id: string; nome: string; ativo: boolean }>, sugerida: string) {
  const found = findActiveByName(records, sugerida);
  return found ? { status: 'FOUND', id: found.id, sugerida } : { status: 'NOT_FOUND', sugerida };
}
