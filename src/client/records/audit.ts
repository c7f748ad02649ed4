import { flag, type Infer, id, number, record, text, unchecked } from '../../text/data/schema';

/** Log entry about what a user did or tried to do. Only the server writes it. */
export const auditEvent = record({
  id,
  created_at: text(),
  acao: text(),
  entidade: text(),
  entidade_id: text(null),
  usuario_nome: text(null),
  usuario_email: text(null),
  /** Null for actions outside any Portal. */
  empresa_nome: text(null),
  papel_global: text(null),
  ip: text(null),
  metodo_http: text(null),
  rota: text(null),
  status_http: number(null),
  mensagem: text(null),
  sucesso: flag(),
  /** Any JSON value; missing in lists. */
  metadados: unchecked,
});
export type AuditEvent = Infer<typeof auditEvent>;
