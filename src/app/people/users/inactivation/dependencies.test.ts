/*
 * Checks the sentences, links and reference texts derived from a deactivation report. Small
 * helpers describe single dependencies, and reportOf places them in a complete report where
 * everything else is free of blocks. A table then pairs each set of dependencies with the
 * summaries expected from it, and separate tests cover the links and the wording of a process
 * reference.
 */
import { expect, it } from 'vitest';
import type { Dependency, InactivationReport } from '../../../../client/records/people/inactivation';
import { DEFAULT_NOMENCLATURE } from '../../../core/vocabulary/nomenclature';
import { portalWords } from '../../../core/vocabulary/portalWords';
import { dependencyCategories, referenceText } from './dependencies';

const NONE: Dependency = { bloqueadora: false, quantidade: 0 };
const some = (quantidade: number): Dependency => ({ bloqueadora: true, quantidade });
/**
 * Blocks without giving a quantity, so the summary has to do without a number.
 */
const SECRET: Dependency = { bloqueadora: true, detalhes_restritos: true };

/**
 * Names only the parts that a case wants to block. In estados the position matters: the first
 * entry is for PENDENTE and the second for EM_ANDAMENTO.
 */
type Found = Partial<Record<'estrutura' | 'alvos' | 'revisor' | 'emRevisao' | 'automacoes', Dependency>> & {
  estados?: Dependency[];
};

/**
 * Nested defaults let a case give no states, one or both. With [some(1)], begun falls back to
 * NONE, and CORRECAO_SOLICITADA is NONE in each report.
 */
function reportOf({ estados: [pending = NONE, begun = NONE] = [], ...found }: Found): InactivationReport {
  // Spread into both automations and processes, as each carries its own list of references and a
  // count of the rest.
  const references = { referencias: [], referencias_restantes: 0 };
  return {
    pode_inativar: false,
    pendencias_restritas: false,
    dependencias: {
      estrutura: found.estrutura ?? NONE,
      alvos: found.alvos ?? NONE,
      execucoes: {
        ...NONE,
        por_estado: { PENDENTE: pending, EM_ANDAMENTO: begun, CORRECAO_SOLICITADA: NONE },
        revisor: found.revisor ?? NONE,
        aguardando_revisao_como_executor: found.emRevisao ?? NONE,
      },
      automacoes_formularios: {
        ...(found.automacoes ?? NONE),
        ...references,
        disparos_operacionais: 0,
        somente_regularizacao_manual: false,
      },
      processos_planejados: { ...NONE, ...references, tratamento_administrativo_pendente: false },
    },
  };
}

/**
 * Renames executions, so the cases show that the summaries use the Portal's own words and not the
 * default ones.
 */
const words = portalWords({
  ...DEFAULT_NOMENCLATURE,
  execucao: { ...DEFAULT_NOMENCLATURE.execucao, singular: 'Chamado', plural: 'Chamados' },
});

// The first case expects no category from an unblocked report, although pode_inativar is false.
// The next adds up the states: 2 pending and 1 begun give "3 Chamados", while a single one takes
// the singular form throughout the sentence.
it.each<[Found, string[]]>([
  [{}, []],
  [{ estados: [some(2), some(1)] }, ['3 Chamados operacionais precisam ser regularizados.']],
  [{ estados: [some(1)] }, ['1 Chamado operacional precisa ser regularizado.']],
  // what comes back from a review has no number of its own
  [{ emRevisao: some(4) }, ['Há revisões pendentes que precisam ser regularizadas.']],
  [{ revisor: some(1) }, ['1 revisão pendente precisa ser regularizada.']],
  [
    { estrutura: some(1), alvos: some(2) },
    [
      '1 vínculo estrutural com equipes ou funções operacionais ativas.',
      '2 Alvos com responsabilidades vigentes.',
    ],
  ],
  [
    { alvos: SECRET, automacoes: SECRET },
    [
      'Há responsabilidades vigentes em alvos que precisam ser regularizadas.',
      'Há dependências de automações que precisam ser regularizadas.',
    ],
  ],
])('%j: %j', (found, summaries) => {
  // toEqual compares whole arrays, so the order of the categories is checked along with their
  // text.
  expect(dependencyCategories(reportOf(found), words).map(({ summary }) => summary)).toEqual(summaries);
});

it('leads nobody to an area that is closed to them', () => {
  // The first report hides its details and the second gives a quantity; only the second is
  // expected to have a link.
  const [targets, teams] = [reportOf({ alvos: SECRET }), reportOf({ estrutura: some(1) })];
  expect(dependencyCategories(targets, words)[0]?.href).toBeUndefined();
  expect(dependencyCategories(teams, words)[0]?.href).toBe('/equipes');
});

it('says where in a process somebody is named', () => {
  const reference = {
    processo_nome: 'Reparo',
    formulario_codigo: 'R1',
    formulario_nome: 'Vistoria',
    formulario_destino_codigo: 'R2',
    formulario_destino_nome: 'Conferência',
    etapa_nome: '',
    acao: 'Criar',
    origem: 'CONFIGURACAO_ATIVA',
  } as const;
  // The empty etapa_nome must leave no gap or extra dash in the detail.
  expect(referenceText(reference)).toEqual({
    heading: 'Reparo',
    detail: 'R1 · Vistoria — Destino: R2 · Conferência — Criar',
    context: 'Configuração ativa',
  });
  // The form names decide: once both are "Vistoria", the destination is left out, even though the
  // codes R1 and R2 still differ.
  expect(referenceText({ ...reference, formulario_destino_nome: 'Vistoria' }).detail).toBe(
    'R1 · Vistoria — Criar',
  );
});
