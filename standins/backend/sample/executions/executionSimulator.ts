/*
 * Fills a sample execution with the traces that real work would leave: status, times, answers,
 * media, locations and timeline events. The simulator writes straight into the execution it was
 * given, and a caller moves it along by calling the steps with times of its choosing. No step
 * checks the current status or the order of the times, so callers must start before they finish or
 * cancel. Variation, such as ids, photos and small shifts in position, comes from the shared
 * random source.
 */
import type { GeolocationCapture } from '../../../../src/form/records/executionRecords';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import { findPortalLink } from '../../access';
import { DAY } from '../../clock';
import type { Portal } from '../../data/backendData';
import type { Execution, Media } from '../../data/executions';
import type { StoredFile } from '../../data/files';
import type { Account } from '../../data/people';
import { toTimelineLocation } from '../../executions/timeline';
import type { SampleFiles } from '../files';
import type { SampleRandom } from '../random';
import { toIsoTime, toLocalDate } from '../time';
import type { Filling } from './fillings';

/** Simulates the steps of one execution, and records each in its timeline. */
export class ExecutionSimulator {
  constructor(
    readonly execution: Execution,
    readonly portal: Portal,
    readonly random: SampleRandom,
    private readonly files: SampleFiles,
  ) {}

  /**
   * The details are spread last, so they can add members to an event and would also override the
   * common ones.
   */
  addEvent(tipo: string, time: number, person: Account, details: object = {}): void {
    this.execution.eventos.push({
      id: this.random.id(),
      tipo,
      ocorrido_em: toIsoTime(time),
      ator_tipo: 'USUARIO',
      ator: { codigo: this.userCodeOf(person), nome: person.nome },
      ...details,
    });
  }

  start(time: number, person: Account): void {
    const { record } = this.execution;
    record.status = 'EM_ANDAMENTO';
    record.iniciado_em = toIsoTime(time);
    record.executor_real_usuario_id = person.id;
    // Only this mode asks for a location at the start, while finish takes one in every mode but
    // NAO_EXIGE. The coordinates are stored twice, in the capture and as plain members, and must
    // stay equal.
    if (record.geolocalizacao_modo_efetivo === 'EXIGE_INICIO_E_FINALIZACAO') {
      record.geolocalizacao_inicio = this.capture(time);
      record.latitude_inicio = record.geolocalizacao_inicio.latitude;
      record.longitude_inicio = record.geolocalizacao_inicio.longitude;
    }
    this.addEvent('EXECUCAO_INICIADA', time, person, {
      geolocalizacao: toTimelineLocation(record.geolocalizacao_inicio),
    });
  }

  /**
   * Changes only the status. An execution that was already started keeps its start time, person
   * and answers.
   */
  cancel(time: number, person: Account): void {
    this.execution.record.status = 'CANCELADA';
    this.addEvent('EXECUCAO_CANCELADA', time, person, {
      motivo_cancelamento: this.random.pick(['Fechado no dia', 'Criado em duplicidade', 'Visita antecipada']),
    });
  }

  /** For executions that a worker is filling right now. */
  answerFirstHalf({ answers }: Filling, time: number): void {
    // Rounds up, so 5 answers give 3 and a single answer is still given. The status stays as start
    // left it.
    this.answer(answers.slice(0, Math.ceil(answers.length / 2)), time);
  }

  /**
   * Adds the complete set of answers without looking at those already there. Calling it after
   * answerFirstHalf would therefore record the first half twice.
   */
  finish({ answers, score }: Filling, time: number, person: Account): void {
    const { record } = this.execution;
    this.answer(answers, time);
    record.status = 'FINALIZADA';
    record.finalizado_em = toIsoTime(time);
    record.finalizado_por_codigo = this.userCodeOf(person);
    record.finalizado_por_nome = person.nome;
    record.resumo_pontuacao = score;
    record.nota_final = score.pontuacao_obtida;
    if (this.random.chance(0.2)) record.observacao_final = 'Visita acompanhada pela gerência.';
    if (record.geolocalizacao_modo_efetivo !== 'NAO_EXIGE') {
      record.geolocalizacao_fim = this.capture(time);
      record.latitude_fim = record.geolocalizacao_fim.latitude;
      record.longitude_fim = record.geolocalizacao_fim.longitude;
    }
    this.addEvent('EXECUCAO_FINALIZADA', time, person, {
      geolocalizacao: toTimelineLocation(record.geolocalizacao_fim),
      nota_final: record.nota_final,
    });
  }

