/*
 * Turns a stored record, or the defaults for a new one, into form values, judges whether they may
 * be saved, and shapes them into a request body.
 */
import type { PlatformPortal, PortalSave } from '../../../../client/records/people/platform';

/**
 * These limits must lie within ATTACHMENT_LIMITS, or an untouched new form could not be saved.
 */
const NEW_PORTAL = {
  nome: '',
  nome_fantasia: '',
  cnpj: '',
  ativo: true,
  alvo_anexo_tamanho_max_mb: 25,
  alvo_anexo_quantidade_max: 50,
};

export const ATTACHMENT_LIMITS = { alvo_anexo_tamanho_max_mb: 25, alvo_anexo_quantidade_max: 500 };

/**
 * Picks six fields by name, so that others, such as the id, don't slip into the request through
 * the rest spread in toPortalSaveRequest.
 */
export function portalFormValues(portal: PlatformPortal | null) {
  const { nome, nome_fantasia, cnpj, ativo, alvo_anexo_tamanho_max_mb, alvo_anexo_quantidade_max } =
    portal ?? NEW_PORTAL;
  return {
    nome,
    nome_fantasia,
    cnpj,
    ativo,
    alvo_anexo_tamanho_max_mb,
    alvo_anexo_quantidade_max,
  };
}

export type PortalValues = ReturnType<typeof portalFormValues>;

/**
 * Both ends are included; NaN fails both comparisons and is refused.
 */
export const isAttachmentLimitAllowed = (name: keyof typeof ATTACHMENT_LIMITS, limit: number) =>
  limit >= 1 && limit <= ATTACHMENT_LIMITS[name];

/**
 * Blanks and punctuation don't count: ' A ' has length 1 and fails.
 */
export function canSavePortal({ nome, cnpj, ...limits }: PortalValues): boolean {
  return (
    nome.trim().length >= 2 &&
    cnpj.replace(/\D/g, '').length === 14 &&
    isAttachmentLimitAllowed('alvo_anexo_tamanho_max_mb', limits.alvo_anexo_tamanho_max_mb) &&
    isAttachmentLimitAllowed('alvo_anexo_quantidade_max', limits.alvo_anexo_quantidade_max)
  );
}

/** New Portals start with the platform's settings, so only the names and the CNPJ are sent. */
export function toPortalSaveRequest(values: PortalValues, isNew: boolean): PortalSave {
  const { nome, nome_fantasia, cnpj, ...settings } = values;
  // An empty nome_fantasia is sent as null.
  const texts = { nome, nome_fantasia: nome_fantasia || null, cnpj };
  return isNew ? texts : { ...texts, ...settings };
}
