/** Real streets with coordinates for the sample targets, by the team that is responsible for them. */
export interface Street {
  endereco: string;
  bairro: string;
  /**
   * Five digits, a hyphen and three digits, as in "01310-100". Metropolis rows contain it
   * complete, while for city rows `streetsInCities` appends the last three digits.
   */
  cep: string;
  cidade: string;
  /** Area code for phone numbers. */
  ddd: number;
  estado: string;
  /**
   * Decimal degrees, negative south of the equator. This is one point for the whole street;
   * `addTargets` shifts it a little for each target, so that targets on the same street don't lie
   * exactly on top of each other.
   */
  latitude: number;
  longitude: number;
  /** Part of the target's name: the district in large cities, otherwise the city. */
  area: string;
}

/**
 * The values are read by position, and latitude comes before longitude. As both are plain numbers,
 * the compiler would not notice if they were swapped.
 */
type StreetRow = [endereco: string, bairro: string, cep: string, latitude: number, longitude: number];

/**
 * Completes rows that share one city, state and area code. The district becomes the `area`,
 * because the city would be the same in all these names: a target in Rua Teodoro Sampaio is named
 * after Pinheiros, not after São Paulo.
 */
const streetsInMetropolis = (cidade: string, estado: string, ddd: number, rows: StreetRow[]): Street[] =>
  rows.map(([endereco, bairro, cep, latitude, longitude]) => ({
    endereco,
    bairro,
    cep,
    cidade,
    estado,
    ddd,
    latitude,
    longitude,
    area: bairro,
  }));

/** Street names that exist in almost every Brazilian city. */
const COMMON_STREETS = [
  ...['Rua XV de Novembro', 'Rua Sete de Setembro', 'Avenida Getúlio Vargas', 'Rua Tiradentes'],
  ...['Rua Marechal Deodoro', 'Avenida Brasil', 'Rua Floriano Peixoto', 'Rua Dom Pedro II'],
  ...['Rua Barão do Rio Branco', 'Rua Rui Barbosa', 'Rua Duque de Caxias', 'Rua Benjamin Constant'],
  ...['Rua José Bonifácio', 'Rua Castro Alves', 'Avenida Independência', 'Rua Prudente de Morais'],
  ...['Avenida Santos Dumont', 'Avenida Presidente Vargas', 'Rua Quintino Bocaiúva', 'Rua São José'],
];
/**
 * Districts for the streets from index 8 on, taken in turn: index 8 gives "Vila Nova", 9 "Jardim
 * América", 11 "São José", and 12 starts again with "Vila Nova". With twenty common streets, each
 * of the four gets three of them.
 */
const OUTER_PARTS = ['Vila Nova', 'Jardim América', 'Boa Vista', 'São José'];

/**
 * Unlike in a `StreetRow`, `cep` holds just the first five digits here, and the coordinates are
 * those of the city centre, from which the positions of the streets are derived.
 */
type CityRow = [cidade: string, ddd: number, cep: string, latitude: number, longitude: number];

/**
 * Turns each city into twenty streets, one for each common name, so a single row is enough to give
 * a team many addresses. Street names repeat from city to city, but the city, postal code prefix
 * and centre differ. The postal code suffixes and positions are calculated, so they need not be
 * those of the real street with that name.
 */
const streetsInCities = (estado: string, rows: CityRow[]): Street[] =>
  rows.flatMap(([cidade, ddd, cep, latitude, longitude]) =>
    COMMON_STREETS.map((endereco, index) => {
      // in a spiral around the city centre, so that no two streets have the same position
      const [angle, distance] = [index * 2.4, 0.0022 * Math.sqrt(index)];
      // For Campinas, index 0 gives "13010-010" exactly at the centre, and index 9 gives
      // "13010-100" in Jardim América, 0.0066 degrees away. The last index, 19, gives the suffix
      // 200 and a distance of about 0.0096 degrees, roughly one kilometre. The square root lets
      // the distance grow ever more slowly, which keeps the spacing similar further out. From a
      // hundred common streets on, the suffix would have four digits and the postal code would be
      // too long.
      return {
        endereco,
        bairro: index < 8 ? 'Centro' : (OUTER_PARTS[index % OUTER_PARTS.length] ?? 'Centro'),
        cep: `${cep}-${String((index + 1) * 10).padStart(3, '0')}`,
        cidade,
        estado,
        ddd,
        latitude: Number((latitude + distance * Math.sin(angle)).toFixed(5)),
        longitude: Number((longitude + distance * Math.cos(angle)).toFixed(5)),
        area: cidade,
      };
    }),
  );

