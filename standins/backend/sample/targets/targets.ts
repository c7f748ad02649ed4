/** Creates sample targets on real streets, with classifications and responsible users. */
import type { TargetEvent, TargetEventType } from '../../../../src/client/records/target';
import { formatCnpj } from '../../../../src/text/cnpj';
import type { RecordedEvent, ResponsibleLink, Target } from '../../data/targets';
import type { SampleFiles } from '../files';
import type { Crew, Staff } from '../people/people';
import { SampleRandom } from '../random';
import { type SampleTime, toIsoTime } from '../time';
import { BUILDING_STREETS, type Street, SUPERMARKET_STREETS } from './places';

interface TargetKind {
  /** Each target has one of these classifications, and its name begins with the second text. */
  formats: [classification: string, name: string, color: string][];
  /**
   * Drawn independently of each other, so a target can have none, one or several of them.
   */
  traits: [classification: string, color: string][];
  /** An inactive classification that some targets still have. */
  retired: [classification: string, color: string];
  /**
   * Comes before the target's number, padded to four digits: "LJ-0007".
   */
  codePrefix: string;
  /**
   * First twelve digits of the CNPJ, the Brazilian company number. All shops belong to one company, each building to
   * another one.
   */
  companyDigits(number: number, random: SampleRandom): string;
  /**
   * Needs a list with at least one street under the name of each crew that can be drawn, otherwise
   * `addTargets` throws.
   */
  streets: Record<string, Street[]>;
}

export const SHOPS: TargetKind = {
  formats: [
    ['Supermercado', 'Sabiá', '#00897B'],
    ['Express', 'Sabiá Express', '#1976D2'],
    ['Atacado', 'Atacado Sabiá', '#EF6C00'],
    ['Hipermercado', 'Hiper Sabiá', '#5E35B1'],
  ],
  traits: [
    ['Aberta 24 horas', '#D81B60'],
    ['Em reforma', '#F9A825'],
    ['Padaria própria', '#43A047'],
  ],
  retired: ['Loja conceito', '#455A64'],
  codePrefix: 'LJ',
  // Eight fixed digits for the company, then four for the branch: shop 12 gives "417382650012".
  // Numbers above 9999 would make the text too long for the check digits.
  companyDigits: (number) => `41738265${String(number).padStart(4, '0')}`,
  streets: SUPERMARKET_STREETS,
};

export const BUILDINGS: TargetKind = {
  formats: [
    ['Residencial', 'Condomínio', '#43A047'],
    ['Comercial', 'Edifício', '#1976D2'],
    ['Saúde', 'Clínica', '#D81B60'],
  ],
  traits: [
    ['Atendimento 24 horas', '#EF6C00'],
    ['Acesso com agendamento', '#8E24AA'],
  ],
  retired: ['Contrato encerrado', '#455A64'],
  codePrefix: 'CL',
  // A random company of eight digits, with the branch number 0001 in each case.
  companyDigits: (_number, random) => `${random.between(10_000_000, 49_999_999)}0001`,
  streets: BUILDING_STREETS,
};

/**
 * Fills the Portal's classifications first, as targets refer to them by id, and then its targets.
 * `addTargetHistory` builds on the result, so it has to run later.
 */
