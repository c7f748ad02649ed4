import type { CachedExecutor } from '../../../offline/creation/creationRecords';

/** "LJ014 - Centro", or whichever of the two there is. */
export function codeAndName(code: string | null | undefined, name: string | null | undefined): string {
  return [code, name]
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(' - ');
}

export function executorLabel(executor: CachedExecutor): string {
  const { identificacao_label, codigo_identificacao, codigo, nome } = executor;
  return identificacao_label || codeAndName(codigo_identificacao || codigo, nome);
}