/**
 * The keys must equal the names of the crews, because `createStreetPicker` looks streets up by
 * crew name and throws if it finds none. When a crew is renamed or added, this table has to change
 * with it. "Capital" has 220 streets: twenty listed one by one for São Paulo, and twenty for each
 * of ten neighbouring cities.
 */
export const SUPERMARKET_STREETS: Record<string, Street[]> = {
  Capital: [
    ...streetsInMetropolis('São Paulo', 'SP', 11, [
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
      ['Rua Oscar Freire', 'Jardim Paulista', '01426-001', -23.5623, -46.669],
      ['Rua Vergueiro', 'Liberdade', '01504-001', -23.568, -46.64],
      ['Avenida Jabaquara', 'Saúde', '04046-500', -23.618, -46.639],
      ['Rua da Mooca', 'Mooca', '03103-002', -23.556, -46.605],
      ['Avenida Pompeia', 'Pompeia', '05023-000', -23.533, -46.684],
      ['Avenida Adolfo Pinheiro', 'Santo Amaro', '04733-100', -23.653, -46.704],
      ['Rua Bom Pastor', 'Ipiranga', '04203-000', -23.585, -46.61],
      ['Avenida Corifeu de Azevedo Marques', 'Butantã', '05339-000', -23.569, -46.738],
      ['Avenida Mateo Bei', 'São Mateus', '03949-012', -23.612, -46.477],
      ['Avenida Engenheiro Caetano Álvares', 'Mandaqui', '02413-000', -23.489, -46.64],
    ]),
    ...streetsInCities('SP', [
      ['Guarulhos', 11, '07010', -23.468, -46.533],
      ['Osasco', 11, '06010', -23.5325, -46.7917],
      ['Santo André', 11, '09010', -23.6577, -46.529],
      ['São Bernardo do Campo', 11, '09710', -23.711, -46.554],
      ['São Caetano do Sul', 11, '09510', -23.618, -46.569],
      ['Diadema', 11, '09911', -23.6865, -46.623],
      ['Mauá', 11, '09310', -23.6677, -46.4613],
      ['Barueri', 11, '06401', -23.5112, -46.8765],
      ['Taboão da Serra', 11, '06763', -23.626, -46.7917],
      ['Carapicuíba', 11, '06320', -23.5235, -46.8407],
    ]),
  ],
  'Interior e Litoral': streetsInCities('SP', [
    ['Campinas', 19, '13010', -22.9056, -47.0608],
    ['Santos', 13, '11010', -23.948, -46.331],
    ['Ribeirão Preto', 16, '14010', -21.1775, -47.8103],
    ['Sorocaba', 15, '18010', -23.5015, -47.4581],
    ['São José dos Campos', 12, '12210', -23.1791, -45.8872],
    ['Jundiaí', 11, '13201', -23.1857, -46.8978],
    ['Piracicaba', 19, '13400', -22.7253, -47.6492],
    ['Bauru', 14, '17010', -22.3218, -49.0705],
    ['São José do Rio Preto', 17, '15010', -20.8113, -49.3758],
    ['Taubaté', 12, '12010', -23.0266, -45.5553],
    ['Araraquara', 16, '14801', -21.7946, -48.1766],
    ['Franca', 16, '14400', -20.5386, -47.4009],
    ['Limeira', 19, '13480', -22.5647, -47.4017],
    ['São Carlos', 16, '13560', -22.0175, -47.8908],
  ]),
  'Regional Sul': [
    ...streetsInCities('PR', [
      ['Curitiba', 41, '80010', -25.4296, -49.2713],
      ['Londrina', 43, '86010', -23.3103, -51.1628],
      ['Maringá', 44, '87013', -23.4253, -51.9386],
      ['Ponta Grossa', 42, '84010', -25.095, -50.1619],
      ['Cascavel', 45, '85801', -24.9555, -53.4552],
    ]),
    ...streetsInCities('SC', [
      ['Joinville', 47, '89201', -26.3045, -48.8487],
      ['Blumenau', 47, '89010', -26.9194, -49.0661],
      ['Chapecó', 49, '89801', -27.1004, -52.6152],
    ]),
    ...streetsInCities('RS', [
      ['Porto Alegre', 51, '90010', -30.035, -51.212],
      ['Caxias do Sul', 54, '95010', -29.1678, -51.1794],
      ['Pelotas', 53, '96010', -31.7719, -52.3426],
      ['Santa Maria', 55, '97010', -29.6842, -53.8069],
      ['Passo Fundo', 54, '99010', -28.262, -52.4083],
    ]),
  ],
  'Regional Nordeste': [
    ...streetsInCities('BA', [
      ['Salvador', 71, '40020', -12.98, -38.49],
      ['Feira de Santana', 75, '44001', -12.2664, -38.9663],
    ]),
    ...streetsInCities('PE', [
      ['Recife', 81, '50030', -8.061, -34.895],
      ['Caruaru', 81, '55002', -8.2835, -35.976],
      ['Petrolina', 87, '56302', -9.397, -40.503],
    ]),
    ...streetsInCities('CE', [
      ['Fortaleza', 85, '60025', -3.742, -38.528],
      ['Juazeiro do Norte', 88, '63010', -7.213, -39.3151],
    ]),
    ...streetsInCities('RN', [
      ['Natal', 84, '59025', -5.8, -35.213],
      ['Mossoró', 84, '59600', -5.1878, -37.3443],
    ]),
    ...streetsInCities('PB', [
      ['João Pessoa', 83, '58010', -7.123, -34.876],
      ['Campina Grande', 83, '58400', -7.2196, -35.8811],
    ]),
    ...streetsInCities('AL', [['Maceió', 82, '57020', -9.65, -35.735]]),
    ...streetsInCities('SE', [['Aracaju', 79, '49010', -10.915, -37.062]]),
    ...streetsInCities('PI', [['Teresina', 86, '64000', -5.092, -42.797]]),
  ],
};

