/** Test data: records that the actions of the form "reparo" can refer to. */
import { option, question, section } from '../../../../../form/testForm';
import type { AutomationReferences } from './actionDraft';
import { listComparableQuestions } from './conditions';

/**
 * The code is the id in capitals, so "reparo" gets "REPARO" and tests can tell code and name
 * apart.
 */
const form = (id: string) => ({ id, codigo: id.toUpperCase(), nome: id });

/**
 * Built with the real filter, so tests get only the questions that the builder would offer. The
 * inactive option "greve" stays inside "motivos", which lets tests cover conditions that refer to
 * it.
 */
export const questions = listComparableQuestions([
  section('Visita', [
    question('preço', { tipo_pergunta_codigo: 'NUMERO' }),
    question('funciona', { tipo_pergunta_codigo: 'SIM_NAO' }),
    question('fachada', { tipo_pergunta_codigo: 'FOTO' }),
    question('antiga', { ativa: false }),
  ]),
  section(
    'Fechada',
    [
      question('motivos', {
        tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA',
        options: [option('frio'), option('chuva'), option('greve', { ativa: false })],
      }),
    ],
    { ativa: false },
  ),
]);

/**
 * The group "g1" serves only "conferencia", and its member "pintura" is tied to "visita", so it
 * isn't awaited for "conferencia". For "visita" no listed group fits, but "limpeza" already
 * creates that form within "g2", which an action without a group joins when "limpeza" is selected.
 * Ana is listed only for "conferencia", Beto also for "visita".
 */
export const references: AutomationReferences = {
  form: form('reparo'),
  questions,
  options: {
    formularios: ['reparo', 'conferencia', 'visita'].map(form),
    classificacoes: [{ id: 'c1', nome: 'Quiosque' }],
    usuarios: [
      { id: 'ana', nome: 'Ana', identificacao_label: '1 - Ana', formulario_ids: ['conferencia'] },
      {
        id: 'beto',
        nome: 'Beto',
        identificacao_label: '2 - Beto',
        formulario_ids: ['conferencia', 'visita'],
      },
    ],
    grupos_convergencia: [
      {
        id: 'g1',
        nome: 'Fechamento',
        formulario_destino_ids: ['conferencia'],
        participantes: [
          { id: 'limpeza', destino_id: '' },
          { id: 'pintura', destino_id: 'visita' },
        ],
      },
    ],
    acoes_criar_execucao: [
      {
        formulario_origem_id: 'limpeza',
        formulario_origem_codigo: 'LIMPEZA',
        formulario_origem_nome: 'limpeza',
        formulario_destino_id: 'visita',
        convergencia_grupo_id: 'g2',
        convergencia_grupo_nome: 'Mutirão',
      },
    ],
  },
};
