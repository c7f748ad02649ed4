/** The Portals of the platform, and who gives support in them. */
export interface PlatformPortal {
  id: string;
  nome: string;
  nome_fantasia: string | null;
  cnpj: string;
  ativo: boolean;
  alvo_anexo_tamanho_max_mb: number;
  alvo_anexo_quantidade_max: number;
  usuarios_vinculados_count: number;
  pode_excluir: boolean;
  /** Why it cannot be removed, in finished texts. */
  bloqueios_exclusao: string[];
}

/** A new Portal brings the first three only. */
export interface PortalSave {
  nome: string;
  nome_fantasia: string | null;
  cnpj: string;
  ativo?: boolean;
  alvo_anexo_tamanho_max_mb?: number;
  alvo_anexo_quantidade_max?: number;
}

interface StorageBytes {
  total_bytes: number;
  media_bytes: number;
  attachment_bytes: number;
}

export interface StorageUsage {
  totals: StorageBytes;
  portals: (StorageBytes & { empresa_id: string })[];
}

export interface SupportUser {
  id: string;
  nome: string;
  email: string;
  /** Where the link is active. */
  portais: { empresa_id: string; nome: string }[];
}