/**
 * Follows the same rule for keys as the table for supermarkets. "Elevadores" gets 70 streets, ten
 * in Rio de Janeiro and twenty in each of three cities nearby; "Campo" gets 80 from four cities in
 * two states.
 */
export const BUILDING_STREETS: Record<string, Street[]> = {
  Elevadores: [
    ...streetsInMetropolis('Rio de Janeiro', 'RJ', 21, [
      ['Avenida Rio Branco', 'Centro', '20040-004', -22.904, -43.179],
      ['Rua Voluntários da Pátria', 'Botafogo', '22270-010', -22.9515, -43.187],
      ['Avenida Nossa Senhora de Copacabana', 'Copacabana', '22020-001', -22.968, -43.184],
      ['Rua Conde de Bonfim', 'Tijuca', '20520-054', -22.929, -43.239],
      ['Avenida das Américas', 'Barra da Tijuca', '22640-100', -23, -43.357],
      ['Rua Visconde de Pirajá', 'Ipanema', '22410-003', -22.9838, -43.204],
      ['Avenida Ataulfo de Paiva', 'Leblon', '22440-032', -22.982, -43.223],
      ['Rua das Laranjeiras', 'Laranjeiras', '22240-003', -22.934, -43.186],
      ['Rua Dias da Cruz', 'Méier', '20720-010', -22.903, -43.279],
      ['Rua do Catete', 'Catete', '22220-000', -22.927, -43.177],
    ]),
    ...streetsInCities('RJ', [
      ['Niterói', 21, '24020', -22.894, -43.118],
      ['Nova Iguaçu', 21, '26210', -22.7592, -43.4511],
      ['Duque de Caxias', 21, '25010', -22.7856, -43.3117],
    ]),
  ],
  Campo: [
    ...streetsInCities('RJ', [['Petrópolis', 24, '25610', -22.5112, -43.1779]]),
    ...streetsInCities('MG', [
      ['Belo Horizonte', 31, '30110', -19.9191, -43.9386],
      ['Contagem', 31, '32010', -19.9317, -44.0536],
      ['Juiz de Fora', 32, '36010', -21.7609, -43.3496],
    ]),
  ],
};

/**
 * All streets of both tables in one list, without the teams: first those for supermarkets, then
 * those for buildings. The entries are the same objects as in the tables, so a change to one would
 * show in both places.
 */
export const SAMPLE_STREETS: Street[] = [SUPERMARKET_STREETS, BUILDING_STREETS].flatMap((streetsOf) =>
  Object.values(streetsOf).flat(),
);
