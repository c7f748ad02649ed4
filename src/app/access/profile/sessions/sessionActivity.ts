import { relativeActivityTime } from '../../sessionLimit/sessionLimit';

/** How long ago a session was last used, to follow "Última atividade". */
export function sessionActivityAgo(timestamp: string, now = Date.now()): string {
  const ago = relativeActivityTime(timestamp, now);
  return ago === 'agora mesmo' ? 'agora' : ago;
}
