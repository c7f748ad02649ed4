/** The Portals of the platform, and who gives support in them. */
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
  /** Why it cannot be removed, in finished texts. */
  bloqueios_exclusao: list(required.text),
});
export type PlatformPortal = Infer<typeof platformPortal>;

/** A new Portal brings the first three only. */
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
  /** Where the link is active. */
  portais: list(record({ empresa_id: id, nome: text() })),
});
export type SupportUser = Infer<typeof supportUser>;
