import { flag, type Infer, id, number, record, text, unchecked } from '../../text/data/schema';

/** What somebody did, or tried to do. The server writes it down; it is only ever read. */
export const auditEvent = record({
  id,
  created_at: text(),
  acao: text(),
  entidade: text(),
  entidade_id: text(null),
  usuario_nome: text(null),
  usuario_email: text(null),
  /** Null for what happened outside any Portal. */
  empresa_nome: text(null),
  papel_global: text(null),
  ip: text(null),
  metodo_http: text(null),
  rota: text(null),
  status_http: number(null),
  mensagem: text(null),
  sucesso: flag(),
  /** Anything. Lists leave it out. */
  metadados: unchecked,
});
export type AuditEvent = Infer<typeof auditEvent>;
