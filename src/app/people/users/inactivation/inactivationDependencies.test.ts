/*
 * Checks which reasons block a deactivation, how they are worded and where they link. Each case
 * gives only the dependencies it is about; parsing them with the client's schema turns them into a
 * report, which is then listed with the Portal's words. The last test covers the text for one
 * reference of an automated process.
 */
import { expect, it } from 'vitest';
import { type InactivationReport, inactivationReport } from '../../../../client/records/people/inactivation';
import { parse } from '../../../../text/data/schema';
import { toPortalWords } from '../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../core/vocabulary/vocabulary';
import { listInactivationDependencies, referenceText } from './inactivationDependencies';

const some = (quantidade: number) => ({ bloqueadora: true, quantidade });
/**
 * Has no quantity, unlike some(), so these cases expect a general sentence instead of a count.
 */
const SECRET = { bloqueadora: true, detalhes_restritos: true };

/**
 * Going through the schema means that the cases depend on how it fills in omitted parts, here
 * everything besides the given dependencies. The cast only informs the compiler and checks nothing
 * at run time.
 */
const reportOf = (dependencias: object) => parse(inactivationReport, { dependencias }) as InactivationReport;

/**
 * Replaces just the singular and plural for executions. The other words keep their defaults, such
 * as "Alvos" in the expected texts.
 */
const words = toPortalWords({
  ...DEFAULT_VOCABULARY,
  execucao: { ...DEFAULT_VOCABULARY.execucao, singular: 'Chamado', plural: 'Chamados' },
});

// Quantities are summed across states before the wording is chosen: 2 and 1 give the plural with
// 3, while a lone 1 gives the singular. Where two categories are expected, their order counts as
// well.
it.each<[object, string[]]>([
  [{}, []],
  [
    { execucoes: { por_estado: { PENDENTE: some(2), EM_ANDAMENTO: some(1) } } },
    ['3 Chamados operacionais precisam ser regularizados.'],
  ],
  [{ execucoes: { por_estado: { PENDENTE: some(1) } } }, ['1 Chamado operacional precisa ser regularizado.']],
  // the user's own executions that await review aren't counted
  [
    { execucoes: { aguardando_revisao_como_executor: some(4) } },
    ['Há revisões pendentes que precisam ser regularizadas.'],
  ],
  [{ execucoes: { revisor: some(1) } }, ['1 revisão pendente precisa ser regularizada.']],
  [
    { estrutura: some(1), alvos: some(2) },
    [
      '1 vínculo estrutural com equipes ou funções operacionais ativas.',
      '2 Alvos com responsabilidades vigentes.',
    ],
  ],
  [
    { alvos: SECRET, automacoes_formularios: SECRET },
    [
      'Há responsabilidades vigentes em alvos que precisam ser regularizadas.',
      'Há dependências de automações que precisam ser regularizadas.',
    ],
  ],
])('deactivating a user with the dependencies %j is blocked by %j', (found, summaries) => {
  expect(listInactivationDependencies(reportOf(found), words).map(({ summary }) => summary)).toEqual(
    summaries,
  );
});

it('links each reason why a user can’t be deactivated to its page, unless details are hidden', () => {
  // One report with hidden details and one with a quantity, each with a single blocking category,
  // so the first entry is the one under test.
  const [targets, teams] = [reportOf({ alvos: SECRET }), reportOf({ estrutura: some(1) })];
  expect(listInactivationDependencies(targets, words)[0]?.href).toBeUndefined();
  expect(listInactivationDependencies(teams, words)[0]?.href).toBe('/equipes');
});

// The reference leaves etapa_nome and automacao empty, so the expected detail also shows that
// empty parts add no separator.
it('names the automatic action that still assigns executions to a user who is to be deactivated', () => {
  const reference = {
    processo_nome: 'Reparo',
    formulario_codigo: 'R1',
    formulario_nome: 'Vistoria',
    formulario_destino_codigo: 'R2',
    formulario_destino_nome: 'Conferência',
    etapa_nome: '',
    automacao: '',
    acao: 'Criar',
    origem: 'CONFIGURACAO_ATIVA',
  };
  expect(referenceText('PROCESSOS_AUTOMATIZADOS', reference)).toEqual({
    heading: 'Reparo',
    detail: 'R1 · Vistoria — Destino: R2 · Conferência — Criar',
    context: 'Configuração ativa',
  });
  // Only the destination's name changes here. Its code stays R2, yet the destination disappears
  // from the detail, so equal names are enough to omit it.
  const own = { ...reference, formulario_destino_nome: 'Vistoria' };
  expect(referenceText('PROCESSOS_AUTOMATIZADOS', own).detail).toBe('R1 · Vistoria — Criar');
});