export function addTargets(
  { portal, crews, planner }: Staff,
  kind: TargetKind,
  { photos }: SampleFiles,
  amount: number,
  time: SampleTime,
): void {
  const random = new SampleRandom(`targets of ${portal.nome}`);
  const classify = (nome: string, cor: string, ativo = true): string => {
    const id = random.id();
    portal.classificacoes.set(id, { id, nome, cor, ativo });
    return id;
  };
  const formats = kind.formats.map(([nome, name, cor]) => ({ id: classify(nome, cor), name }));
  const traits = kind.traits.map(([nome, cor]) => classify(nome, cor));
  // Created even if no target gets it, which takes at least 41 targets.
  const retired = classify(...kind.retired, false);

  // Created once, outside the loop, because it remembers which streets are still unused.
  const streetFor = createStreetPicker(kind, random);

  // Counts from 1, as the number appears in names and codes and decides the special cases by its
  // divisors. Number 230 is divisible by 23 and 10, so it has no coordinates but a photo.
  for (let number = 1; number <= amount; number++) {
    const crew = random.pick(crews);
    const street = streetFor(crew);
    const format = random.pick(formats);
    // earlier than all sample executions
    const createdAt = toIsoTime(
      time.at(-random.between(95, 390), random.between(8, 17), random.between(0, 59)),
    );
    // Events made here share the target's creation time. `details` comes last, so it can add
    // fields or replace the defaults.
    const event = (tipo: TargetEventType, details: Partial<TargetEvent>): RecordedEvent => ({
      id: random.id(),
      tipo,
      ocorrido_em: createdAt,
      ator: { nome: planner.nome },
      ator_tipo: 'USUARIO',
      ...details,
    });
    // some targets lack coordinates or responsible users, as in real data
    const [hasPosition, hasPeople] = [number % 23 !== 0, number % 29 !== 0];
    const target: Target = {
      id: random.id(),
      codigo_externo: `${kind.codePrefix}-${String(number).padStart(4, '0')}`,
      nome: `${format.name} ${street.area} ${number}`,
      ativo: number % 17 !== 0,
      descricao: number % 9 === 0 ? 'Entrada de serviço pela rua lateral.' : null,
      cpf_cnpj: formatCnpj(withCnpjCheckDigits(kind.companyDigits(number, random))),
      contato_nome: random.pick(['Gerência', 'Recepção', 'Portaria', null]),
      contato_telefone: `(${street.ddd}) 3${random.between(100, 999)}-${random.between(1000, 9999)}`,
      endereco: street.endereco,
      numero: String(random.between(10, 3200)),
      complemento: number % 7 === 0 ? 'Piso térreo' : null,
      bairro: street.bairro,
      cidade: street.cidade,
      estado: street.estado,
      cep: street.cep,
      latitude: hasPosition ? shiftSlightly(street.latitude, random) : null,
      longitude: hasPosition ? shiftSlightly(street.longitude, random) : null,
      raio_tolerancia_metros: random.pick([null, 50, 100, 150, 300]),
      classificacao_ids: [
        format.id,
        ...traits.filter(() => random.chance(0.15)),
        ...(number % 41 === 0 ? [retired] : []),
      ],
      created_at: createdAt,
      updated_at: createdAt,
      registrado_por_usuario_id: planner.id,
      responsaveis: hasPeople ? chooseResponsibleUsers(crew, random, time) : [],
      anexos: [],
      eventos: [event('ALVO_CRIADO', { origem: 'IMPORTACAO' })],
    };
    portal.alvos.set(target.id, target);
    // Only every tenth target gets the photo created below.
    if (number % 10 !== 0) continue;
    const photo = { tipo: 'FOTO' as const, nome_original: 'fachada.jpg' };
    const { tipo, nome_original: nome_arquivo } = photo;
    // The event has to exist before the attachment, which refers to it through `evento_id`.
    const added = event('FOTO_ADICIONADA', { anexo: { tipo, nome_arquivo } });
    target.eventos.push(added);
    target.anexos.push({
      id: random.id(),
      ...photo,
      created_at: createdAt,
      removido: false,
      arquivo: random.pick(photos),
      client_upload_id: null,
      operacao_upload_id: null,
      evento_id: added.id,
    });
  }
}

/** Distributes the targets of a team evenly over its streets. */
function createStreetPicker({ streets }: TargetKind, random: SampleRandom): (crew: Crew) => Street {
  // The streets each crew has not used yet in the current round.
  const waiting = new Map<string, Street[]>();
  return ({ nome }) => {
    const left = waiting.get(nome) ?? [];
    const street = left.pop();
    if (street) return street;
    // Reached on a crew's first target and whenever its list has run out. A crew with 70 streets
    // therefore uses each once before its 71st target starts a new shuffled round.
    const all = random.shuffled(streets[nome] ?? []);
    const first = all.pop();
    if (!first) throw new Error(`The crew "${nome}" looks after no street.`);
    waiting.set(nome, all);
    return first;
  };
}

function chooseResponsibleUsers(crew: Crew, random: SampleRandom, time: SampleTime): ResponsibleLink[] {
  // the first worker of each team gets more targets than the others, so that there is always a busy one
  const [busiest = crew.leader] = crew.workers;
  // With three workers and an even pick, the first becomes principal in 0.4 + 0.6 / 3 = 60% of
  // cases, the others in 20% each.
  const principal = random.chance(0.4) ? busiest : random.pick(crew.workers);
  const other = random.pick(crew.workers);
  const links: ResponsibleLink[] = [
    { usuario_id: principal.id, papel: 'PRINCIPAL', vigente_ate: null },
    { usuario_id: crew.leader.id, papel: 'APOIO', vigente_ate: null },
  ];
  // The same worker can be drawn twice; then there is no third link, so nobody is both principal
  // and co-responsible.
  if (other !== principal) {
    // Null means still responsible. Otherwise the link ended 2 to 29 days ago, but stays in the
    // list.
    const left = random.chance(0.5) ? toIsoTime(time.at(-random.between(2, 29), 10)) : null;
    links.push({ usuario_id: other.id, papel: 'CORRESPONSAVEL', vigente_ate: left });
  }
  return links;
}

/** Moves a coordinate by up to 200 metres. */
const shiftSlightly = (coordinate: number, random: SampleRandom) =>
  Number((coordinate + (random.next() - 0.5) * 0.004).toFixed(6));

/**
 * Weights for the second check digit, which covers thirteen digits. The first covers twelve and
 * skips the leading 6.
 */
const CNPJ_WEIGHTS = [6, 5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2];

/** Appends the two check digits to the first twelve digits of a CNPJ. */
function withCnpjCheckDigits(digits: string): string {
  // For "417382650001" the sum is 213, the rest 4 and the digit 7. With that 7 appended, the sum
  // is 200, the rest 2 and the digit 9.
  const next = (text: string) => {
    const weights = CNPJ_WEIGHTS.slice(-text.length);
    const rest = weights.reduce((sum, weight, index) => sum + weight * Number(text[index]), 0) % 11;
    // A rest of 0 or 1 would give 11 or 10, which don't fit in one digit, so both become 0.
    return text + (rest < 2 ? 0 : 11 - rest);
  };
  // The inner call must come first, as the second digit also depends on the first.
  return next(next(digits));
}