  /**
   * Adds one answer for each entry, all with the same time, followed by the media that its
   * question calls for.
   */
  private answer(answers: Filling['answers'], time: number): void {
    const { record } = this.execution;
    const answeredAt = toIsoTime(time);
    for (const { question, template, daysFromExecution } of answers) {
      // Made before the answer is stored, because the media refer to the answer by this id.
      const id = this.random.id();
      // The template comes first so that the members below replace its own. Dates are kept as a
      // distance from the execution: with -1, valor_data becomes the day before. When the distance
      // is null, the spread adds nothing and the template's value stands.
      record.respostas.push({
        ...template,
        ...(daysFromExecution !== null && { valor_data: toLocalDate(time + daysFromExecution * DAY) }),
        id,
        execucao_id: record.id,
        respondido_em: answeredAt,
        updated_at: answeredAt,
      });
      this.addMedia(question, id, answeredAt);
    }
  }

  /**
   * Codes belong to a person's link with this Portal, not to the account, and somebody without a
   * link or a code gets an empty text.
   */
  private userCodeOf(person: Account): string {
    return findPortalLink(person, this.portal)?.codigo_identificacao ?? '';
  }

  /**
   * Attaches files to the answer according to the type of its question.
   */
  private addMedia(question: FormQuestion, answerId: string, createdAt: string): void {
    const add = (tipo: Media['tipo'], nome_arquivo: string, arquivo: StoredFile) =>
      this.execution.midias.push({
        id: this.random.id(),
        empresa_id: this.portal.id,
        execucao_id: this.execution.record.id,
        resposta_id: answerId,
        tipo,
        nome_arquivo,
        tamanho_bytes: arquivo.bytes.length,
        client_upload_id: tipo === 'ASSINATURA' ? null : this.random.id(),
        created_at: createdAt,
        deleted_at: null,
        status_sync: null,
        arquivo,
      });
    const type = question.tipo_pergunta_codigo;
    // A question can require a photo besides its own type. A signature question with exige_foto
    // gets two media, while a photo question with it still gets one.
    if (type === 'FOTO' || question.exige_foto) add('FOTO', 'foto.jpg', this.random.pick(this.files.photos));
    if (type === 'ASSINATURA') add('ASSINATURA', 'assinatura.png', this.files.signature);
    if (type === 'ARQUIVO') add('ARQUIVO', 'planilha.csv', this.files.sheet);
  }

  /** A location near the target, or a timeout if the target has no coordinates. */
  private capture(time: number): GeolocationCapture {
    // Both coordinates must be present; with just one, the capture counts as a timeout. Even then
    // tentativa_em is set, since the attempt took place, while capturado_em stays null.
    const { alvo_cadastro_latitude: latitude, alvo_cadastro_longitude: longitude } = this.execution.record;
    const isFound = latitude !== null && longitude !== null;
    // Shifts a coordinate by at most 0.0003 degrees for a draw between 0 and 1. A draw of 0.75
    // adds 0.25 * 0.0006 = 0.00015, which turns -23.55 into -23.54985. toFixed returns text, hence
    // the conversion back to a number.
    const nearby = (coordinate: number) =>
      Number((coordinate + (this.random.next() - 0.5) * 0.0006).toFixed(6));
    return {
      latitude: isFound ? nearby(latitude) : null,
      longitude: isFound ? nearby(longitude) : null,
      precisao_metros: isFound ? this.random.between(5, 30) : null,
      capturado_em: isFound ? toIsoTime(time) : null,
      tentativa_em: toIsoTime(time),
      status_localizacao: isFound ? 'CAPTURADA' : 'TIMEOUT',
      codigo_erro: isFound ? null : 'TIMEOUT',
    };
  }
}
