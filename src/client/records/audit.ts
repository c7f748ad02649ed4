/** What somebody did, or tried to do. The server writes it down; it is only ever read. */
export interface AuditEvent {
  id: string;
  created_at: string;
  acao: string;
  entidade: string;
  entidade_id: string | null;
  usuario_nome: string | null;
  usuario_email: string | null;
  /** Null for what happened outside any Portal. */
  empresa_nome: string | null;
  papel_global: string | null;
  ip: string | null;
  metodo_http: string | null;
  rota: string | null;
  status_http: number | null;
  mensagem: string | null;
  sucesso: boolean;
  /** Lists leave it out. */
  metadados?: unknown;
}
