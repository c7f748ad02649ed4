/** Streets that exist, with a position on each: every sample target stands near one of them. */
export interface Street {
  endereco: string;
  bairro: string;
  cep: string;
  cidade: string;
  /** The city's area code. */
  ddd: number;
  estado: string;
  latitude: number;
  longitude: number;
}

type StreetRow = [endereco: string, bairro: string, cep: string, latitude: number, longitude: number];

const streets = (cidade: string, estado: string, ddd: number, rows: StreetRow[]): Street[] =>
  rows.map(([endereco, bairro, cep, latitude, longitude]) => ({
    endereco,
    bairro,
    cep,
    cidade,
    estado,
    ddd,
    latitude,
    longitude,
  }));

/** By the team that looks after them. */
export const SUPERMARKET_STREETS: Record<string, Street[]> = {
  Capital: streets('São Paulo', 'SP', 11, [
    ['Avenida Paulista', 'Bela Vista', '01310-100', -23.5614, -46.656],
    ['Rua Augusta', 'Consolação', '01305-100', -23.5546, -46.6536],
    ['Rua Teodoro Sampaio', 'Pinheiros', '05406-050', -23.5606, -46.6783],
    ['Avenida Ibirapuera', 'Moema', '04029-200', -23.606, -46.664],
    ['Rua Voluntários da Pátria', 'Santana', '02011-400', -23.5015, -46.6267],
    ['Avenida Celso Garcia', 'Brás', '03015-000', -23.5407, -46.6065],
    ['Rua Tuiuti', 'Tatuapé', '03081-000', -23.5386, -46.5755],
    ['Avenida Santo Amaro', 'Brooklin', '04556-100', -23.6163, -46.68],
    ['Rua Clélia', 'Lapa', '05042-000', -23.5262, -46.6905],
    ['Rua Domingos de Morais', 'Vila Mariana', '04010-100', -23.5853, -46.6367],
  ]),
  'Interior e Litoral': [
    ...streets('Campinas', 'SP', 19, [
      ['Avenida Francisco Glicério', 'Centro', '13012-100', -22.9056, -47.0608],
      ['Avenida José de Souza Campos', 'Cambuí', '13025-320', -22.8936, -47.0475],
    ]),
    ...streets('Santos', 'SP', 13, [
      ['Avenida Ana Costa', 'Gonzaga', '11060-002', -23.9633, -46.3333],
      ['Avenida Conselheiro Nébias', 'Boqueirão', '11045-002', -23.9576, -46.3228],
    ]),
    ...streets('Ribeirão Preto', 'SP', 16, [
      ['Avenida Presidente Vargas', 'Jardim América', '14020-260', -21.1985, -47.809],
      ['Avenida Nove de Julho', 'Centro', '14015-170', -21.1815, -47.813],
    ]),
    ...streets('Sorocaba', 'SP', 15, [
      ['Avenida Antônio Carlos Comitre', 'Parque Campolim', '18047-620', -23.5268, -47.4635],
    ]),
    ...streets('São José dos Campos', 'SP', 12, [
      ['Avenida Andrômeda', 'Jardim Satélite', '12230-000', -23.2237, -45.892],
    ]),
  ],
  'Regional Sul': [
    ...streets('Curitiba', 'PR', 41, [
      ['Rua XV de Novembro', 'Centro', '80020-310', -25.4296, -49.269],
      ['Avenida Sete de Setembro', 'Batel', '80240-000', -25.4444, -49.289],
      ['Avenida República Argentina', 'Portão', '80610-260', -25.4722, -49.2935],
    ]),
    ...streets('Londrina', 'PR', 43, [['Avenida Higienópolis', 'Centro', '86020-080', -23.319, -51.166]]),
    ...streets('Florianópolis', 'SC', 48, [['Rua Bocaiúva', 'Centro', '88015-530', -27.592, -48.55]]),
    ...streets('Joinville', 'SC', 47, [['Rua Blumenau', 'América', '89204-250', -26.292, -48.849]]),
    ...streets('Porto Alegre', 'RS', 51, [
      ['Avenida Ipiranga', 'Azenha', '90160-093', -30.046, -51.212],
      ['Rua dos Andradas', 'Centro Histórico', '90020-005', -30.03, -51.23],
      ['Avenida Assis Brasil', "Passo d'Areia", '91010-003', -30.0105, -51.16],
    ]),
    ...streets('Caxias do Sul', 'RS', 54, [['Rua Sinimbu', 'Centro', '95020-001', -29.167, -51.179]]),
  ],
  'Regional Nordeste': [
    ...streets('Salvador', 'BA', 71, [
      ['Avenida Tancredo Neves', 'Caminho das Árvores', '41820-020', -12.979, -38.456],
      ['Avenida Manoel Dias da Silva', 'Pituba', '41830-001', -13.001, -38.457],
    ]),
    ...streets('Recife', 'PE', 81, [
      ['Avenida Boa Viagem', 'Boa Viagem', '51011-000', -8.119, -34.899],
      ['Avenida Conde da Boa Vista', 'Boa Vista', '50060-004', -8.061, -34.889],
    ]),
    ...streets('Fortaleza', 'CE', 85, [
      ['Avenida Dom Luís', 'Meireles', '60160-230', -3.735, -38.49],
      ['Avenida Bezerra de Menezes', 'São Gerardo', '60325-005', -3.734, -38.557],
    ]),
    ...streets('Natal', 'RN', 84, [['Avenida Hermes da Fonseca', 'Tirol', '59020-650', -5.799, -35.203]]),
    ...streets('João Pessoa', 'PB', 83, [
      ['Avenida Epitácio Pessoa', 'Tambauzinho', '58042-006', -7.119, -34.848],
    ]),
  ],
};

export const BUILDING_STREETS: Record<string, Street[]> = {
  Elevadores: streets('Rio de Janeiro', 'RJ', 21, [
    ['Avenida Rio Branco', 'Centro', '20040-004', -22.904, -43.179],
    ['Rua Voluntários da Pátria', 'Botafogo', '22270-010', -22.9515, -43.187],
    ['Avenida Nossa Senhora de Copacabana', 'Copacabana', '22020-001', -22.968, -43.184],
    ['Rua Conde de Bonfim', 'Tijuca', '20520-054', -22.929, -43.239],
    ['Avenida das Américas', 'Barra da Tijuca', '22640-100', -23, -43.357],
  ]),
  Campo: [
    ...streets('Niterói', 'RJ', 21, [['Rua Gavião Peixoto', 'Icaraí', '24230-091', -22.903, -43.106]]),
    ...streets('Belo Horizonte', 'MG', 31, [
      ['Avenida Afonso Pena', 'Centro', '30130-003', -19.922, -43.938],
      ['Rua da Bahia', 'Lourdes', '30160-011', -19.928, -43.937],
      ['Avenida do Contorno', 'Savassi', '30110-017', -19.937, -43.927],
    ]),
  ],
};
