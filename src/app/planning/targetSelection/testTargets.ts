import type { TargetChoice } from './targetChoice';

export function targetWith(changed: Partial<TargetChoice> & { id: string }): TargetChoice {
  return {
    codigo_externo: null,
    nome: `Loja ${changed.id}`,
    ativo: true,
    cidade: null,
    estado: null,
    latitude: null,
    longitude: null,
    responsavel_usuario_id: null,
    responsavel_apoio_usuario_id: null,
    classificacoes: [],
    responsaveis: [],
    ...changed,
  };
}
