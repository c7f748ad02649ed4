/*
 * Lists the sample forms of a shop, from the daily opening to staff training, as plain drafts with
 * no logic of their own. The question helpers supply the defaults of each type, and the entries
 * add titles, options, limits and rules. The store audit and the maintenance forms come from their
 * own modules and are merged into one flat list. Other code finds forms by `codigo` and can even
 * depend on a title: the price survey automation looks up PRECOS, VALIDADE and VISITA, then
 * searches the first section of PRECOS for a title starting with 'Café'.
 */
import type { FormDraft } from './formDrafts';
import { MAINTENANCE_FORMS } from './maintenanceForms';
import {
  date,
  file,
  list,
  longText,
  multipleChoice,
  number,
  photo,
  priceLimits,
  scoredYesNo,
  shortText,
  signature,
  singleChoice,
  starRating,
  time,
  yesNo,
} from './questionDrafts';
import { STORE_AUDIT } from './storeAudit';

/**
 * A rule here names its target by the `key` of another question, so both must change together. In
 * TEMPERATURA the two rules on the dairy counter use GT 7: a reading of 8 shows and requires the
 * question with key 'ação', while exactly 7 triggers neither. The coffee question has a usual
 * range of 21.9 to 37.9, which lies on both sides of the 30 in the survey automation, so its
 * condition can be met or not. Moving that range wholly to one side would leave only one outcome
 * for usual prices. FIM-DE-ANO is the only entry written here with `ativo` false.
 */
export const SHOP_FORMS: FormDraft[] = [
  STORE_AUDIT,
  {
    codigo: 'ABERTURA',
    nome: 'Abertura de loja',
    categoria: 'Rotina',
    geolocalizacao_modo: 'EXIGE_FINALIZACAO',
    sections: [
      {
        nome: 'Antes de abrir',
        questions: [
          time('Horário em que as portas abriram', { obrigatoria: true }),
          scoredYesNo('A equipe da abertura estava completa?'),
          scoredYesNo('Os caixas tinham troco?'),
          multipleChoice('Equipamentos ligados e testados', {
            pontua: true,
            options: [
              ['Balcões refrigerados', 2],
              ['Balanças', 2],
              ['Forno da padaria', 2],
              ['Som ambiente', 1],
            ],
          }),
          list('Quem abriu a loja?', {
            options: [
              ['Gerente', 0],
              ['Subgerente', 0],
              ['Líder de turno', 0],
            ],
          }),
        ],
      },
    ],
  },
  {
    codigo: 'TEMPERATURA',
    nome: 'Temperatura de balcões e câmaras',
    categoria: 'Segurança alimentar',
    sections: [
      {
        nome: 'Medições',
        questions: [
          number('Balcão de laticínios (°C)', [1, 10], {
            obrigatoria: true,
            valor_minimo: -5,
            valor_maximo: 20,
            permite_negativo: true,
            rules: [
              { when: ['GT', 7], action: 'MOSTRAR_PERGUNTA', target: 'ação' },
              { when: ['GT', 7], action: 'OBRIGAR_PERGUNTA', target: 'ação' },
            ],
          }),
          number('Câmara de congelados (°C)', [-24, -15], {
            obrigatoria: true,
            valor_minimo: -35,
            valor_maximo: 5,
            permite_negativo: true,
          }),
          longText('O que foi feito com os produtos fora da temperatura?', {
            key: 'ação',
            examples: ['Produtos recolhidos para a câmara reserva e manutenção acionada.'],
          }),
          time('Horário da medição', { obrigatoria: true }),
        ],
      },
    ],
  },
  ...MAINTENANCE_FORMS,
  {
    codigo: 'VALIDADE',
    nome: 'Produtos próximos do vencimento',
    categoria: 'Segurança alimentar',
    sections: [
      {
        nome: 'Produto',
        questions: [
          shortText('Produto', {
            obrigatoria: true,
            examples: ['Iogurte natural 170 g', 'Queijo minas frescal', 'Pão de forma integral'],
          }),
          date('Vence em', [2, 20], { obrigatoria: true }),
          number('Unidades na prateleira', [3, 60], {
            obrigatoria: true,
            permite_zero: false,
            valor_minimo: 1,
          }),
          singleChoice('Destino', {
            options: [
              ['Promoção', 0],
              ['Doação', 0],
              ['Descarte', 0],
            ],
          }),
          photo('Foto da etiqueta'),
        ],
      },
    ],
  },
  {
    codigo: 'PRECOS',
    nome: 'Pesquisa de preços',
    categoria: 'Rotina',
    sections: [
      {
        nome: 'Cesta da semana',
        questions: [
          shortText('Concorrente visitado', {
            obrigatoria: true,
            examples: ['Mercado da esquina', 'Atacadista da avenida'],
          }),
          number('Arroz 5 kg (R$)', [22.9, 35.9], priceLimits),
          number('Feijão 1 kg (R$)', [5.9, 10.9], priceLimits),
          number('Café 500 g (R$)', [21.9, 37.9], priceLimits),
          number('Óleo de soja 900 ml (R$)', [5.9, 9.9], priceLimits),
          file('Planilha ou encarte do concorrente'),
        ],
      },
    ],
  },
  {
    codigo: 'TREINAMENTO',
    nome: 'Treinamento da equipe',
    categoria: 'Pessoas',
    sections: [
      {
        nome: 'Encontro',
        questions: [
          list('Tema', {
            options: [
              ['Atendimento', 0],
              ['Higiene e manipulação', 0],
              ['Prevenção de perdas', 0],
            ],
          }),
          date('Data', [0, 0], { obrigatoria: true }),
          time('Início', { obrigatoria: true }),
          number('Participantes', [5, 25], { obrigatoria: true, valor_minimo: 1, valor_maximo: 60 }),
          file('Lista de presença', { maximo_arquivos: 1 }),
          starRating('Como a equipe avaliou o encontro?'),
          signature('Assinatura de quem conduziu'),
        ],
      },
    ],
  },
  {
    codigo: 'VISITA',
    nome: 'Anotação de visita',
    categoria: 'Rotina',
    sections: [
      {
        nome: 'Anotações',
        questions: [
          shortText('Com quem você falou?', {
            obrigatoria: true,
            examples: ['Gerente', 'Encarregada do turno'],
          }),
          shortText('Assunto principal', { obrigatoria: true, examples: ['Escala do feriado', 'Reposição'] }),
          shortText('Próximo passo', { examples: ['Voltar na próxima semana', 'Nada pendente'] }),
        ],
      },
    ],
  },
  {
    codigo: 'FIM-DE-ANO',
    nome: 'Preparação para o fim de ano',
    categoria: 'Rotina',
    ativo: false,
    sections: [
      {
        nome: 'Preparação',
        questions: [yesNo('A decoração está montada?'), yesNo('O estoque de panetones chegou?')],
      },
    ],
  },
];
