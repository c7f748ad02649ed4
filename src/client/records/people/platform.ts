/** Schemas for the platform's Portals and its support staff. */
import {
  flag,
  type Infer,
  id,
  list,
  number,
  orDefaults,
  record,
  required,
  text,
} from '../../../text/data/schema';

export const platformPortal = record({
  id,
  nome: text(),
  nome_fantasia: text(),
  cnpj: text(),
  ativo: flag(true),
  alvo_anexo_tamanho_max_mb: number(25),
  alvo_anexo_quantidade_max: number(50),
  usuarios_vinculados_count: number(),
  pode_excluir: flag(),
  /** Why the Portal can't be deleted, in sentences to show. */
  bloqueios_exclusao: list(required.text),
});
export type PlatformPortal = Infer<typeof platformPortal>;

/** For a new Portal, only the first three members are sent. */
export interface PortalSave {
  nome: string;
  nome_fantasia: string | null;
  cnpj: string;
  ativo?: boolean;
  alvo_anexo_tamanho_max_mb?: number;
  alvo_anexo_quantidade_max?: number;
}

const storageBytes = { total_bytes: number(), media_bytes: number(), attachment_bytes: number() };

export const storageUsage = record({
  totals: orDefaults(record(storageBytes)),
  portals: list(record({ empresa_id: id, ...storageBytes })),
});
export type StorageUsage = Infer<typeof storageUsage>;

export const supportUser = record({
  id,
  nome: text(),
  email: text(),
  /** Portals to which the user has an active link. */
  portais: list(record({ empresa_id: id, nome: text() })),
});
export type SupportUser = Infer<typeof supportUser>;
