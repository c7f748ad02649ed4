/** Schemas for the history of an execution. */
import {
  dictionary,
  flag,
  type Infer,
  id,
  list,
  number,
  orDefaults,
  orNull,
  record,
  text,
  unchecked,
} from '../../text/data/schema';
import { automationOutcome, executionRef } from './automation';

const eventLocation = record({
  latitude: number(null),
  longitude: number(null),
  status: text(),
  codigo_erro: text(),
  precisao_metros: number(null),
  capturado_em: text(),
  tentativa_em: text(),
});
export type EventLocation = Infer<typeof eventLocation>;

/** An answer as it was on the phone or on the server; null if unknown. */
const comparedValue = orNull(record({ state: text(), payload: dictionary(unchecked) }));
export type ComparedValue = Infer<typeof comparedValue>;

const reportedAnswer = record({
  question_id: id,
  question_title: text(),
  decision: text(),
  server: comparedValue,
  server_display: text(),
  mobile: comparedValue,
  mobile_display: text(),
});
export type ReportedAnswer = Infer<typeof reportedAnswer>;

const reportedMedia = record({
  client_upload_id: id,
  question_title: text(),
  media_type: text(),
  filename_sanitized: text(),
  decision: text(),
});

const mediaCounts = record({ applied: number(), kept_database: number(), discarded: number() });

/** What the server did with a finished execution that a phone had sent. */
const phonePackageReport = record({
  disposition: text(),
  counts: orDefaults(record({ ...mediaCounts.members, equivalent: number() })),
  media_counts: orNull(mediaCounts),
  finalization: orDefaults(record({ performed: flag(true) })),
  /** Whether the current user may not see answers. */
  detalhes_restritos: flag(),
  rows: list(reportedAnswer),
  media_rows: list(reportedMedia),
});
export type PhonePackageReport = Infer<typeof phonePackageReport>;

/** Entry in an execution's history. Each type fills only some of the members. */
export const executionEvent = record({
  id,
  tipo: text(),
  ocorrido_em: text(),
  /** USUARIO, or SISTEMA for automatic events. */
  ator_tipo: text(),
  ator: orNull(record({ codigo: text(), nome: text() })),
  responsavel_alvo: orNull(record({ codigo: text(), nome: text() })),
  /** Execution that led to this one. `tipo_vinculo` is RETORNO_RETRABALHO if a process went back to an earlier step. */
  execucao_origem: orNull(record({ ...executionRef.members, tipo_vinculo: text() })),
  /** Executions that led to this one, if several had to be finished first. */
  execucoes_origem: list(executionRef),
  geolocalizacao: orNull(eventLocation),
  nota_final: number(null),
  alteracoes: list(record({ campo: text(), valor_anterior: text(), valor_novo: text() })),
  motivo_cancelamento: text(),
  processamento_mobile: orNull(phonePackageReport),
  /** Status of an automation. */
  status: text(),
  acoes: list(automationOutcome),
  mensagem_automacao: text(),
  motivo_dispensa: text(),
  motivo_codigo: text(),
  motivo_nome: text(),
  revisor_anterior_nome: text(),
  revisor_novo_nome: text(),
});
export type ExecutionEvent = Infer<typeof executionEvent>;
