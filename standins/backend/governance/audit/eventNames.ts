/** Decides from a request's route whether the audit trail records it, and under which name. */

export interface EventName {
  acao: string;
  entidade: string;
}

const SIGN_INS: Readonly<Partial<Record<string, string>>> = {
  '/auth/login': 'LOGIN',
  '/auth/selecionar-portal': 'LOGIN_PORTAL',
  '/auth/recuperar-sessao': 'LOGIN_RECUPERAR_SESSAO',
  '/auth/trocar-portal': 'LOGIN_TROCAR_PORTAL',
};

export const isSignInRoute = (route: string) => route in SIGN_INS;

/** The first path with which a route begins names the entity. */
const ENTITIES: [path: string, entidade: string][] = [
  ['/usuarios', 'USUARIO'],
  ['/auth/me', 'USUARIO'],
  ['/auth/portal/sessions', 'SESSAO'],
  ['/identidades-globais', 'IDENTIDADE'],
  ['/equipes', 'EQUIPE'],
  ['/perfis', 'PERFIL'],
  ['/politicas-seguranca', 'POLITICA_SEGURANCA'],
  ['/plataforma/politicas-seguranca', 'POLITICA_SEGURANCA'],
  ['/plataforma/suportes', 'SUPORTE'],
  ['/plataforma/portais', 'PORTAL'],
  ['/formularios', 'FORMULARIO'],
  ['/alvos', 'ALVO'],
  ['/execucoes', 'EXECUCAO'],
  ['/midias', 'MIDIA'],
];

/** Requests that the audit trail skips: they only read although they have a body, or upload one chunk of many. */
const UNRECORDED_ROUTES = /\/(preview|preview-impacto|por-ids|geocodificacao|exportacao|pacote|chunks)$/;

const VERBS: Readonly<Partial<Record<string, string>>> = {
  POST: 'CRIAR',
  PUT: 'ALTERAR',
  PATCH: 'ALTERAR',
  DELETE: 'EXCLUIR',
};

/** Matches route parts that name the action themselves by a Portuguese verb: "vincular-lote", "finalizar". */
const PORTUGUESE_VERB = /(ar|er|ir)(-|$)/;

/** Returns null for requests that the audit trail doesn't record. */
export function auditEventName(method: string, route: string): EventName | null {
  const signIn = SIGN_INS[route];
  if (signIn) return { acao: signIn, entidade: 'SESSAO' };
  const verb = VERBS[method];
  const [path = '', entidade] = ENTITIES.find(([start]) => `${route}/`.startsWith(`${start}/`)) ?? [];
  if (!verb || !entidade || UNRECORDED_ROUTES.test(route)) return null;
  const parts = route
    .slice(path.length)
    .split('/')
    .filter((part) => part && !part.startsWith(':'));
  const words = PORTUGUESE_VERB.test(parts.at(-1) ?? '') ? parts : [...parts, verb];
  return { acao: words.join('_').replaceAll('-', '_').toUpperCase(), entidade };
}
