/**
 * The sample forms as their authors would describe them. Rules name questions and sections by `key`;
 * `examples` and `usual` are what people answer.
 */
import type {
  FormQuestion,
  GeolocationMode,
  QuestionTypeCode,
  RuleAction,
  RuleOperator,
} from '../../../../src/form/formRecords';

export interface RuleDraft {
  /** The words of an option, or a comparison with the number given. */
  when: string | [RuleOperator, number];
  action: RuleAction;
  target: string;
}

type Range = [lowest: number, highest: number];

export interface QuestionDraft extends Omit<Partial<FormQuestion>, 'options' | 'rules'> {
  tipo_pergunta_codigo: QuestionTypeCode;
  titulo: string;
  key?: string;
  options?: [descricao: string, pontuacao: number][];
  rules?: RuleDraft[];
  examples?: string[];
  /** From the lowest to the highest number; for a date, in days from the visit. */
  usual?: Range;
  illustrated?: boolean;
}

export interface SectionDraft {
  nome: string;
  key?: string;
  peso?: number;
  nova_pagina?: boolean;
  questions: QuestionDraft[];
}

export interface FormDraft {
  codigo: string;
  nome: string;
  descricao?: string;
  categoria: string;
  ativo?: boolean;
  geolocalizacao_modo?: GeolocationMode;
  exige_revisao_superior?: boolean;
  sections: SectionDraft[];
}

type Details = Omit<QuestionDraft, 'tipo_pergunta_codigo' | 'titulo'>;

const question =
  (tipo_pergunta_codigo: QuestionTypeCode, defaults: Details = {}) =>
  (titulo: string, details: Details = {}): QuestionDraft => ({
    tipo_pergunta_codigo,
    titulo,
    ...defaults,
    ...details,
  });

const shortText = question('TEXTO_CURTO');
const longText = question('TEXTO_LONGO');
const number = (titulo: string, usual: Range, details?: Details) =>
  question('NUMERO', { valor_minimo: 0, valor_maximo: 500, usual })(titulo, details);
const stars = question('NOTA', {
  nota_maxima: 5,
  nota_modo_entrada: 'ESTRELAS',
  nota_permite_decimal: false,
  nota_casas_decimais: 0,
  pontua: true,
});
const grade = question('NOTA', {
  nota_maxima: 10,
  nota_modo_entrada: 'NUMERICO',
  nota_permite_decimal: true,
  nota_casas_decimais: 1,
  pontua: true,
});
const yesNo = question('SIM_NAO', {
  obrigatoria: true,
  options: [
    ['Sim', 0],
    ['Não', 0],
  ],
});
const scoredYesNo = question('SIM_NAO', {
  obrigatoria: true,
  pontua: true,
  options: [
    ['Sim', 10],
    ['Não', 0],
  ],
});
const list = question('LISTA_SUSPENSA', { obrigatoria: true });
const choice = question('ESCOLHA_UNICA', { obrigatoria: true });
const several = question('MULTIPLA_ESCOLHA');
const day = (titulo: string, usual: Range, details?: Details) => question('DATA', { usual })(titulo, details);
const time = question('HORA');
const photo = question('FOTO', { minimo_fotos: 0, maximo_fotos: 4 });
const price: Details = { obrigatoria: true, valor_minimo: 1, valor_maximo: 80 };
const signature = question('ASSINATURA', { obrigatoria: true });
const file = question('ARQUIVO', {
  maximo_arquivos: 3,
  tamanho_maximo_mb: 10,
  tipos_permitidos: ['PDF', 'PLANILHAS', 'IMAGENS'],
});

export const SHOP_FORMS: FormDraft[] = [
  {
    codigo: 'PADRAO-LOJA',
    nome: 'Auditoria de padrão de loja',
    descricao: 'Percorra a loja na ordem das seções, sempre acompanhado da gerência.',
    categoria: 'Qualidade',
    geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
    exige_revisao_superior: true,
    sections: [
      {
        nome: 'Fachada e estacionamento',
        questions: [
          scoredYesNo('A fachada está limpa e iluminada?', {
            permite_observacao: true,
            rules: [
              { when: 'Não', action: 'MOSTRAR_PERGUNTA', target: 'foto da fachada' },
              { when: 'Não', action: 'OBRIGAR_PERGUNTA', target: 'foto da fachada' },
            ],
          }),
          photo('Fotografe o problema da fachada', { key: 'foto da fachada' }),
          stars('Organização do estacionamento', {
            obrigatoria: true,
            classificacao_descricao_minima: 'Desorganizado',
            classificacao_descricao_maxima: 'Impecável',
          }),
        ],
      },
      {
        nome: 'Hortifrúti',
        peso: 2,
        questions: [
          choice('Frescor dos produtos expostos', {
            illustrated: true,
            pontua: true,
            options: [
              ['Ótimo', 10],
              ['Bom', 7],
              ['Regular', 4],
              ['Ruim', 0],
            ],
          }),
          several('O que você encontrou no setor?', {
            pontua: true,
            options: [
              ['Reposição em dia', 5],
              ['Etiquetas corretas', 3],
              ['Produtos amassados', -2],
              ['Balança sem lacre', -4],
            ],
          }),
          grade('Nota geral do setor', { obrigatoria: true }),
          photo('Foto da banca principal', { obrigatoria: true, minimo_fotos: 1 }),
        ],
      },
      {
        nome: 'Frente de caixa',
        questions: [
          number('Quantos caixas estavam abertos?', [2, 14], { obrigatoria: true, valor_maximo: 40 }),
          yesNo('Havia fila com mais de cinco pessoas?', {
            rules: [{ when: 'Sim', action: 'MOSTRAR_SECAO', target: 'filas' }],
          }),
        ],
      },
      {
        nome: 'Filas',
        key: 'filas',
        questions: [
          number('Quantas pessoas havia na maior fila?', [6, 14], {
            obrigatoria: true,
            valor_minimo: 6,
            valor_maximo: 60,
          }),
          longText('O que foi feito para reduzir a espera?', {
            examples: ['Abertura de mais dois caixas.', 'A gerência deslocou a equipe da reposição.'],
          }),
        ],
      },
      {
        nome: 'Encerramento',
        nova_pagina: true,
        questions: [
          longText('Comentários para a gerência', {
            examples: [
              'Loja em ordem. Manter a rotina de reposição da manhã.',
              'Rever a sinalização do estacionamento e a limpeza da entrada.',
            ],
          }),
          signature('Assinatura da gerência'),
        ],
      },
    ],
  },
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
          several('Equipamentos ligados e testados', {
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
  {
    codigo: 'MANUTENCAO',
    nome: 'Manutenção corretiva',
    categoria: 'Manutenção',
    geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
    exige_revisao_superior: true,
    sections: [
      {
        nome: 'O problema',
        questions: [
          list('Equipamento', {
            options: [
              ['Balcão refrigerado', 0],
              ['Ar-condicionado', 0],
              ['Forno', 0],
              ['Porta automática', 0],
            ],
          }),
          longText('Descreva o defeito', {
            obrigatoria: true,
            exige_foto: true,
            minimo_fotos: 1,
            maximo_fotos: 5,
            examples: [
              'O compressor liga e desliga a cada dois minutos.',
              'A porta não fecha até o fim e o motor aquece.',
            ],
          }),
          choice('Urgência', {
            options: [
              ['Parou a operação', 0],
              ['Atrapalha', 0],
              ['Pode esperar', 0],
            ],
            rules: [{ when: 'Pode esperar', action: 'OCULTAR_PERGUNTA', target: 'parada' }],
          }),
          time('Desde que horas está parado?', { key: 'parada' }),
        ],
      },
      {
        nome: 'O reparo',
        questions: [
          longText('Serviço realizado', {
            obrigatoria: true,
            examples: ['Troca do relé e limpeza do condensador.', 'Ajuste do trilho e troca do sensor.'],
          }),
          number('Tempo de serviço (minutos)', [15, 180], { obrigatoria: true, valor_minimo: 5 }),
          photo('Fotos depois do reparo', { obrigatoria: true, minimo_fotos: 1 }),
          signature('Assinatura de quem acompanhou'),
        ],
      },
    ],
  },
  {
    codigo: 'CONFERENCIA',
    nome: 'Conferência do reparo',
    categoria: 'Manutenção',
    sections: [
      {
        nome: 'Conferência',
        questions: [
          yesNo('O equipamento continua funcionando?', {
            key: 'funciona',
            rules: [{ when: 'Sim', action: 'OCULTAR_PERGUNTA', target: 'novo defeito' }],
          }),
          longText('O que voltou a acontecer?', {
            key: 'novo defeito',
            examples: ['O barulho voltou depois de dois dias.'],
          }),
        ],
      },
    ],
  },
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
          day('Vence em', [2, 20], { obrigatoria: true }),
          number('Unidades na prateleira', [3, 60], {
            obrigatoria: true,
            permite_zero: false,
            valor_minimo: 1,
          }),
          choice('Destino', {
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
          number('Arroz 5 kg (R$)', [22.9, 35.9], price),
          number('Feijão 1 kg (R$)', [5.9, 10.9], price),
          number('Café 500 g (R$)', [21.9, 37.9], price),
          number('Óleo de soja 900 ml (R$)', [5.9, 9.9], price),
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
          day('Data', [0, 0], { obrigatoria: true }),
          time('Início', { obrigatoria: true }),
          number('Participantes', [5, 25], { obrigatoria: true, valor_minimo: 1, valor_maximo: 60 }),
          file('Lista de presença', { maximo_arquivos: 1 }),
          stars('Como a equipe avaliou o encontro?'),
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

export const BUILDING_FORMS: FormDraft[] = [
  {
    codigo: 'ELEVADOR',
    nome: 'Vistoria de elevador',
    categoria: 'Preventiva',
    geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
    exige_revisao_superior: true,
    sections: [
      {
        nome: 'Casa de máquinas',
        peso: 2,
        questions: [
          scoredYesNo('O acesso estava trancado e sinalizado?'),
          grade('Estado dos cabos de tração', { obrigatoria: true, permite_observacao: true }),
          number('Temperatura do motor (°C)', [35, 80], { obrigatoria: true, valor_maximo: 120 }),
        ],
      },
      {
        nome: 'Cabine',
        questions: [
          several('Funcionam', {
            pontua: true,
            options: [
              ['Interfone', 3],
              ['Luz de emergência', 3],
              ['Botão de alarme', 4],
              ['Ventilação', 1],
            ],
          }),
          stars('Nivelamento nas paradas', { obrigatoria: true }),
          photo('Foto do painel', { obrigatoria: true, minimo_fotos: 1 }),
          signature('Assinatura do síndico ou zelador'),
        ],
      },
    ],
  },
  {
    codigo: 'INCENDIO',
    nome: 'Sistema de combate a incêndio',
    categoria: 'Preventiva',
    sections: [
      {
        nome: 'Extintores e hidrantes',
        questions: [
          number('Extintores no prédio', [6, 40], { obrigatoria: true }),
          scoredYesNo('Todos estão dentro da validade?', {
            rules: [{ when: 'Sim', action: 'OCULTAR_PERGUNTA', target: 'vencidos' }],
          }),
          shortText('Onde estão os vencidos?', {
            key: 'vencidos',
            examples: ['Garagem, 2º subsolo', 'Hall do 7º andar'],
          }),
          day('Último teste dos hidrantes', [-180, -10], { obrigatoria: true }),
          file('Planilha dos testes', { maximo_arquivos: 1 }),
        ],
      },
    ],
  },
  {
    codigo: 'VISITA-TECNICA',
    nome: 'Visita técnica',
    categoria: 'Atendimento',
    sections: [
      {
        nome: 'Atendimento',
        questions: [
          list('Motivo', {
            options: [
              ['Orçamento', 0],
              ['Reclamação', 0],
              ['Acompanhamento', 0],
            ],
          }),
          longText('Relato', {
            obrigatoria: true,
            examples: ['Vazamento na bomba 2, peça encomendada.', 'Orçamento entregue à administradora.'],
          }),
          signature('Assinatura do responsável'),
        ],
      },
    ],
  },
];
